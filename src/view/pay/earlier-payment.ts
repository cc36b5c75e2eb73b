/** The store takes a document once. Paid anew after silence or a refusal, it may be there with an earlier payment. */
import { GOODS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { fen, type Money, moneyText } from '@/services/money';
import { isGroupPay, isMembersMoney } from '@/services/payments/pay-ways';
import { wayName } from '@/view/refund/refund-entries';
import type { ReadyPayment } from './pay-screen';
import { keysOf, type PayWayKey } from './payable';
import { countedOut } from './payment-figures';
import type { SentDocument } from './sent-document';
import { sumOf } from './ways/pay-parts';

const eachOnce = (ways: string[]): string => [...new Set(ways)].sort().join();

const nameOf = (way: PayWayKey): string => wayName(app.shopPayWays, way, way);

export const waysText = ({ paytype }: ReadyPayment): string => keysOf(paytype).map(nameOf).join('、');

interface PaidPart {
  way: PayWayKey;
  money: Money;
}

/** What each way brings: cash as it was handed over, before any change. */
function partsOf({ paytype, receivedMoney }: ReadyPayment): PaidPart[] {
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
    return [nameOf(way), moneyText(money) + ofIt];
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
const paidBefore = ['pre_pay', 'exchange_pay', 'brand_coupon'];

const isHandedOver = (way: PayWayKey): boolean =>
  !isMembersMoney(way) && !isGroupPay(way) && !takenLater.includes(way) && !paidBefore.includes(way);

/** What the cashier has in his hands before the store has saved anything. */
const takenParts = (payment: ReadyPayment): PaidPart[] =>
  partsOf(payment).filter(
    ({ way, money }) => money >= fen && !payment.online.includes(way) && isHandedOver(way),
  );

/** Empty for nothing. */
export const takenText = (payment: ReadyPayment): string => textOf(payment, takenParts(payment));

export const takenFacts = (payment: ReadyPayment): [name: string, money: string][] =>
  factsOf(payment, takenParts(payment));

export const takenMoney = (payment: ReadyPayment): Money =>
  takenParts(payment).reduce((sum, { money }) => sum + money, 0);

/** The earlier payment with which the store has the document; undefined where it has the last one, or doesn't say. */
export function storedBefore({
  payment,
  saved,
  earlierPayments = [],
}: SentDocument): ReadyPayment | undefined {
  const stored = eachOnce(Object.values(saved?.paySeqWay ?? {}));
  if (!saved || stored === '') return undefined;
  const isStored = ({ paytype }: ReadyPayment) => eachOnce(keysOf(paytype)) === stored;
  const earlier = earlierPayments.filter(isStored);
  if (!isStored(payment)) return earlier[0];
  const now = amountsText(payment);
  if (earlier.every((each) => amountsText(each) === now)) return undefined;
  const held = heldAmong([payment, ...earlier], saved.salesNo);
  return held === payment ? undefined : held;
}

/** Among payments by the same ways, the one whose amounts the store has. Cash isn't compared: its change has gone off it. */
function heldAmong(payments: ReadyPayment[], salesNo: string): ReadyPayment | undefined {
  const answer = answerTo([GOODS, 'queryGoodsSalesAllGoodsSalesPay', salesNo]);
  const lines = (answer.end === 'done' && answer.data) || [];
  const stored = (way: PayWayKey) =>
    lines.reduce((sum, { payWay, payMoney }) => (payWay === way ? sum + payMoney : sum), 0);
  return payments.find((payment) =>
    partsOf(payment).every(({ way, money }) => way === 'cash' || Math.abs(stored(way) - money) < fen),
  );
}

/**
 * The store has the document with an earlier payment, whose answer was lost, and has taken nothing for this one. Slip
 * and drawer go by what the store has.
 */
export function takeStored(sent: SentDocument, earlier: ReadyPayment, name: string): void {
  const { payment } = sent;
  sent.payment = earlier;
  const [then, now] = [amountsText(earlier), amountsText(payment)];
  warn(`${name}此前已按“${then}”付清，“${now}”没有入账。刚才多收的款项请退还顾客。`);
}
