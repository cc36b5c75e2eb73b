/** Providers and stores answer in more than one way: what is taken, booked and kept is the same. */

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';
import { type BackendArgument, bridge, useBridge } from '@/core/calls/bridge';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { openCheckout, payBy } from '@/view/collect/checkout/checkout-fixture';
import { newSale, replaceSale } from '@/view/collect/sale-state';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { sentDocuments } from '@/view/pay/sent-document';
import { finishingOperations } from '@/view/sales-records/finish-sale';

// Vitest lifts this above the imports, so modules that load the printer get this one, and a
// finished sale prints nothing.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const pays = '130000000000000000';
const refuses = '130000000000000091';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Only the timeouts are faked; dates and promises run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  till = openCheckout();
});
afterEach(() => {
  till.close();
  sentDocuments.clear();
  vi.useRealTimers();
});

/** What the store is told of the payment, and what the till keeps until then. */
interface Booked {
  args: readonly BackendArgument[];
  /**
   * The journal as it stood when the booking call was made.
   */
  kept: unknown[];
}

/** From here on the store and the provider put their answers like this. */
function answersAre(put: (answer: string) => string): Booked[] {
  const booked: Booked[] = [];
  const connection = bridge();
  // The former connection still does the work; `put` only rewrites its raw answer text before the
  // till parses it.
  useBridge({
    ...connection,
    callSync(className, method, args, submission) {
      // Read before the call goes on, because the entry is removed as soon as the store has booked
      // the payment.
      if (method === 'updateSalesPayParam') booked.push({ args, kept: till.journal() });
      return put(connection.callSync(className, method, args, submission) ?? '');
    },
  });
  return booked;
}

async function sell(code: string): Promise<string[]> {
  till.putInCart();
  payBy(till.openDialog(), 'wxpay', code);
  return (await answeredBoxes()).map(({ text }) => text);
}

const charged = () => till.read((db) => db.prepare('select count(*) from trade').pluck().get());

test.each([1, '1', 'Y', 'true'])(
  'a sale that waits for its phone (%j) is never taken as paid',
  async (flag) => {
    // `JSON.stringify` keeps the type apart: 1 goes in as a bare number, '1' as a quoted string.
    const booked = answersAre((answer) =>
      answer.replace('"couponFreeze":true', `"couponFreeze":${JSON.stringify(flag)}`),
    );
    await sell(pays);
    expect([charged(), booked.length, till.sale.salesGoodsList]).toEqual([1, 1, []]);
    // `keepUntilBooked` passes a `kind` as well; for an ordinary sale it must not show up as a
    // key.
    expect(Object.keys(booked[0]!.kept[0]!)).toEqual(['salesNo', 'trxId', 'transNo']);
  },
);

test.each(['promotionId', 'promotion_id'])('the store learns of a channel’s discount (%s)', async (name) => {
  // Stringified twice, since the provider's answer carries the list as JSON text inside a string,
  // which `channelPromotions` parses on its own.
  const discount = JSON.stringify(JSON.stringify([{ [name]: 'P7', scope: 'GLOBAL', amount: 5 }]));
  const booked = answersAre((answer) => answer.replace('"trxid":', `"promotionDetail":${discount},"trxid":`));
  await sell(pays);
  // Argument 7 holds the parameters: the pay ways are 0, three numbers follow, then ways, type and
  // purpose. Each promotion ends in a comma, even the last.
  expect(JSON.parse(String(booked[0]!.args[7]))).toMatchObject({ wxPromotionInfo: 'P7|GLOBAL|5,' });
});

const unnamed = (answer: string) => answer.replace(/"reqsn":"\w+"/, '"reqsn":""');

test('a payment that doesn’t name its document: one that is saved first is asked about again', async () => {
  answersAre(unnamed);
  expect(await sell(pays)).toEqual(['交易失败,交易单号错误,请重新支付！']);
  // The money went out once, yet the goods stay in the cart: without its document number the
  // payment can't be booked.
  expect([charged(), till.sale.salesGoodsList.length]).toEqual([1, 1]);
});

test('a payment that doesn’t name its document: one that is paid first is saved', async () => {
  // The refused code leaves a document that is saved but unpaid.
  await sell(refuses);
  // Taken before the sale is replaced, as the new one knows nothing of this document.
  const { salesNo } = till.sale.stage!.document.saved!;
  closePayDialog();
  replaceSale(till.sale, newSale());
  const unpaid = ask([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''])!;
  finishingOperations(() => unpaid, { ended() {}, givenUp() {} }).repeatSettlementSales();
  await answeredBoxes('请确认客户是否支付成功?');
  // Installed only now, so the refused attempt and the question before it still got answers with
  // the document's number.
  answersAre(unnamed);
  payBy(currentPayDialog()!, 'wxpay', pays);
  // Only the settlement question comes up, not the error about the trade number; the dialog is
  // closed and the store holds the payment.
  expect((await answeredBoxes()).map(({ text }) => text)).toEqual(['是否确认结算']);
  expect([currentPayDialog(), till.stored()[0]!.paid]).toEqual([null, [['wxpay', 123400]]]);
});
