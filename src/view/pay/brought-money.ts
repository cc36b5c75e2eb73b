/** What a payment has brought, and what of it the customer has handed over the counter. */
import { fen, type Money, moneyText } from '@/services/money';
import { isGroupPay, isMembersMoney, nameOfWay } from '@/services/payments/pay-ways';
import type { ReadyPayment } from './pay-screen';
import { keysOf, type PayWayKey } from './payable';
import { countedOut } from './payment-figures';
import { sumOf } from './ways/pay-parts';

export const waysText = ({ paytype }: ReadyPayment): string => keysOf(paytype).map(nameOfWay).join('、');

interface PaidPart {
  way: PayWayKey;
  money: Money;
}

/** What each way brings: cash as it was handed over, before any change. */
export function partsOf({ paytype, receivedMoney }: ReadyPayment): PaidPart[] {
  if (typeof paytype === 'string') return [{ way: paytype, money: receivedMoney }];
  return Object.entries(paytype).map(([way, part]) => ({
    way,
    money: Array.isArray(part) ? sumOf(part) : Number(part),
  }));
}

/** Only the cashier knows whether the customer has had his change, so he reads both the cash and the change. */
function factsOf(payment: ReadyPayment, parts: PaidPart[]): [name: string, money: string][] {
  const change = countedOut(payment);
  return parts.map(({ way, money }) => {
    const ofIt = way === 'cash' && change >= fen ? `（找零 ${moneyText(change)}）` : '';
    return [nameOfWay(way), moneyText(money) + ofIt];
  });
}

const textOf = (payment: ReadyPayment, parts: PaidPart[]): string =>
  factsOf(payment, parts)
    .map((fact) => fact.join(' '))
    .join('、');

/** "会员卡 2.00、现金 50.00（找零 46.00）" */
export const amountsText = (payment: ReadyPayment): string => textOf(payment, partsOf(payment));

/** Whether the customer has to pay anything, by whatever way. */
export const bringsMoney = (payment: ReadyPayment): boolean =>
  partsOf(payment).some(({ money }) => money >= fen);

/** The store takes these by itself when it saves the document, or the customer pays them later. */
const takenLater = ['pointpay', 'card_pay', 'static_code_pay', 'self_pay'];

/** These stand for what came before: an order's advance, old goods, coupons. */
export const paidBefore = ['pre_pay', 'exchange_pay', 'brand_coupon'];

const isHandedOver = (way: PayWayKey): boolean =>
  !isMembersMoney(way) && !isGroupPay(way) && !takenLater.includes(way) && !paidBefore.includes(way);

/** What the cashier has in his hands before the store has saved anything. */
const takenParts = (payment: ReadyPayment): PaidPart[] =>
  partsOf(payment).filter(
    ({ way, money }) => money >= fen && !payment.online.includes(way) && isHandedOver(way),
  );

/** Empty where nothing was handed over. */
export const takenText = (payment: ReadyPayment): string => textOf(payment, takenParts(payment));

export const takenFacts = (payment: ReadyPayment): [name: string, money: string][] =>
  factsOf(payment, takenParts(payment));

export const takenMoney = (payment: ReadyPayment): Money =>
  takenParts(payment).reduce((sum, { money }) => sum + money, 0);
