/** The cashier prints the till's last receipt once more. */
import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import { showBox } from '@/core/screen/message-boxes';
import { passingNotice, tellInPassing } from '@/core/screen/passing-notice';
import { printerPos } from '@/printing/print-entry';
import { keptReceipt } from '@/view/slips/kept-receipt';
import { printStoredSale } from '@/view/slips/print-stored-sale';
import { createSalesPrintData } from './last-sale';

const printing = '正在打印...';

/** From the store where it has the whole sale, else from what the till has kept. */
export function printLastReceipt(): void {
  // The key held down, or a second click, prints nothing more.
  if (passingNotice.value === printing) return;
  const last = createSalesPrintData();
  const kept = last.networkFlag ? null : keptReceipt();
  if (!last.networkFlag && !kept) {
    showBox({ text: '暂无可打印小票数据！' });
    return;
  }
  tellInPassing(printing);
  if (last.networkFlag) rePrintSales(last.goodssalesDetail, last.goodssales, last.msMember);
  else if (kept) printerPos({ ...kept.data, isReprint: true }, kept.tplType);
}

function rePrintSales(
  goodssalesDetail: LastPrintData['goodssalesDetail'] | undefined,
  goodssales: LastPrintData['goodssales'] | undefined,
  msMember: LastPrintData['msMember'] = {},
): void {
  if (!goodssalesDetail || !goodssales) return;
  printStoredSale(
    { goodssalesDetail, goodssales, msMember },
    { delivered: 'sendhome', depositNeedsNetwork: true },
  );
}
