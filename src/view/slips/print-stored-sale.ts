/** Prints the receipt of a sale from what the store has kept of it. */
import { ask } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { findUser } from '@/services/people/operator-names';
import { depositNote } from './deposit-note';
import { printSlips } from './print-slips';
import { copiesOf } from './slip';
import { isDeposit, type PrintedSale, type Reprint, storedReceipt } from './stored-receipt';

export function printStoredSale(sale: PrintedSale, reprint: Reprint | false): void {
  const { salesNo, guideId, createDate } = sale.goodssales;
  const pays = ask(['com.qom.pos.goods.GoodsBaseUtils', 'queryGoodsSalesPay', salesNo], {
    alert: true,
    needData: true,
    unreachable: (failure) => {
      console.error(failure);
      showBox({ text: '请求失败', kind: 'warning' });
    },
  });
  if (!pays) return;
  const guide = findUser(guideId);
  const depositInfo = isDeposit(sale.goodssales, reprint) ? depositNote(createDate) : undefined;
  const receipt = storedReceipt({ ...sale, pays, guide, depositInfo, reprint });
  printSlips(copiesOf(receipt, reprint ? 1 : setting('posPrintNum')));
}
