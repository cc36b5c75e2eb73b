/** How a payment is named when the store turns out to have it after its dialog is gone. */
import { moneyText } from '@/services/money';
import { takenText, waysText } from './brought-money';
import type { ReadyPayment } from './pay-screen';
import { paidBack } from './payment-figures';
import { toPayOut } from './tell-paid';

export interface NamedPayment {
  /** What changes hands: "现金 12.34", "退款（现金） 24.90". */
  text: string;
  /** What the cashier has to see to, or not to do again. */
  toDo: string;
  /** What the cashier gives back where the store hasn't got it. */
  taken?: string;
  isPaidLater?: true;
}

/** `laterIn`: where the customer pays only after the save, the records that know whether he has. */
export function namedPayment(payment: ReadyPayment, laterIn?: string): NamedPayment {
  const named = paidNow(payment);
  if (laterIn === undefined) return named;
  return { text: named.text, toDo: `请在${laterIn}中核对是否已经收款。`, isPaidLater: true };
}

function paidNow(payment: ReadyPayment): NamedPayment {
  const { paytype, stillDue, receivedMoney } = payment;
  const back = paidBack(payment);
  if (back) {
    const text = `退款（${back.way}） ${moneyText(back.money)}`;
    return { text, toDo: paytype === 'cash' ? toPayOut(back.money) : '' };
  }
  // The customer gets change of what he gave, or owes the rest of a pre-sale.
  const money = Math.min(stillDue, receivedMoney);
  return {
    text: `${waysText(payment)} ${moneyText(money)}`,
    toDo: '请勿重复收款。',
    taken: takenText(payment),
  };
}
