/** How a document is paid: one line for each way, and for each card or book that pays. */
import type { PayWayArgument } from '@/backend/contract/settlement';
import { Refusal } from './answer';

export interface PayLine {
  payWay: string;
  payMoney: number;
  /** "recharge" marks change that went to the member card. */
  info1: string;
  /** The member book, gift card or child way that pays. */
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
  name?: string;
  openCardOfficeName?: string;
}

export interface Payment {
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
  ...{ payWay, payMoney, info1: '', info4: '', payName: '', openCardOfficeName: '' },
  ...more,
});

/** Amounts closer than a fen are equal. */
const FEN = 100;

export function payLines({ payWay, combinationPay, due, change, toMemberCard }: Payment): PayLine[] {
  const recharge = toMemberCard > 0 ? [line('cash', toMemberCard, { info1: 'recharge' })] : [];
  if (!combinationPay) return [line(payWay, due), ...recharge];

  const paid = Object.entries(JSON.parse(payWay) as Record<string, unknown>)
    .flatMap(([key, value]) => linesOfWay(key, value))
    .map((way) => (way.payWay === 'cash' ? { ...way, payMoney: way.payMoney - change } : way))
    .filter(({ payMoney }) => payMoney !== 0);
  const sum = paid.reduce((total, { payMoney }) => total + payMoney, 0);
  if (Math.abs(sum - due) >= FEN) throw new Refusal('各支付方式金额合计与应收金额不符');
  if (paid.some(({ payMoney }) => payMoney < 0)) throw new Refusal('找零金额不能大于现金收款');
  return [...paid, ...recharge];
}

function linesOfWay(payWay: string, value: unknown): PayLine[] {
  if (typeof value !== 'object' || value === null) return [line(payWay, Math.round(Number(value)))];
  return (Object.values(value) as PayEntry[]).map(({ useMoney, id, key, cardNo, name, openCardOfficeName }) =>
    line(payWay, Math.round(Number(useMoney)), {
      info4: cardNo ?? (payWay === 'memberpay' ? id : key) ?? '',
      payName: name ?? '',
      openCardOfficeName: openCardOfficeName ?? '',
    }),
  );
}
