/** What a screen offers to bring the chosen sale to an end that was left unpaid. */
import { openDialogs } from '@/core/screen/dialogs';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { cancelSale } from './cancel-sale';
import { type OpenSale, warn } from './open-sale';
import { openWithoutQuestion, paySale } from './pay-sale';

declare module '@/core/screen/operations' {
  interface Operations {
    /** The chosen sale is paid now, whatever the cashier knows of its first payment. */
    repeatPayModel(): void;
    repeatSettlementSales(): void;
    cancelSettlementSales(): void;
  }
}

/** `chosen` gives nothing while the details are missing; `missing` says so. */
export function unpaidOperations(chosen: () => OpenSale | null, missing: string) {
  let isRunning = false;
  /** One run at a time, from the press to the answer. */
  const run = (action: (sale: OpenSale) => Promise<void>) => async () => {
    if (isRunning || openDialogs.length > 0 || currentPayDialog()) return;
    const sale = chosen();
    isRunning = true;
    try {
      if (sale) await action(sale);
      else await warn(missing, { title: '' });
    } finally {
      isRunning = false;
    }
  };
  return {
    repeatPayModel: run(openWithoutQuestion),
    repeatSettlementSales: run(paySale),
    cancelSettlementSales: run(cancelSale),
  };
}
