/*
 * Plays through the later payment of an exchange: leaveUnpaid saves one without its money, press
 * reopens it through the cashier's repeat action, and settlePayment or payBy finishes it. The
 * outcome is read from the bill as stored, the slips that reached the printer, the boxes shown and
 * the calls the store received. `slips`, `cashToPay` and `shop` are shared and set up anew before
 * each test. Where a case needs an answer the store wouldn't give by itself, the test sets a
 * fault, patches the database or wraps the bridge.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ReturnLine } from '@/backend/contract/returns';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { type BackendArgument, bridge, useBridge } from '@/core/calls/bridge';
import { cashToPay } from '@/core/screen/cash-to-pay';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import type { PrintData } from '@/printing/content/print-data';
import { type Cashier, newView } from '@/view/collect/cashier';
import { openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { beginExchange, goExchangeSales } from '@/view/collect/returns/exchange';
import { endReturn } from '@/view/collect/returns/return-mode';
import { closePayDialog, currentPayDialog, leavePayDialog } from '@/view/pay/open-pay-dialog';
import { sentDocuments } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { setPicked } from '@/view/returns/return-lines';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { billRecords, type ExchangeBill, newBillFilter } from './exchange-bill';
import { openBill } from './exchange-payment';
import { printBill } from './exchange-slip';

const slips: PrintData[] = [];
// Vitest lifts this mock above the imports. That works because `slips` is read only when
// printerPos is called, and by then the constant has its value.
vi.mock('@/printing/print-entry', () => ({ printerPos: (slip: PrintData) => slips.push(slip) }));

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Only these two are faked. Date stays real, so advancing the timers doesn't make anything older
  // for code that compares dates.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  slips.length = 0;
  cashToPay.value = '';
  shop = openCheckout();
});
afterEach(() => {
  shop.close();
  sentDocuments.clear();
  vi.useRealTimers();
});

/**
 * Only `finished` varies: false finds the bill while it waits for its money, true finds the same
 * bill once the payment is booked.
 */
const storedBills = (finished: boolean) =>
  billRecords.query({
    ...newBillFilter(),
    begin: '',
    thisTill: false,
    finished,
  }) as ExchangeBill['record'][];
/**
 * Picks the bill by the two old sales that these tests exchange. A test with another sale has to
 * add its number here, or find gives undefined and the ! hides that from the compiler.
 */
const storedBill = (finished: boolean) =>
  billRecords.detail(
    storedBills(finished).find(({ oriSalesNo }) => ['TH0001', 'TH0015'].includes(oriSalesNo))!,
  ) as ExchangeBill;

/** Two cartons of milk, 7 yuan, for something dearer; the phone that was to pay the difference never did. */
async function leaveUnpaid(price: number, salesNo = 'TH0001', units = [2]): Promise<void> {
  const { sale } = shop;
  const cashier: Cashier = { sale, screen: newView(), focusCode() {} };
  beginExchange(cashier, salesNo, 'some');
  await answeredBoxes();
  // The place in `units` is the line of the old sale: [2] takes two of the first line, [1, 2] one
  // of the first and two of the second.
  for (const [place, count] of units.entries()) setPicked(sale.salesGoodsList[place]!, count);
  goExchangeSales(cashier);
  await answeredBoxes();
  shop.putInCart(price);
  payBy(shop.openDialog(), 'wxpay', '130000000000000097');
  await answeredBoxes();
  closePayDialog();
  endReturn(sale);
}

/**
 * The unpaid bill is read again at each press, so whatever revalue or a fault has changed must be
 * in place before. The boxes that came up are returned for the tests to compare.
 */
const press = async (name: 'repeatSettlementSales' | 'cancelSettlementSales', no?: string) => {
  unpaidOperations(() => openBill(storedBill(false), { ended() {}, givenUp() {} }), '')[name]();
  return answeredBoxes(no);
};

