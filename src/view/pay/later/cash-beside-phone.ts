/**
 * The provider knows what a phone has paid, and nothing of the cash beside it or in its place. Only the cashier can say
 * whether that is in the drawer.
 */
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { fen, type Money, moneyText } from '@/services/money';
import { isMembersMoney, nameOfWay } from '@/services/payments/pay-ways';
import { broughtBy, phonePart } from '../online/charge';
import type { PayDialog, ReadyPayment } from '../pay-screen';
import type { PayWayKey } from '../payable';
import { moneyOf } from '../received-money';
import { chosenWaysOf, isOnline } from '../ways/pay-way-choice';
import { onlineLine } from './unfinished-payment';

/**
 * What came in or went out in cash, as the store has written it down. Change that went onto a card is marked, and so is
 * all that an account was topped up with.
 */
export function cashIn(lines: UnfinishedPayLine[]): Money {
  const isTopUp = lines.every(({ info1 }) => info1 === 'recharge');
  const cash = lines.filter(({ payWay, info1 }) => payWay === 'cash' && (isTopUp || info1 !== 'recharge'));
  return Math.abs(cash.reduce((sum, { payMoney }) => sum + payMoney, 0));
}

/** What was to be paid by phone, and in cash beside it. */
export interface PhoneAndCash {
  phone?: { way: PayWayKey; money: Money };
  cash: Money;
}

export function storedParts(lines: UnfinishedPayLine[]): PhoneAndCash {
  const line = onlineLine(lines);
  return { phone: line && { way: line.payWay, money: line.payMoney }, cash: cashIn(lines) };
}

export const sentParts = (payment: ReadyPayment): PhoneAndCash => ({
  phone: phonePart(payment),
  cash: broughtBy('cash', payment),
});

/** After a failed payment the customer may have got his cash back, or kept it: then the document isn't paid yet. */
export async function holdsItsCash({ phone, cash }: PhoneAndCash): Promise<boolean> {
  if (cash < fen || !phone) return true;
  return agreesTo({
    title: '请核对现金',
    text: '请确认钱箱里有下面的现金：没有就先向顾客收取，多收的退还顾客。',
    facts: [
      [nameOfWay(phone.way), `${moneyText(phone.money)}（已付款）`],
      ['现金', moneyText(cash)],
    ],
    kind: 'warning',
    confirm: '现金已收',
    cancel: '返回',
    cancelFirst: true,
  });
}

/** Empty where nothing came in. */
export const returnCashText = (cash: Money): string =>
  cash >= fen ? `收到的现金${moneyText(cash)}元还没有退还的，请退还顾客。` : '';

/** The phone hasn't paid, and the whole document is paid anew. */
export async function tellCashToReturn(lines: UnfinishedPayLine[]): Promise<void> {
  const text = returnCashText(cashIn(lines));
  if (text) await warn(text, { title: '原来的手机支付没有成功' });
}

/** The phone has paid after all: the cash beside it has to be in the drawer, and money taken in its place goes back. */
export async function settlesCash(pay: PayDialog, lines: UnfinishedPayLine[]): Promise<boolean> {
  if (cashIn(lines) >= fen) return holdsItsCash(storedParts(lines));
  if (pay.screen.paysBack) return true;
  const taken = chosenWaysOf(pay).filter(
    (way) => !isOnline(way) && !isMembersMoney(way.type) && moneyOf(pay, way.type) >= fen,
  );
  if (taken.length > 0)
    await warn('刚收的款项没有入账，请退还顾客。', {
      title: `顾客已用${nameOfWay(onlineLine(lines)?.payWay ?? '')}付款`,
      facts: taken.map(({ type, name }) => [name, moneyText(moneyOf(pay, type))]),
    });
  return true;
}
