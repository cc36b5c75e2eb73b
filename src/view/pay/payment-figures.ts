/** What store and customer are told of a payment, whichever document it pays. */
import { toJson } from '@/backend/contract';
import { app } from '@/core/application';
import { fen, type Money } from '@/services/money';
import type { ReadyPayment } from './pay-screen';

/** Positive while money is missing, negative when change is due; less than a fen is nothing. */
export function returnChange({ stillDue, receivedMoney }: ReadyPayment): Money {
  const missing = stillDue - receivedMoney;
  return Math.abs(missing) < fen ? 0 : missing;
}

/** What a stored document keeps of the payment that it gets later. */
export const keptOfPayment = (payment: ReadyPayment) => ({
  returnChange: returnChange(payment),
  gainsLoss: payment.gainsLoss,
  returnMemberCard: payment.returnMemberMoney > 0,
  returnMemberMoney: payment.returnMemberMoney,
  salesMemberPoint: payment.points,
  receivePaymentDefList: payment.receipts,
  offOnlinePayOtherInfoList: payment.references,
});

/** What is counted out to the customer, beside what goes to his card; below 0 while money is missing. */
export const countedOut = (payment: ReadyPayment): Money =>
  -returnChange(payment) - payment.returnMemberMoney;

/** The way by which the customer gets money back; undefined while he owes some, or nobody owes anything. */
export const refundPayWay = ({ paytype, stillDue }: ReadyPayment): string | undefined =>
  stillDue <= -fen ? String(paytype) : undefined;

/** What the customer gets back, with the name of the way; null for nothing. */
export function paidBack(payment: ReadyPayment): { way: string; money: Money } | null {
  const way = app.shopPayWays.find(({ type }) => type === refundPayWay(payment));
  return way ? { way: way.name, money: -payment.stillDue } : null;
}

/** The pay-way key, or the ways of a combination as JSON text. */
export const payWayText = ({ paytype }: ReadyPayment): string =>
  typeof paytype === 'string' ? paytype : toJson(paytype);
