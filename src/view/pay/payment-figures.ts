/** What the store is told of a payment, whichever document it pays. */
import { toJson } from '@/backend/contract';
import { fen, type Money } from '@/services/money';
import type { ReadyPayment } from './pay-screen';

/** Positive while money is missing, negative when change is due; less than a fen is nothing. */
export function returnChange({ stillDue, receivedMoney }: ReadyPayment): Money {
  const missing = stillDue - receivedMoney;
  return Math.abs(missing) < fen ? 0 : missing;
}

/** What is counted out to the customer; the rest of his change has gone to his member's card. */
export const changeInHand = (payment: ReadyPayment): Money =>
  -returnChange(payment) - payment.returnMemberMoney;

/** The way by which the customer gets money back; undefined while he owes some, or nobody owes anything. */
export const refundPayWay = ({ paytype, stillDue }: ReadyPayment): string | undefined =>
  stillDue <= -fen ? String(paytype) : undefined;

/** The pay-way key, or the ways of a combination as JSON text. */
export const payWayText = ({ paytype }: ReadyPayment): string =>
  typeof paytype === 'string' ? paytype : toJson(paytype);