/** Gives the old goods another worth: no till leaves an exchange unpaid whose customer gets money back. */
function revalue(credit: number): void {
  // Both documents must carry the same worth with opposite signs: for 30 yuan the new sale gets
  // exchangePayMoney 300000 and the return realPay -300000. A negative credit turns the return's
  // amounts positive.
  const { refundSalesId, goodsSalesId } = storedBill(false).record;
  const db = openSqlite(join(shop.folder, 'store.db'));
  // json_patch merges: the fields named in the patch are replaced and the rest of the stored
  // document stays as it was.
  const change = db.prepare('update sale set infoJson = json_patch(infoJson, ?) where salesNo = ?');
  change.run(JSON.stringify({ exchangePayMoney: credit }), goodsSalesId);
  change.run(JSON.stringify({ realPay: -credit, duePay: -credit, receivedMoney: -credit }), refundSalesId);
  db.close();
}

/**
 * Money is counted in ten-thousandths of a yuan, so 204_500 reads 20.45.
 */
const yuan = (money: unknown) => Number(money) / 10000;
const NOT_PAID = '请确认客户是否支付成功?';

// `cash` is 20.45 less the credit, and below 0 the customer gets it: 20.45 - 30 = -9.55. `sold`
// and `returned` are pairs of realPay and gainsLoss. With whole yuan the sale alone bears the
// rounding: 20 and -0.45, so that 20 - 7 = 13 and 20 - 30 = -10, while the return keeps its worth.
test.each<{
  name: string;
  credit: number;
  wholeYuan?: true;
  cash: number;
  sold: number[];
  returned: number[];
}>([
  { name: 'worth less', credit: 7, cash: 13.45, sold: [20.45, 0], returned: [-7, 0] },
  { name: 'worth less', credit: 7, wholeYuan: true, cash: 13, sold: [20, -0.45], returned: [-7, 0] },
  { name: 'worth more', credit: 30, cash: -9.55, sold: [20.45, 0], returned: [-30, 0] },
  { name: 'worth more', credit: 30, wholeYuan: true, cash: -10, sold: [20, -0.45], returned: [-30, 0] },
  { name: 'worth the same', credit: 20.45, cash: 0, sold: [20.45, 0], returned: [-20.45, 0] },
  { name: 'worth less than their gift cards', credit: -5, cash: 25.45, sold: [20.45, 0], returned: [5, 0] },
])(
  'an exchange is paid later whose old goods are $name (whole yuan: $wholeYuan)',
  async ({ credit, wholeYuan, cash, sold, returned }) => {
    await leaveUnpaid(204_500);
    revalue(credit * 10000);
    // Set after the exchange was saved, so the rounding can come only from the later payment.
    if (wholeYuan) setParameters({ 'syn.posqom.precisiontype': '5' });
    await press('repeatSettlementSales', NOT_PAID);
    // Forgets the calls made up to here, the first attempt by phone among them; the check for
    // scanpay below is to speak of the later payment alone.
    shop.calls.length = 0;
    settlePayment(currentPayDialog()!);
    expect((await answeredBoxes())[0]?.text).toBe('是否确认结算');

    const bill = storedBill(true);
    const documents = [bill.refund, bill.sale.goodssales];
    expect(documents.map(({ realPay, gainsLoss }) => [yuan(realPay), yuan(gainsLoss)])).toEqual([
      returned,
      sold,
    ]);
    // An even exchange may have no pay line at all, which counts as 0 here.
    expect(yuan(bill.sale.salesPayAmountList?.[0]?.payMoney ?? 0)).toBe(cash);
    expect(shop.calls).not.toContain('scanpay');

    // The slip of the payment was built by repaidExchangeReceipt from what was sent, this one by
    // billSlip from the stored bill. The two calculations are separate, and their four amounts
    // must still agree.
    printBill(bill, true);
    const [first, again] = slips.map(({ refundAmount, salesAmount, exchangeDifference, dibsPrice }) =>
      [refundAmount, salesAmount, exchangeDifference, dibsPrice].map(yuan),
    );
    expect(again).toEqual(first);
    expect(first![2]).toBe(cash);
    // The drawer opens for cash alone.
    expect(slips[0]!.paytype).toEqual(cash === 0 ? {} : 'cash');
  },
);

