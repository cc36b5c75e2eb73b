/** How the money of a return goes back to the customer. */
import type { ReturnHeader, ReturnLine } from '@/backend/contract/returns';
import type { PayWayArgument } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { type PayLine, waysOfPaying } from '../payments/pay-lines';
import { paidInPart } from './return-payments';

export interface ReturnRequest {
  requestId: string;
  header: ReturnHeader;
  lines: ReturnLine[];
  payWay: PayWayArgument;
  combinationPay: boolean;
}

/** These can't take money back. */
const CLOSED_WAYS = ['card_pay', 'static_code_pay'];

export type MoneyBack = Pick<ReturnRequest, 'payWay' | 'combinationPay'> & {
  header: Pick<ReturnHeader, 'salesNo' | 'receivedMoney'>;
};

/** Amounts below 0. */
export function waysBack({ header, payWay, combinationPay }: MoneyBack): PayLine[] {
  const ways = waysOfPaying({ payWay, combinationPay, due: -header.receivedMoney });
  if (ways.some((way) => CLOSED_WAYS.includes(way.payWay) || way.payMoney < 0))
    throw new Refusal('该支付方式不能退款');
  return ways.filter(({ payMoney }) => payMoney > 0).map((way) => ({ ...way, payMoney: -way.payMoney }));
}

/** The same, and of each amount what the member had paid in himself. */
export const paidBack = (db: Db, money: MoneyBack): (PayLine & { ownMoney: number })[] =>
  waysBack(money).map((line) => ({ ...line, ownMoney: -ownPart(db, money, line) }));

/** Of money that goes to a member's card or book, what he had paid in himself. */
function ownPart(
  db: Db,
  { header, payWay, combinationPay }: MoneyBack,
  { payWay: way, info4, payMoney }: PayLine,
) {
  if (way !== 'memberpay') return 0;
  const entries: MemberPart[] = combinationPay ? JSON.parse(payWay)[way] : [];
  const entry = Array.isArray(entries) ? entries.find(({ id }) => (id ?? '') === info4) : undefined;
  return entry?.realBalance ?? paidInPart(db, header.salesNo ?? '', -payMoney, info4);
}

interface MemberPart {
  id?: string;
  realBalance?: number;
}
