import { watch } from 'vue';
import { cashToPay } from '@/core/screen/cash-to-pay';
import { tellInPassing } from '@/core/screen/passing-notice';
import { fen, type Money, moneyText } from '@/services/money';
import type { ReadyPayment } from './pay-screen';
import { countedOut } from './payment-figures';

/** Shows the cash that the customer gets now. */
export function showCash(cash: Money): void {
  if (cash >= fen) cashToPay.value = moneyText(cash);
}

/** The dialog is gone, and cash may still have to be counted out. */
export function tellWithCash(word: string, cash: Money): void {
  tellInPassing(word);
  showCash(cash);
}

/** The cash to pay out, for a box that tells how something has ended. */
export const toPayOut = (cash: Money): string => (cash >= fen ? `请付给顾客现金${moneyText(cash)}元。` : '');

/** What follows may wait until the change is counted out. */
export async function tellPaid(payment: ReadyPayment, word = '收款成功'): Promise<void> {
  const change = countedOut(payment);
  tellWithCash(word, change);
  if (change >= fen) await new Promise((isOut) => watch(cashToPay, isOut, { once: true }));
}
