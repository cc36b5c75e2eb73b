/*
 * Runs a refund through its dialog up to the provider's refusal, then settles it a second time. A
 * sale is paid online in the test store, refundDocument opens the dialog with a save that records
 * what it is sent, and the holder shows whether the refused refund is kept. Both cases are judged
 * by how many documents were saved, under how many request ids, and whether done was called.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { book, scan, sell } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { closeRefund, currentRefund, settle } from './open-refund';
import type { SentRefund } from './refund';
import { refundDocument } from './refund-document';
import { refundHolderOf } from './refund-holder';
import { changeRefundPayType } from './refund-inputs';
import { orderRoutes } from './route-rules';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Only these two timers are faked; dates and promises stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  till = openCheckout();
});
// The dialog is closed before the till beneath it, and real timers return last, so that nothing
// leaks into the next case.
afterEach(() => {
  closeRefund();
  till.close();
  vi.useRealTimers();
});

/** The customer has closed his account at the provider. Then the cashier wants to pay him in cash. */
async function payBack(isReplaced: boolean) {
  const sale = sell({ payWay: 'wxpay' });
  answerTo(book(sale.salesNo, scan(sale, '130000000000000095').pay().trxid));
  const saved: SentRefund[] = [];
  const done = vi.fn();
  refundDocument({
    no: sale.salesNo,
    kind: 'sale',
    member: null,
    paid: { total: 79600, gainsLoss: 0 },
    routes: orderRoutes,
    question: '是否确认取消？',
    // Stands in for the backend: it succeeds at once and numbers the documents R1, R2 by the count
    // of saves.
    save(sent) {
      saved.push(sent);
      const { entries } = sent.payment;
      const data = { salesNo: `R${saved.length}`, salesDate: '', paySeqWay: { P1: entries[0]!.way } };
      return { end: 'done', data: data as never, info: '' };
    },
    look: () => null,
    online: { type: 'refund', purpose: '取消', isReplaced },
    done,
  });
  await answeredBoxes();
  const open = currentRefund()!;
  settle(open);
  await answeredBoxes();
  // Must be read before the second settle, which could change the holder.
  const isKept = refundHolderOf(sale.salesNo).sent !== null;
  const cash = open.state.entries.find(({ way }) => way === 'cash')!;
  // A kept refund is settled again untouched; otherwise the money is moved to cash first.
  if (!isKept) changeRefundPayType(open, cash);
  settle(open);
  await answeredBoxes();
  const ids = new Set(saved.map(({ requestId }) => requestId));
  return [isKept, saved.length, ids.size, done.mock.calls.length];
}

// The four values are: kept, saves, different request ids, calls of done. A kept refund is settled
// twice but saved once; a replaced one is saved twice under two ids and finishes.
test.each([
  ['goes out again as it was', false, [true, 1, 1, 0]],
  ['makes room for a new one', true, [false, 2, 2, 1]],
])('a refund that the provider has refused %s', async (_, isReplaced, found) => {
  expect(await payBack(isReplaced)).toEqual(found);
});
