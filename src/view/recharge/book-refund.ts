/** Money that goes back from a member's book: its last top-up, or all that it holds. */

import { reactive } from 'vue';
import type { BookRefundQuote, MsAcctBookDef } from '@/backend/contract/account-changes';
import { MEMBERS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dateTimeNow, today } from '@/core/dates';
import { has } from '@/core/rights';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { transSysDict } from '@/services/display-filters';
import { fen, type Money } from '@/services/money';
import { newRequestId } from '@/services/request-id';
import type { RefundState } from '@/view/refund/refund';
import { takeOff } from '@/view/refund/refund-entries';
import { chosenWay, couponsIn, type OpenWays, paidOut, putAllOn } from '@/view/refund/refund-inputs';
import { type BookGroup, booksToPayOut, type OfferedBook } from './offered-books';
import { type PlannedWays, planWays, type ShopPayOuts, standInWay } from './refund-ways';
import { bookRules } from './top-up-form';

/** "1": the last top-up, with what came with it. "2": all that the book holds. */
export type RefundKind = '1' | '2';

export interface BookRefund extends OpenWays {
  readonly member: Member;
  readonly book: OfferedBook;
  readonly kind: RefundKind;
  readonly quote: BookRefundQuote;
  /** What leaves the book, paid in and given. */
  readonly principal: Money;
  readonly gift: Money;
  readonly plan: PlannedWays;
  /** What the customer gets, without what coupons have brought. Only when a whole book is paid out can it be less. */
  payout: Money;
  guide: GuideRecord | null;
  /** The customer has just had money back. */
  isAnew?: boolean;
}

export const rights: Record<RefundKind, string> = {
  1: 'discMemberRefundOneType',
  2: 'discMemberRefundAllType',
};

const isUsable = (right: string): boolean =>
  app.usableTokenList.includes(right) && app.userTokenList.includes(right);

/** Those between which the cashier can choose. */
export const offeredKinds = (): RefundKind[] =>
  (['1', '2'] as const).filter((kind) => isUsable(rights[kind]));

/** Less than all may be paid out. */
export const mayChangePayout = (): boolean => isUsable('modRefundMemberCardMoney');

/** The kind with which a book opens. Null: the operator may pay back neither. */
export function firstKind(): RefundKind | null {
  const offered = offeredKinds();
  if (offered.length === 2) return '1';
  const [own] = offered;
  const other: RefundKind = own === '1' ? '2' : '1';
  if (own) return has(rights[other]) ? other : own;
  return has(rights[2]) ? '2' : has(rights[1]) ? '1' : null;
}

export const payOutBooks = (member: Member, books: MsAcctBookDef[]): BookGroup[] =>
  booksToPayOut(member, books, bookRules(setting('refundMemberCardType')));

const shopPayOuts = (): ShopPayOuts => ({
  ways: app.shopPayWays,
  offline: setting('posRechargeRefundPayType'),
  first: setting('posRechargeRefundDefaultPayType'),
  forbidden: setting('posForbidPaytype'),
  today: today(),
  childName: transSysDict,
});

/** Null: it can't be paid back now, and the cashier has been told why. */
export function loadBookRefund(member: Member, book: OfferedBook, kind: RefundKind): BookRefund | null {
  const shop = shopPayOuts();
  const failed = (text: string) => warn(text, { kind: 'error' });
  if (!app.netOnline) failed('网络未连接,暂不能查询储值卡信息');
  else if (!standInWay(shop)) failed('请先配置可用的默认退款支付方式');
  else {
    const isCard = String(book.group === 'member');
    const answer = answerTo([MEMBERS, 'getMsRefundInfo', isCard, book.id, member.id, kind]);
    if (answer.end !== 'done') failed(refusalIn(answer));
    else if (answer.data) return newBookRefund({ member, book, kind, quote: answer.data }, shop);
    else failed('没有查找到数据');
  }
  return null;
}

function newBookRefund(
  asked: Pick<BookRefund, 'member' | 'book' | 'kind' | 'quote'>,
  shop: ShopPayOuts,
): BookRefund {
  const { quote } = asked;
  const principal = quote.rechargeMoney ?? 0;
  const plan = planWays(quote, principal, shop)!;
  const payout = principal - couponsIn(plan);
  const state: RefundState = {
    requestId: newRequestId(),
    openedAt: dateTimeNow(),
    isExact: true,
    isSingle: plan.isSingle,
    entries: plan.entries.map((entry) => ({ ...entry })),
    amount: { total: payout, gainsLoss: 0 },
    paid: payout,
    total: payout,
    notice: plan.notice,
    reason: '',
    remarks: '',
    triedAt: 0,
    paymentMessage: '',
    isEnterAccount: true,
    isUseEsc: true,
  };
  return reactive({
    ...asked,
    principal,
    gift: Math.max(0, quote.giftMoney ?? 0),
    plan,
    payout,
    guide: null,
    state,
    facts: { rebate: null, points: 0, promotionBooks: { sent: [], shown: [] }, notice: '' },
  });
}

/** Never more than the book gives. */
export function changePayout(refund: BookRefund, money: Money): void {
  const { state, principal, plan } = refund;
  refund.payout = Math.min(money, principal - couponsIn(state));
  Object.assign(state, { total: refund.payout, amount: { total: refund.payout, gainsLoss: 0 } });
  if (state.isSingle) {
    const chosen = chosenWay(state);
    if (chosen) putAllOn(refund, chosen);
    return;
  }
  // With each digit that is typed the amounts start again from those for the whole sum.
  for (const [place, planned] of plan.entries.entries()) state.entries[place]!.money = planned.money;
  takeOff(state.entries, paidOut(state) - refund.payout);
}

export const balanceAfter = ({ book, principal, gift }: BookRefund): Money => book.balance - principal - gift;

export const isEmpty = ({ balance }: OfferedBook): boolean => balance < fen;
