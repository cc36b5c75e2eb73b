/** What a document takes from its member's card, books and points, from gift cards and from receipts. */
import type { SalesInfo } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { POINTS_FOR_A_YUAN } from '../../example-shop/dictionaries';
import { units, YUAN } from '../../money';
import { heldBy, payingBooks, takeFromBook } from '../members/member-books';
import { addPoints, memberById, takeFromMemberCard } from '../members/members';
import { payingCard, takeFromGiftCard } from './gift-cards';
import { differ, type PayLine } from './pay-lines';
import { moneyOnReceipt, takeFromReceipt } from './static-code-receipts';

/** The most by which receipts of the fixed QR code may miss the amount that was typed for them. */
const SAME_AMOUNT = YUAN;

interface Draw {
  /** Names the card, book or receipt: a document may draw on it more than once. */
  from: string;
  wanted: number;
  holds: number;
  /** What the cashier is told when it holds too little. */
  lacking: string;
  take(amount: number): void;
}

type Info = Partial<SalesInfo>;
type Draws = (db: Db, info: Info, line: PayLine) => Draw[];

const fromMemberCard: Draws = (db, { memberId = '' }, { payMoney }) => {
  const { balance = 0, exchangeBalance = 0 } = memberById(db, memberId);
  return [
    {
      from: 'memberCard',
      wanted: payMoney,
      holds: balance + exchangeBalance,
      lacking: '会员卡余额不足',
      take: (money) => takeFromMemberCard(db, memberId, money),
    },
  ];
};

const fromBook: Draws = (db, { memberId = '' }, { payWay, payMoney, info4, payName }) => {
  const isCredit = payWay === 'membercredit';
  const book = payingBooks(db, memberId).find(
    ({ id, acctType }) =>
      // Credit that names no book comes from the first one.
      (id === info4 || (isCredit && !info4)) && (acctType === 'credit') === isCredit,
  );
  if (!book) throw new Refusal(`${payName}不能用于本单支付`);
  return [
    {
      from: `book ${info4}`,
      wanted: payMoney,
      holds: heldBy(book),
      lacking: `${book.name}${isCredit ? '可用额度' : '余额'}不足`,
      take: (money) => takeFromBook(db, book, money),
    },
  ];
};

const fromGiftCard: Draws = (db, _info, { info4, payMoney }) => [
  {
    from: `card ${info4}`,
    wanted: payMoney,
    holds: payingCard(db, info4).balance,
    lacking: '礼金卡余额不足',
    take: (money) => takeFromGiftCard(db, info4, money),
  },
];

export const worthOfPoints = (points: number): number => units(points / POINTS_FOR_A_YUAN);

export const pointsWorth = (money: number): number => Math.round((money / YUAN) * POINTS_FOR_A_YUAN);

const fromPoints: Draws = (db, info, { payMoney }) => {
  const { memberId = '', salesMemberPoint = 0, currentRefundPointAmount = 0 } = info;
  if (differ(payMoney, worthOfPoints(salesMemberPoint))) throw new Refusal('积分抵扣金额与积分不符');
  return [
    {
      from: 'points',
      wanted: salesMemberPoint,
      lacking: '会员积分不足',
      // Points that go back with returned goods can't pay for new ones.
      holds: (memberById(db, memberId).remainPointAmount ?? 0) - currentRefundPointAmount,
      take: (points) => addPoints(db, memberId, -points),
    },
  ];
};

const fromReceipts: Draws = (db, { receivePaymentDefList }, { payMoney }) => {
  const draws = (receivePaymentDefList ?? [])
    .filter(({ useMoney = 0 }) => useMoney > 0)
    .map(({ id, useMoney = 0 }) => ({
      from: `receipt ${id}`,
      wanted: useMoney,
      holds: moneyOnReceipt(db, id),
      lacking: '收款单可用金额不足',
      take: (money: number) => takeFromReceipt(db, id, money),
    }));
  const sum = draws.reduce((total, { wanted }) => total + wanted, 0);
  if (sum === 0 || Math.abs(sum - payMoney) > SAME_AMOUNT)
    throw new Refusal('收款单金额与静态码支付金额不符');
  return draws;
};

const sources: Record<string, Draws> = {
  memberpay: (db, info, line) => (line.info4 ? fromBook : fromMemberCard)(db, info, line),
  membercredit: fromBook,
  card_pay: fromGiftCard,
  pointpay: fromPoints,
  static_code_pay: fromReceipts,
};

/** All that the document takes, once for each source. Refused when one doesn't hold it. */
function drawsOf(db: Db, info: Info, lines: PayLine[]): Draw[] {
  const draws = new Map<string, Draw>();
  for (const line of lines.filter(({ payMoney }) => payMoney > 0))
    for (const draw of sources[line.payWay]?.(db, info, line) ?? []) {
      const wanted = draw.wanted + (draws.get(draw.from)?.wanted ?? 0);
      if (wanted > draw.holds) throw new Refusal(draw.lacking);
      draws.set(draw.from, { ...draw, wanted });
    }
  return [...draws.values()];
}

export const checkFunds = (db: Db, info: Info, lines: PayLine[]): void => {
  drawsOf(db, info, lines);
};

export function takeFunds(db: Db, info: Info, lines: PayLine[]): void {
  for (const { take, wanted } of drawsOf(db, info, lines)) take(wanted);
}