test('whoever comes back to a later payment that hung learns that it went through', async () => {
  await leaveUnpaid(204_500);
  await press('repeatSettlementSales', NOT_PAID);
  shop.calls.length = 0;
  payBy(currentPayDialog()!, 'wxpay', '130000000000000096');
  await answeredBoxes();
  // The phone's payment is still open, so the exchange must not count as paid yet.
  expect(storedBills(true)).toEqual([]);
  settlePayment(currentPayDialog()!);
  await answeredBoxes();
  expect(storedBills(true)).toHaveLength(1);
  // Settling again has to pick up the payment that hung. A second scanpay would charge the
  // customer twice.
  expect(shop.calls.filter((call) => call === 'scanpay')).toHaveLength(1);
});

// `change` is what cashToPay should hold: 20 yuan received for 13.45 leaves 6.55. With old goods
// worth 30 the till pays out 30 - 20.45 = 9.55 instead, and a box says so in the words of `back`.
test.each([
  ['his change', 7, '6.55', '', 'says'],
  ['his change', 7, '6.55', '', 'refuses to say, but lists'],
  ['what his old goods are worth more', 30, '', '退款 9.55（cash）', 'says'],
])(
  'the last answer is lost: who leaves learns that the customer gets %s (%d, %s %s), where the store %s that it is paid',
  async (_, credit, change, back, check) => {
    await leaveUnpaid(204_500);
    revalue(credit * 10000);
    await press('repeatSettlementSales', NOT_PAID);
    // The store books the payment and only its answer is lost, which is why one finished bill is
    // expected at the end.
    shop.faults.repeatSettlementRefundExchangeSales = 'answerLost';
    const pay = currentPayDialog()!;
    if (change) pay.state.receivedMoney = 200_000;
    settlePayment(pay);
    await answeredBoxes();
    // With this check refused, only the list of paid bills can still show that the exchange went
    // through.
    if (check !== 'says') shop.faults.checkGoodsSalesPaySuccess = 'refused';
    leavePayDialog();
    const told = await answeredBoxes();
    expect([storedBills(true).length, cashToPay.value, told.map(({ text }) => text).join()]).toEqual([
      1,
      change,
      back,
    ]);
  },
);

test('cash that had arrived counts, though the customer was then to pay by card', async () => {
  await leaveUnpaid(204_500);
  await press('repeatSettlementSales', NOT_PAID);
  const pay = currentPayDialog()!;
  shop.faults.repeatSettlementRefundExchangeSales = 'answerLost';
  payBy(pay, 'cash');
  await answeredBoxes();
  // Dates the start of the store's silence years back, so that the test needn't wait for it to
  // grow old.
  pay.holder.sent!.posting!.silentSince = '2020-01-01 08:00:00';
  // From here the store says a clear no, although it booked the first cash payment. That no must
  // not make the till forget the 13.45 it already has.
  shop.faults.repeatSettlementRefundExchangeSales = 'refused';
  payBy(pay, 'cash');
  await answeredBoxes();
  payBy(pay, 'unionpay');
  const told = (await answeredBoxes()).map(({ text }) => text).join();
  expect(told).toContain(
    '退换货单此前已按“cash 13.45”付清，“unionpay 13.45”没有入账。刚才多收的款项请退还顾客',
  );
});

// The ids on the bill and on the sale differ, so goods and price decide: s1 at 890 meets the line
// with -1, s2 at 700 the one with -3, which gives [1, 3]. By goods alone the first line would
// wrongly get 3.
test('of one article on two lines of the old sale as many units count as came back of each', async () => {
  await leaveUnpaid(204_500);
  // The bridge in use is fetched before it is replaced; the wrapper passes calls on to it and
  // would otherwise call itself.
  const connection = bridge();
  let asked = '';
  useBridge({
    ...connection,
    callSync(className, method, args, submission) {
      if (method === 'refundCash') asked = String(args[1]);
      const answer = connection.callSync(className, method, args, submission) ?? '';
      const reply = JSON.parse(answer || '{}');
      // Makes several lines out of the store's first one. JSON.stringify drops a field that is
      // undefined, so the reply has no salesReturnNo and the units must come from the bill.
      const twice = (name: string, lines: object[]) => {
        const [line] = reply.data[name];
        reply.data[name] = lines.map((each) => ({ ...line, salesReturnNo: undefined, ...each }));
        return JSON.stringify(reply);
      };
      if (method === 'queryGoodsSalesRefundExchangeDetailList')
        return twice('refundSalesDetailList', [
          { salesNumber: -3, dealPrice: 700 },
          { id: 'r2', salesNumber: -1, dealPrice: 890 },
        ]);
      if (method === 'selectOriGoodsSalesInfo')
        return twice('oriGoodsSalesDetailList', [
          { id: 's1', salesNumber: 5, dealPrice: 890 },
          { id: 's2', salesNumber: 5, dealPrice: 700 },
        ]);
      return answer;
    },
  });
  await press('repeatSettlementSales', NOT_PAID);
  expect(JSON.parse(asked).map(({ salesReturnNo }: ReturnLine) => salesReturnNo)).toEqual([1, 3]);
});

