/** How a document is paid: one line for each way, and for each card or book that pays. */
import type { PayWayArgument, SalesInfo } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';

export interface PayLine {
  payWay: string;
  payMoney: number;
  /** "recharge" marks change that went to the member card. */
  info1: string;
  /** The member book, gift card, coupon or child way that pays. */
  info4: string;
  payName: string;
  openCardOfficeName: string;
}

/** A card, book or child way inside a pay map. */
interface PayEntry {
  useMoney: number | string;
  id?: string;
  key?: string;
  cardNo?: string;
  couponCode?: string;
  name?: string;
  openCardOfficeName?: string;
}

interface Payment {
  payWay: PayWayArgument;
  combinationPay: boolean;
  /** What the ways must cover. */
  due: number;
  /** What the customer gets back out of the cash. */
  change: number;
  /** The part of the change that goes to the member card. */
  toMemberCard: number;
}

const line = (payWay: string, payMoney: number, more: Partial<PayLine> = {}): PayLine => ({
  payWay,
  payMoney,
  info1: '',
  info4: '',
  payName: '',
  openCardOfficeName: '',
  ...more,
});

/** Amounts closer than a fen are equal. */
export const differ = (one: number, other: number): boolean => Math.abs(one - other) >= 100;

/** The ways as the cashier chose them, with the change still in the cash. */
export const waysOfPaying = ({
  payWay,
  combinationPay,
  due,
}: Pick<Payment, 'payWay' | 'combinationPay' | 'due'>): PayLine[] =>
  combinationPay
    ? Object.entries(JSON.parse(payWay)).flatMap(([key, value]) => linesOfWay(key, value))
    : [line(payWay, due)];

/** Books that paid for certain goods before any way of paying was chosen. */
export const goodsBookLines = ({ msAcctBookList = [] }: Partial<SalesInfo>): PayLine[] =>
  msAcctBookList
    .filter(({ goodsMoney }) => goodsMoney > 0)
    .map(({ defId, name, goodsMoney }) => line('memberpay', goodsMoney, { info4: defId, payName: name }));

/** What was paid for the order that the sale completes. */
export const advanceLines = ({ preSalesOrder }: Partial<SalesInfo>): PayLine[] =>
  preSalesOrder?.payMoney ? [line('pre_pay', preSalesOrder.payMoney, { payName: '预付订金' })] : [];

/** What the old goods of an exchange pay for the new ones, or with an amount below 0 lend to them. */
export const creditLine = (money: number): PayLine => line('exchange_pay', money, { payName: '退换货抵扣' });

export function payLines(payment: Payment): PayLine[] {
  const { combinationPay, due, change, toMemberCard } = payment;
  const ways = waysOfPaying(payment);
  const paid = combinationPay ? withoutChange(ways, due, change) : ways;
  return toMemberCard > 0 ? [...paid, line('cash', toMemberCard, { info1: 'recharge' })] : paid;
}

function withoutChange(ways: PayLine[], due: number, change: number): PayLine[] {
  const paid = ways
    .map((way) => (way.payWay === 'cash' ? { ...way, payMoney: way.payMoney - change } : way))
    .filter(({ payMoney }) => payMoney !== 0);
  const sum = paid.reduce((total, { payMoney }) => total + payMoney, 0);
  if (differ(sum, due)) throw new Refusal('各支付方式金额合计与应收金额不符');
  if (paid.some(({ payMoney }) => payMoney < 0)) throw new Refusal('找零金额不能大于现金收款');
  return paid;
}

/** Ways of paying whose entries name a book of the member, or none for his card. */
export const FROM_BOOKS = ['memberpay', 'membercredit'];

function linesOfWay(payWay: string, value: unknown): PayLine[] {
  if (typeof value !== 'object' || value === null) return [line(payWay, Math.round(Number(value)))];
  return (Object.values(value) as PayEntry[]).map(
    ({ useMoney, id, key, cardNo, couponCode, name, openCardOfficeName }) =>
      line(payWay, Math.round(Number(useMoney)), {
        info4: cardNo || couponCode || (FROM_BOOKS.includes(payWay) ? id : key) || '',
        payName: name ?? '',
        openCardOfficeName: openCardOfficeName ?? '',
      }),
  );
}
