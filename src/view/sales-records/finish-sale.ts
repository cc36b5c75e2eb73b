/** What the screen offers to bring the chosen sale to an end that was left unpaid. */
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { openDialogs } from '@/core/screen/dialogs';
import { runWithRight } from '@/global/authorisation';
import { delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { CANCELS, cancelSale } from './cancel-sale';
import { type OpenSale, openSale, warn } from './open-sale';
import { openWithoutQuestion, paySale } from './pay-sale';

declare module '@/core/screen/operations' {
  interface Operations {
    /** The chosen sale is paid now, whatever the cashier knows of its first payment. */
    repeatPayModel(): void;
    repeatSettlementSales(): void;
    cancelSettlementSales(): void;
  }
}

/** `chosen` gives nothing while the details are missing; `done` loads the list anew. */
export function finishingOperations(chosen: () => StoredSaleDetail | null, done: () => void) {
  let isRunning = false;
  /** One run at a time, from the press to the answer. */
  const run = (action: (sale: OpenSale) => Promise<void>) => async () => {
    if (isRunning || openDialogs.length > 0 || currentPayDialog()) return;
    const sale = chosen();
    isRunning = true;
    try {
      if (sale) await action(openSale(sale, done));
      else await warn('当前订单不存在或订单状态异常！', { title: '' });
    } finally {
      isRunning = false;
    }
  };
  // A right that was lent counts for this sale alone.
  const cancel = () => run(cancelSale)().finally(() => delSalesGrantPermissionsRecord(CANCELS));
  return {
    repeatPayModel: run(openWithoutQuestion),
    repeatSettlementSales: run(paySale),
    cancelSettlementSales: () =>
      app.usableTokenList.includes(CANCELS) ? runWithRight(CANCELS, cancel) : cancel(),
  };
}