test('the return goes back as the store has it, and the slip prints the bill’s remarks', async () => {
  await leaveUnpaid(204_500);
  const db = openSqlite(join(shop.folder, 'store.db'));
  db.exec(`update sale set infoJson = json_patch(infoJson, '{"remarks":"换大一号"}')`);
  db.close();
  const connection = bridge();
  let [told, sent] = ['', [] as readonly BackendArgument[]];
  useBridge({
    ...connection,
    callSync(className, method, args, submission) {
      const answer = connection.callSync(className, method, args, submission) ?? '';
      if (method === 'repeatSettlementRefundExchangeSales') sent = args;
      if (method !== 'queryGoodsSalesRefundExchangeDetailList') return answer;
      // Some stores give the units that came back without a minus.
      told = answer.replace(/"salesNumber":-/g, '"salesNumber":');
      return told;
    },
  });
  await press('repeatSettlementSales', NOT_PAID);
  settlePayment(currentPayDialog()!);
  await answeredBoxes();
  const { goodsRefund, refundSalesDetailList: returned } = JSON.parse(told).data;
  // `sent` holds what follows class and method in saveRepaidExchange: the request id, the record,
  // the sale and, at 3, the return. The returned lines stand last.
  expect(JSON.parse(String(sent[3]))).toMatchObject(goodsRefund);
  expect(JSON.parse(String(sent.at(-1)))).toMatchObject(returned);
  // The store gave the two returned units without a minus, yet the slip has to show -2 beside the
  // one new article.
  expect(slips[0]).toMatchObject({
    printRemarks: '换大一号',
    goodsList: [{ salesNumber: -2 }, { salesNumber: 1 }],
  });
});

test('who pays later can’t pay with what his old goods had earned, and doesn’t pay while nobody knows what that is', async () => {
  setParameters({ usePosPointLimit: 'true' });
  await leaveUnpaid(2_000_000, 'TH0015', [1, 2]);
  // What must be taken back depends on each of these three calls. If one stays without an answer,
  // takeBack gives null and no pay dialog opens.
  for (const call of ['selectOriGoodsSalesInfo', 'refundCash', 'calculatePromotionAcctBook']) {
    shop.faults[call] = 'unreachable';
    const said = await press('repeatSettlementSales', NOT_PAID);
    expect([said.at(-1)?.text, currentPayDialog()]).toEqual(['门店系统没有回应', null]);
  }
  // After the store's clear no the cashier decides himself.
  shop.faults.selectOriGoodsSalesInfo = 'refused';
  // A refusal differs from silence: soldBefore asks the cashier, with the store's words as the
  // title, and after his yes goes on with no old lines to check.
  expect((await press('repeatSettlementSales', NOT_PAID)).at(-1)?.title).toBe('库存服务忙');
  expect(currentPayDialog()).not.toBeNull();
  closePayDialog();
  const connection = bridge();
  useBridge({
    ...connection,
    callSync(className, method, args, submission) {
      const answer = connection.callSync(className, method, args, submission) ?? '';
      // Not every store says here how many have come back.
      return method === 'selectOriGoodsSalesInfo' ? answer.replace(/"salesReturnNo":\d+,?/g, '') : answer;
    },
  });
  await press('repeatSettlementSales', NOT_PAID);
  const { points, books } = currentPayDialog()!.screen;
  // withUnitsBack has filled in the missing counts from the bill. Had they stayed empty, there
  // would be no returned units to reckon these amounts from.
  expect([points?.takenBack, books?.takenBack]).toEqual([
    129,
    [{ acctBookId: 'book-2', giftAmount: 100_000 }],
  ]);
});
