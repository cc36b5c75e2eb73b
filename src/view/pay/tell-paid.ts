import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { fen, moneyText } from '@/services/money';
import type { ReadyPayment } from './pay-screen';
import { countedOut } from './payment-figures';

/** The dialog is gone, and the change still has to be counted out. What follows may wait for that. */
export async function tellPaid(payment: ReadyPayment, word = '收款成功'): Promise<void> {
  const change = countedOut(payment);
  if (change < fen) tellInPassing(word);
  else await showBox({ title: word, text: `找零 ${moneyText(change)}`, kind: 'success' }).answer;
}
