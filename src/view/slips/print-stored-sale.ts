/** Prints the receipt of a sale from what the store has kept of it. */
import { ask, silentStore } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { findUser } from '@/services/people/operator-names';
import { depositNote } from './deposit-note';
import { printSlips } from './print-slips';
import { copiesOf, type Slip } from './slip';
import { isDeposit, type PrintedSale, type Reprint, type StoredSale, storedReceipt } from './stored-receipt';

/**
 * `slipOf`: other documents than sales have slips of their own. False: nobody can tell how it was paid, and nothing is
 * printed.
 */
export function printStoredSale(
  sale: PrintedSale,
  reprint: Reprint | false,
  slipOf: (stored: StoredSale) => Slip = (stored) => storedReceipt(stored),
  copies = reprint ? 1 : setting('posPrintNum'),
): boolean {
  const { salesNo, guideId, createDate } = sale.goodssales;
  const pays = ask(['com.qom.pos.goods.GoodsBaseUtils', 'queryGoodsSalesPay', salesNo], {
    alert: true,
    needData: true,
    unreachable: (failure) => {
      console.error(failure);
      showBox({ text: silentStore, kind: 'warning' });
    },
  });
  if (!pays) return false;
  const guide = findUser(guideId);
  const depositInfo = isDeposit(sale.goodssales, reprint) ? depositNote(createDate) : undefined;
  const receipt = slipOf({ ...sale, pays, guide, depositInfo, reprint });
  printSlips(copiesOf(receipt, copies));
  return true;
}
