/** What a screen offers to bring the chosen sale to an end that was left unpaid. */
import { warn } from '@/core/screen/message-boxes';
import { oneAtATime } from '@/core/screen/one-at-a-time';
import { cancelDocument } from './cancel-document';
import type { OpenDocument } from './open-document';
import { payDocument } from './pay-document';

declare module '@/core/screen/operations' {
  interface Operations {
    repeatSettlementSales(): void;
    cancelSettlementSales(): void;
  }
}

/**
 * Operations on the chosen document, of which one runs at a time. `chosen` gives nothing while the details are missing;
 * `missing` says so.
 */
export function onUnpaid(chosen: () => OpenDocument | null, missing: string) {
  const once = oneAtATime();
  return (action: (open: OpenDocument) => Promise<void>, text = missing) =>
    () =>
      once(() => {
        const open = chosen();
        return open ? action(open) : warn(text, { title: '' });
      });
}

export function unpaidOperations(
  chosen: () => OpenDocument | null,
  missing: string,
  nothingToCancel = missing,
) {
  const run = onUnpaid(chosen, missing);
  return {
    repeatSettlementSales: run(payDocument),
    cancelSettlementSales: run(cancelDocument, nothingToCancel),
  };
}
