/*
 * Takes a unit of a sale back while the store loses its answer, deals with the return left open,
 * and then takes the unit back again. The sale is paid by wxpay and booked first, so that there is
 * a trade to refund. Faults are set before the first attempt and the silence is lifted before
 * anything is read. At the end the store's own tables must show two returns but one refund.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import { book, scan, sell } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { openCheckout, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { leaveReturnOpen } from '@/view/refund/left-return';
import { closeRefund, currentRefund, openRefund, settle } from '@/view/refund/open-refund';
import { goodsReturn } from '@/view/returns/goods-return';
import { refundOperations } from './finish-return';
import { beginReturn, refundOf, stage } from './staged-return';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Only these three are faked; other timers and promises run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  till = openCheckout();
});
afterEach(() => {
  closeRefund();
  till.close();
  vi.useRealTimers();
});

/** One unit of the sale comes back. */
async function takeBack(salesNo: string): Promise<void> {
  const returned = (await beginReturn(salesNo))!;
  stage(returned.lines[0]!, 1);
  // Clears `sent` once the return is done, so that leaveReturnOpen below is handed null; otherwise
  // it gets what was sent and never settled.
  const done = () => Object.assign(returned, { sent: null });
  const codes = { units: () => null, ask: () => {} };
  openRefund(refundOf(returned), goodsReturn({ returned, hasGuide: async () => null, codes, done }));
  await answeredBoxes();
  const open = currentRefund();
  // The refund may no longer be open after the first boxes, and then there is nothing to settle.
  if (open) settle(open);
  await answeredBoxes();
  closeRefund();
  leaveReturnOpen(returned.sent);
}

/**
 * Ordered by rowid, so the first attempt stands at index 0 and the second at index 1.
 */
const returnsOf = (sold: string) =>
  till.read((db) =>
    db.prepare('select salesNo, completed, cancelled from sale where returnOf = ? order by rowid').all(sold),
  ) as { salesNo: string; completed: number; cancelled: number }[];

test('a return that nobody answered and that was revoked meanwhile is made anew, and paid back once', async () => {
  const sale = sell({ payWay: 'wxpay' });
  answerTo(book(sale.salesNo, scan(sale, '130000000000000000').pay().trxid));
  // The settlement loses its answer and the query for sales stays silent too, so the till can't
  // learn from that list what became of the return.
  till.faults.refundSettlementSales = 'answerLost';
  till.silent.add('queryGoodsSalesInfoList');
  await takeBack(sale.salesNo);
  till.silent.clear();
  waitForStore();

  const { salesNo } = returnsOf(sale.salesNo)[0]!;
  // The last argument, 'false', asks for documents that aren't finished. The header of the return
  // is taken from this list and joined with the lines from querySalesDetails.
  const unfinished = answerTo([
    GOODS,
    'queryGoodsSalesInfoList',
    true,
    '',
    salesNo,
    '',
    '',
    '2020-01-01',
    '',
    0,
    2000,
    '',
    true,
    'false',
  ]);
  const detail = answerTo([GOODS, 'querySalesDetails', true, salesNo]);
  if (unfinished.end !== 'done' || detail.end !== 'done') throw new Error('the store has no such return');
  const goodssales = unfinished.data!.goodssales[0]!;
  refundOperations(() => ({ ...detail.data!, goodssales }), {
    ended() {},
    givenUp() {},
  }).repeatRefundSettlementSales();
  await answeredBoxes();
  // The same sale once more: this attempt must get a number of its own instead of going on with
  // the cancelled one.
  await takeBack(sale.salesNo);

  expect(returnsOf(sale.salesNo)).toMatchObject([
    { completed: 0, cancelled: 1 },
    { completed: 1, cancelled: 0 },
  ]);
  // pluck gives the bare values of the one column, so the list must hold just the number of the
  // second return.
  const paidBack = till.read((db) => db.prepare('select refundNo from tradeRefund').pluck().all());
  expect(paidBack).toEqual([returnsOf(sale.salesNo)[1]!.salesNo]);
});
