/** What a screen offers to bring the chosen sale to an end that was left unpaid. */
import { warn } from '@/core/screen/message-boxes';
import { oneAtATime } from '@/core/screen/one-at-a-time';
import { cancelDocument } from './cancel-document';
import type { OpenDocument } from './open-document';
import { openWithoutQuestion, payDocument } from './pay-document';

declare module '@/core/screen/operations' {
  interface Operations {
    /** The chosen sale is paid now, whatever the cashier knows of its first payment. */
    repeatPayModel(): void;
    repeatSettlementSales(): void;
    cancelSettlementSales(): void;
  }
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
