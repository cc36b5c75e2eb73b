/** The cashier prints the till's last receipt once more. */
import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import { ask } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { printerPos } from '@/printing/print-entry';
import { depositNote } from '../saving/sale-slips/deposit-note';
import { keptReceipt } from './kept-receipt';
import { createSalesPrintData } from './last-sale';
import { isDeposit, storedReceipt } from './stored-sale';

const unreachable = (failure: unknown) => console.error(failure);

/** From the store where it has the whole sale, else from what the till has kept. */
export function printLastReceipt(): void {
  const last = createSalesPrintData();
  const kept = last.networkFlag ? null : keptReceipt();
  if (!last.networkFlag && !kept) {
    showBox({ text: '暂无可打印小票数据！' });
    return;
  }
  // While it stands, the key held down prints nothing more.
  showBox({ title: '正在打印...', confirm: null, closesAfter: 2000 });
  if (last.networkFlag) rePrintSales(last.goodssalesDetail, last.goodssales, last.msMember);
  else if (kept) printerPos({ ...kept.data, isReprint: true }, kept.tplType);
}

export function rePrintSales(
  goodssalesDetail: LastPrintData['goodssalesDetail'] | undefined,
  goodssales: LastPrintData['goodssales'] | undefined,
  msMember: LastPrintData['msMember'] = {},
): void {
  if (!goodssalesDetail || !goodssales) return;
  const { salesNo, guideId, createDate } = goodssales;
  const pays = ask(['com.qom.pos.goods.GoodsBaseUtils', 'queryGoodsSalesPay', salesNo], {
    alert: true,
    needData: true,
    unreachable: (failure) => {
      console.error(failure);
      showBox({ text: '请求失败', kind: 'warning' });
    },
  });
  if (!pays) return;
  const guide = guideId
    ? ask(['com.qom.pos.login.LoginControl', 'queryUser', guideId], { unreachable })
    : null;
  const depositInfo = isDeposit(goodssales) ? depositNote(createDate) : undefined;
  const { data, tplType } = storedReceipt({
    ...{ goodssalesDetail, goodssales, msMember, pays, guide, depositInfo },
  });
  printerPos(data, tplType);
}
