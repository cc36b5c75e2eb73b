/** What a screen offers to bring the chosen sale to an end that was left unpaid. */
import { openDialogs } from '@/core/screen/dialogs';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { cancelDocument } from './cancel-document';
import { type OpenDocument, warn } from './open-document';
import { openWithoutQuestion, payDocument } from './pay-document';

declare module '@/core/screen/operations' {
  interface Operations {
    /** The chosen sale is paid now, whatever the cashier knows of its first payment. */
    repeatPayModel(): void;
    repeatSettlementSales(): void;
    cancelSettlementSales(): void;
  }
}

/** One run at a time, from the press to the answer, and none behind a dialog. `refused`: another press comes meanwhile. */
export function oneAtATime(refused = () => {}) {
  let isRunning = false;
  return async (action: () => Promise<unknown>): Promise<void> => {
    if (isRunning) refused();
    if (isRunning || openDialogs.length > 0 || currentPayDialog()) return;
    isRunning = true;
    try {
      await action();
    } finally {
      isRunning = false;
    }
  };
}

/** `chosen` gives nothing while the details are missing; `missing` says so. */
export function unpaidOperations(
  chosen: () => OpenDocument | null,
  missing: string,
  nothingToCancel = missing,
) {
  const once = oneAtATime();
  const run =
    (action: (open: OpenDocument) => Promise<void>, text = missing) =>
    () =>
      once(() => {
        const open = chosen();
        return open ? action(open) : warn(text, { title: '' });
      });
  return {
    repeatPayModel: run(openWithoutQuestion),
    repeatSettlementSales: run(payDocument),
    cancelSettlementSales: run(cancelDocument, nothingToCancel),
  };
}
