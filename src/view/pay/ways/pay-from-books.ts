/** The member pays from his books of stored value and credit: the amount that is wanted is shared among them. */

import { toJson } from '@/backend/contract';
import { BOOKS, MEMBERS } from '@/backend/contract/classes';
import type { MemberPayEntry } from '@/backend/contract/pay-parts';
import type { ShopPayWay } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { askAloud } from '@/core/calls/ask-aloud';
import { answerTo, refusalIn, silentStore } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { type Money, moneyText } from '@/services/money';
import type { PayDialogState, PayShares } from '../pay-dialog-state';
import type { PayDialog } from '../pay-screen';
import { dueNow, restToPay } from '../received-money';
import { limitOf, offeredBooks } from './member-books';
import { enterPart, type PayPart, setParts, sumOf } from './pay-parts';
import { besideCoupons, dropShares, sharedOverGoods, takeShares, toShare } from './pay-shares';
import { clearPoints } from './points';

/** The member's books for one way, each with what it may pay as the document stands now. */
export function booksFor(pay: PayDialog, { type }: ShopPayWay): MemberPayEntry[] {
  const { payable, screen, asked, state } = pay;
  const member = payable.member();
  if (!member || !screen.books) return [];
  asked.books ??=
    askAloud([
      MEMBERS,
      'queryMemberCardPay',
      member.id,
      screen.books.acctPayOpen ?? setting('acctPayOpen'),
    ]) ?? [];
  const { freight, freightDiscount } = payable.due(state.bargain);
  return offeredBooks(member, asked.books, {
    ...screen.books,
    lines: payable.lines(state.bargain),
    total: dueNow(pay).total,
    freight: freight - freightDiscount,
    goodsCardsPay: setting('isMsAcctUseFunc'),
  }).filter(({ key }) => key === type);
}

const partOf = (book: MemberPayEntry, useMoney: Money): PayPart => ({
  key: book.id,
  name: book.name,
  most: limitOf(book),
  useMoney,
  record: book,
});

/** What the member's books pay together, without his card. */
export const fromBooks = ({ parts: { memberpay = [], membercredit = [] } }: PayDialogState): Money =>
  sumOf([...memberpay, ...membercredit].filter(({ key }) => key !== ''));

/** The goods that neither books nor points have paid yet. Of stored value only the member's card pays for the freight. */
function openToBooks(pay: PayDialog): Money {
  const { credit } = pay.payable.due(pay.state.bargain);
  return Math.max(
    0,
    dueNow(pay).total - credit - fromBooks(pay.state) - sharedOverGoods(pay.state, 'pointpay'),
  );
}

/** Credit pays no freight. */
const restFor = (pay: PayDialog, { type }: ShopPayWay): Money =>
  Math.max(
    0,
    restToPay(pay, type) - (type === 'membercredit' ? pay.payable.due(pay.state.bargain).freight : 0),
  );

/** The store shares stored value over what is paid. A single book that was picked needs that only where the shop wants it. */
const sharedByStore = (pay: PayDialog, { type }: ShopPayWay, picked: number) =>
  type === 'memberpay' && (setting('acctPayOpen') || picked !== 1) ? toShare(pay) : null;

/** What the books pay of an amount, which may be less than was wanted. */
export interface Split {
  money: Money;
  parts: PayPart[];
  /** Null: the goods have no part in it. */
  shares: PayShares | null;
}

export const mostOfBooks = ({ money }: Split): string => `已选储值卡最多可支付${moneyText(money)}元`;

/** A book, and the most that it is to pay now. */
interface Payer {
  book: MemberPayEntry;
  most: Money;
}

/** One after the other, each as much as it may. */
function inTurn(payers: Payer[], wanted: Money): Split {
  let left = wanted;
  const parts = payers.map(({ book, most }) => {
    const useMoney = Math.min(most, left);
    left -= useMoney;
    return partOf(book, useMoney);
  });
  return { money: wanted - left, parts: parts.filter(({ useMoney }) => useMoney > 0), shares: null };
}

/** Shares an amount among books, of which so many were `picked`. A text: why the store doesn't share it. */
function split(
  pay: PayDialog,
  way: ShopPayWay,
  payers: Payer[],
  wanted: Money,
  picked: number,
): Split | string {
  const open = wanted > 0 && payers.length > 0 && sharedByStore(pay, way, picked);
  if (!open) return inTurn(payers, wanted);
  const { lines, goods, freight } = open;
  const { credit } = pay.payable.due(pay.state.bargain);
  const answer = answerTo([
    BOOKS,
    'calMemberCardList',
    toJson(payers.map(({ book, most }) => ({ ...book, maxMoney: most }))),
    lines.length > 0 ? toJson(lines) : '',
    toJson(wanted),
    toJson(goods - credit),
    toJson(freight),
    toJson(credit),
  ]);
  if (answer.end !== 'done') return refusalIn(answer);
  if (!answer.data) return silentStore;
  const { totalGoodsMoney, selectedMemberPayList, salesGoodsList, freightPayDetailList } = answer.data;
  const parts = selectedMemberPayList.flatMap((told): PayPart[] => {
    const book = payers.find((payer) => isSameBook(payer.book, told))?.book;
    if (!book || told.useMoney <= 0) return [];
    const record = { ...withNews(book, told), maxMoney: book.maxMoney };
    return [{ ...partOf(book, told.useMoney), record, isShared: true }];
  });
  const shares: PayShares = {
    lines: salesGoodsList,
    freight: freightPayDetailList,
    leftForPoints: lines.length > 0 ? answer.data.remainOrderExchangeAmount : undefined,
  };
  return { money: totalGoodsMoney, parts, shares };
}

