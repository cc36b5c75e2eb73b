/** Prints the receipt of a sale from what the store has kept of it. */
import { GOODS } from '@/backend/contract/classes';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { findUser } from '@/services/people/operator-names';
import { askStore } from '@/view/records/ask-store';
import { depositNote } from './deposit-note';
import { printSlips } from './print-slips';
import { copiesOf, type Slip } from './slip';
import { isDeposit, type PrintedSale, type Reprint, type StoredSale, storedReceipt } from './stored-receipt';

/**
 * `slipOf`: other documents than sales have slips of their own. False: the store doesn't say how the sale was paid, and
 * nothing is printed. A sale that has no pay lines still prints.
 */
export function printStoredSale(
  sale: PrintedSale,
  reprint: Reprint | false,
  slipOf: (stored: StoredSale) => Slip = (stored) => storedReceipt(stored),
  copies = reprint ? 1 : setting('posPrintNum'),
): boolean {
  const { salesNo, guideId, createDate } = sale.goodssales;
  const call = [GOODS, 'queryGoodsSalesPay', salesNo] as const;
  const pays = askStore(null, call, (lines) => lines ?? []);
  if (!pays) return false;
  if (pays.length === 0) warn('没有查找到数据');
  const guide = findUser(guideId);
  const depositInfo = isDeposit(sale.goodssales, reprint) ? depositNote(createDate) : undefined;
  const receipt = slipOf({ ...sale, pays, guide, depositInfo, reprint });
  printSlips(copiesOf(receipt, copies));
  return true;
}