/** A Java library may write the number 0, by which the member's card goes, as a text, or leave it out. */
const isSameBook = (book: MemberPayEntry, { index, id }: Partial<MemberPayEntry>): boolean =>
  index === undefined || index === '' ? book.id === id : String(book.index) === String(index);

export function takeSplit(pay: PayDialog, way: ShopPayWay, { parts, shares }: Split): void {
  const { state } = pay;
  setParts(state, way, parts);
  if (!shares) {
    dropShares(state, way.type);
    return;
  }
  tellDropped(pay, way, dropPoints(state));
  takeShares(state, way.type, { ...shares, lines: besideCoupons(state, shares.lines) });
}

/**
 * Points stay switched on: they may pay what the books leave. A number that nobody has counted yet is counted then. Gives
 * what the points had paid.
 */
function dropPoints(state: PayDialogState): Money {
  const money = state.points?.money ?? 0;
  if (money > 0) clearPoints(state);
  return money;
}

function tellDropped(pay: PayDialog, { name }: ShopPayWay, money: Money): void {
  if (money === 0) return;
  pay.state.paymentMessage =
    restToPay(pay) > 0
      ? '积分抵现已取消，请重新输入积分'
      : `积分抵现已取消。仍要用积分，请先把${name}减少 ${moneyText(money)}`;
}

export const onlyFreightLeft = '账本不可用于支付运费!';

/** The books pay as much of the rest as they can. Returns why they don't. */
export function proposeBooks(pay: PayDialog, way: ShopPayWay): string | null {
  // No books may mean that the store gave no answer: when the way is chosen again, it is asked again.
  if (pay.asked.books?.length === 0) delete pay.asked.books;
  const payers = proposedPayers(pay, way);
  if (payers.length > 0) replaceCredit(pay);
  const { state } = pay;
  const before = { points: state.points, shares: { ...state.shares } };
  const card = payers.find(({ book }) => book.id === '');
  const wanted = () => Math.min(restFor(pay, way), openToBooks(pay) + (card?.most ?? 0));
  if (payers.length > 0 && wanted() === 0 && restFor(pay, way) > 0) return onlyFreightLeft;
  const picked = () => inTurn(payers, wanted()).parts.length;
  // The store shares anew what points had paid too.
  const makesRoom = picked() > 0 && sharedByStore(pay, way, picked());
  const dropped = makesRoom ? dropPoints(state) : 0;
  const proposed = split(pay, way, payers, wanted(), picked());
  if (typeof proposed === 'string') {
    Object.assign(state, before);
    return proposed;
  }
  takeSplit(pay, way, proposed);
  tellDropped(pay, way, dropped);
  return null;
}

const payersFor = (pay: PayDialog, way: ShopPayWay): Payer[] =>
  booksFor(pay, way)
    .map((book) => ({ book, most: limitOf(book) }))
    .filter(({ most }) => most > 0);

/** The books that pay while the cashier has chosen none. */
const proposedPayers = (pay: PayDialog, way: ShopPayWay): Payer[] =>
  payersFor(pay, way).slice(0, way.type === 'membercredit' && pay.screen.books?.oneCredit ? 1 : undefined);

/** Where a single book of credit pays, it makes room for the one that is `chosen`. */
function replaceCredit({ screen, state }: PayDialog, chosen?: string): void {
  const credit = state.parts.membercredit;
  if (!screen.books?.oneCredit || !credit) return;
  setParts(
    state,
    { type: 'membercredit' },
    credit.filter(({ key }) => key === chosen),
  );
}

/** Changes what one book pays; 0 leaves it out. What the store has shared was for the books as they were. */
export function enterBook(pay: PayDialog, way: ShopPayWay, book: MemberPayEntry, money: Money): void {
  if (money > 0) replaceCredit(pay, book.id);
  enterPart(pay.state, way, partOf(book, money));
  dropShares(pay.state, way.type);
}

/** What a book offers when the cursor comes to it. */
export function restForBook(pay: PayDialog, way: ShopPayWay, book: MemberPayEntry): Money {
  const rest = restFor(pay, way) - sumOf(pay.state.parts[way.type]);
  return Math.min(limitOf(book), book.id === '' ? rest : Math.min(rest, openToBooks(pay)));
}

/** The amounts that were typed since the books shared them last. Null: there are none. */
export function newSplit(pay: PayDialog, way: ShopPayWay): Split | string | null {
  const { parts, payMoney } = pay.state;
  const wanted = payMoney[way.type] ?? 0;
  const entered = parts[way.type] ?? [];
  const chosen = entered.filter(({ useMoney }) => useMoney > 0);
  const isToShare = !entered.every(({ isShared }) => isShared) && sharedByStore(pay, way, chosen.length);
  if (sumOf(chosen) === wanted && !isToShare) return null;
  const payers = payersFor(pay, way);
  // Of books that were given amounts of their own, none pays more.
  const limited = chosen.flatMap(({ key, useMoney }) =>
    payers.flatMap(({ book, most }) => (book.id === key ? [{ book, most: Math.min(most, useMoney) }] : [])),
  );
  return split(pay, way, chosen.length > 0 ? limited : proposedPayers(pay, way), wanted, chosen.length);
}
