/*
 * Plays delivery bills through against a shop with a SQLite store: what each state offers, how a
 * delivery is given up and its freight refunded, and how an unpaid freight is paid after all. Each
 * test gets a shop from openCheckout, and entries in its faults make the named calls fail. Bills
 * are read through listed, so an expected state is what the store says at that moment. The flows
 * stop at message boxes; they are started without waiting, and answeredBoxes then answers and
 * collects what was told. Holders, attempts and dialogs live in modules outside the shop, which is
 * why some tests empty or close them by hand.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { passingNotice } from '@/core/screen/passing-notice';
import type { SlipType } from '@/printing/content/slip-kinds';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { type Fault, openCheckout, payBy, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { closePayDialog, currentPayDialog, leavePayDialog } from '@/view/pay/open-pay-dialog';
import { holderOf, type SentDocument, sentDocuments } from '@/view/pay/sent-document';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { refundHolderOf } from '@/view/refund/refund-holder';
import { payDocument } from '@/view/stored-sales/pay-document';
import { findUnbookedPayments, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { billActions, stateOf } from './bill-actions';
import { billRecords, newBillFilter, type TakeOutBill } from './bill-records';
import { storedFreight } from './bill-slips';
import { cancelDelivery, finishFreightRefund } from './cancel-delivery';
import { openBill } from './open-bill';

/**
 * vi.mock is moved above the imports, so the array its factory uses has to be hoisted too, or it
 * wouldn't exist yet.
 */
const printed = vi.hoisted(() => [] as { paytype?: unknown }[]);
vi.mock('@/printing/print-entry', () => ({
  // Slips of other kinds are dropped. The array isn't emptied between tests, so whoever reads
  // printed[0] relies on no earlier takeout slip.
  printerPos: (data: object, tplType: SlipType) => tplType === 'takeout' && printed.push(data),
  cashDrwa: () => {},
}));

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // The clock is faked before the shop opens. Just these three are replaced; promises run on as
  // usual, and timers move when a test advances them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  shop = openCheckout();
});
afterEach(() => {
  // currentRefund would still show a refund that a test left open, so it is closed before its
  // shop.
  closeRefund();
  shop.close();
  vi.useRealTimers();
});

const paid = ['取消送货', '重打印小票'];
const unpaid = ['取消提取单', '继续收款'];

test.each<[string, Partial<GoodsTakeOut>, string[]]>([
  ['未付款', { payStatus: '0' }, unpaid],
  ['已付款', { payStatus: '1' }, paid],
  // The store doesn't say whether it is paid.
  ['', { payStatus: undefined }, [...paid, ...unpaid]],
  ['免运费', { payStatus: '1', realFreight: 0 }, paid],
  ['已取消', { payStatus: '1', status: 'cancel' }, ['查询退款结果', '重打印小票']],
  ['已取消', { payStatus: '0', status: 'cancel', realFreight: 0 }, ['重打印小票']],
])('%s: %j', (state, changes, offered) => {
  // The row's changes come last and win over the defaults: a cancelled bill with the default 60000
  // offers the refund query, while one with a realFreight of 0 offers just the reprint.
  const bill = { status: 'finish', realFreight: 60000, ...changes } as GoodsTakeOut;
  expect([stateOf(bill), billActions(bill).map(({ text }) => text)]).toEqual([state, offered]);
});

/**
 * Each call queries the store again, so a bill taken before an action doesn't show what the action
 * changed. The number has to exist, since an empty result isn't handled.
 */
function listed(no: string): TakeOutBill {
  const [bill] = billRecords.query({ ...newBillFilter(), text: no }) as GoodsTakeOut[];
  return billRecords.detail(bill!) as TakeOutBill;
}

const none: Record<string, Fault> = {};
const offline = '网络不通，请稍后重试';
const question = '是否确定取消送货？';

async function press(act: typeof cancelDelivery, no: string) {
  // Not awaited: the action itself waits for a box that answeredBoxes on the next line answers, so
  // awaiting it here would hang.
  act(listed(no));
  const told = (await answeredBoxes()).map(({ text }) => text);
  return [told, currentRefund()?.state.total ?? null, stateOf(listed(no).bill)];
}

/** What the cashier is told, the money that a refund then opens with, and what the bill is afterwards. */
test.each<[string, string, Record<string, Fault>, unknown[]]>([
  ['was rounded down in cash', 'TQ0005', none, [[], 60000, '已付款']],
  ['cost nothing', 'TQ0011', none, [[question], null, '已取消']],
  ['was paid by a coupon', 'TQ0012', none, [[`运费券将回退，${question}`], null, '已取消']],
  [
    'cost nothing, says a store whose last answer is lost',
    'TQ0011',
    { cancelGoodsTakeOut: 'answerLost' },
    [[question], null, '已取消'],
  ],
  [
    'is paid, and the store refuses',
    'TQ0005',
    { checkCancelSendHomeBill: 'refused' },
    [['库存服务忙'], null, '已付款'],
  ],
  [
    'may have gone back before',
    'TQ0005',
    { queryGoodsSalesPayForNotPay: 'unreachable' },
    [[expect.any(String)], null, '已付款'],
  ],
])('a delivery is given up whose freight %s', async (_, no, faults, found) => {
  Object.assign(shop.faults, faults);
  expect(await press(cancelDelivery, no)).toEqual(found);
});

/** While the delivery is given up, and when its refund is asked about. */
type Faults = Record<'before' | 'now', Record<string, Fault>>;

// Each row gives the faults for both moments, then what is told, the total of a refund that opens,
// and whether the refund's record in the store is booked.
test.each<[string, 'this' | 'another', string, Partial<Faults>, unknown[]]>([
  ['has arrived meanwhile', 'another', 'TQ0009', {}, [[], null, 'booked']],
  ['has arrived meanwhile', 'this', 'TQ0009', {}, [[], null, 'booked']],
  [
    'may have arrived',
    'another',
    'TQ0009',
    { now: { queryRefund: 'unreachable' } },
    [[offline], null, 'open'],
  ],
  [
    'has arrived and can’t be booked',
    'another',
    'TQ0009',
    { now: { updateSalesPayParam: 'refused' } },
    [['退款成功,提取单更新失败:库存服务忙'], null, 'open'],
  ],
  ['was sent back by the bank', 'another', 'TQ0010', {}, [[], 60000, 'open']],
  [
    'was never asked for',
    'another',
    'TQ0009',
    { before: { refund: 'unreachable' } },
    [['您将重新退还运费，请务必'], 60000, 'open'],
  ],
])('the money %s for a delivery that %s till gave up', async (_, who, no, { before, now }, found) => {
  await press(cancelDelivery, no);
  // Set after the delivery's first press, so these faults meet the refund that settle sends and
  // not the checks before it.
  Object.assign(shop.faults, before);
  settle(currentRefund()!);
  await answeredBoxes();
  closeRefund();
  if (who === 'another') {
    // Emptying the holder makes this till forget the refund it has just sent, which is how a
    // refund from another till looks to it.
    refundHolderOf(no).sent = null;
    waitForStore();
  }
  Object.assign(shop.faults, now);
  const [told, opens] = await press(finishFreightRefund, no);
  // The refund is a sale of its own that points to the bill by returnOf; pluck returns the bare
  // value instead of a row.
  const query = `select iif(completed, 'booked', 'open') from sale where returnOf = ?`;
  expect([told, opens, shop.read((db) => db.prepare(query).pluck().get(no))]).toEqual(found);
  // For 'this' till it is finishEarlier that has emptied the holder; for 'another' the test did so
  // above.
  expect(refundHolderOf(no).sent).toBeNull();
});

test('a freight that was paid in three ways and is found paid names them all on its slip', async () => {
  const bill = listed('TQ0002');
  const db = openSqlite(join(shop.folder, 'store.db'));
  // The line that is there is cut to 30000, and 20000 in cash and 10000 by voucher are added,
  // 60000 together. All are marked as paid while the bill still counts as unpaid, so the payment
  // is found and not taken again.
  db.exec(`update payLine set payMoney = 30000 where salesNo = 'TQ0002';
    insert into payLine (payId, salesNo, payWay, payName, payMoney, info1, info4, openCardOfficeName, paid)
    values ('a', 'TQ0002', 'cash', '', 20000, '', '', '', 1),
           ('b', 'TQ0002', 'voucher', '', 10000, '', 'mall', '', 1)`);
  db.close();
  payDocument(openBill(bill, { ended() {}, givenUp() {} }));
  await answeredBoxes();
  expect(stateOf(listed('TQ0002').bill)).toBe('已付款');
  // The slip comes from the stored lines: the voucher's info4 has become its key, and its payMoney
  // its useMoney.
  expect(printed[0]?.paytype).toEqual({
    wxpay: 30000,
    cash: 20000,
    voucher: [expect.objectContaining({ key: 'mall', useMoney: 10000 })],
  });
});

test.each([
  ['TQ0005', '已付款'],
  ['TQ0003', '请确认客户是否支付成功'],
])('of a bill that doesn’t say whether it is paid (%s) the store’s record does', async (no, told) => {
  const detail = listed(no);
  // Without payStatus the bill has no word of its own, so paidRefusal must ask
  // checkGoodsSalesPaySuccess.
  detail.bill.payStatus = undefined;
  payDocument(openBill(detail, { ended() {}, givenUp() {} }));
  const [box] = await answeredBoxes();
  // Title and text are joined, as the expected words may stand in either.
  expect(`${box?.title}${box?.text}`).toContain(told);
});

test.each([
  ['TQ0002', ['该提取单的运费尚未支付，请取消提取单'], undefined],
  ['TQ0005', [], 60000],
])('nobody gets a freight back that he may not have paid (%s)', async (no, told, refunded) => {
  // The shop of beforeEach is closed before another takes its place; afterEach then closes the new
  // one.
  shop.close();
  // The check says that 60000 were charged, so the free way is ruled out and the payment record
  // has to decide.
  const charged = { freeFreight: '0', freightPrice: 60000, freightDiscount: 0 };
  shop = openCheckout({ checkCancelSendHomeBill: () => charged });
  const detail = listed(no);
  detail.bill.payStatus = undefined;
  cancelDelivery(detail);
  expect((await answeredBoxes()).map(({ text }) => text)).toEqual(told);
  expect(currentRefund()?.state.total).toBe(refunded);
});

const pressPay = () => {
  payDocument(openBill(listed('TQ0004'), { ended() {}, givenUp() {} }));
  return answeredBoxes('请确认客户是否支付成功?');
};
/**
 * Attempts outlive the clearing of sentDocuments, which is what lets a payment be named after a
 * restart.
 */
const attempts = () => paymentAttempts.entries().map(({ document }) => (document as SentDocument).requestId);

/** The till has started anew since. */
async function payUnanswered(): Promise<string> {
  // The dialog opens first and the fault follows, so it hits the settlement of the cash. Clearing
  // sentDocuments then stands for the restart, and the requestId is handed back to recognise the
  // payment.
  await pressPay();
  const { requestId } = currentPayDialog()!.state;
  shop.faults.repeatSettlementFreightSales = 'unreachable';
  payBy(currentPayDialog()!, 'cash');
  await answeredBoxes();
  closePayDialog();
  sentDocuments.clear();
  return requestId;
}

test('a freight in cash that nobody answered is named after a restart, and goes out again as it was', async () => {
  const requestId = await payUnanswered();
  expect(attempts()).toEqual([requestId]);
  await findUnbookedPayments();
  expect(unbookedPayments).toMatchObject([
    { salesNo: 'TQ0004', money: 70000, group: 'silent', name: '提取单', act: '去处理' },
  ]);
  // The holder has its payment again under the old requestId, so what goes out next is a repeat
  // and not a second payment.
  expect(holderOf('TQ0004').sent?.requestId).toBe(requestId);
  const [asked] = await pressPay();
  // 70000 is shown as 7.00, so 10000 units make 1.00.
  expect(asked!.text).toContain('“cash 7.00”');
  expect([stateOf(listed('TQ0004').bill), attempts()]).toEqual(['已付款', []]);
  await findUnbookedPayments();
  expect(unbookedPayments).toEqual([]);
});

test('a freight that was booked without an answer is known by its bill, while the store is too busy to say so', async () => {
  await pressPay();
  shop.faults.repeatSettlementFreightSales = 'answerLost';
  payBy(currentPayDialog()!, 'cash');
  await answeredBoxes();
  // In paidRefusal this refusal would mean unpaid. That the payment is found all the same comes
  // from payStatus in the list, which isListedAsPaid reads.
  shop.faults.checkGoodsSalesPaySuccess = 'refused';
  leavePayDialog();
  await vi.advanceTimersByTimeAsync(500);
  expect([passingNotice.value, attempts()]).toEqual(['提取单TQ0004已经入账，请打印小票', []]);
});

test('a freight whose cash went back is paid anew, once its old payment can’t arrive any more', async () => {
  const requestId = await payUnanswered();
  const payAnew = async () => {
    payDocument(openBill(listed('TQ0004'), { ended() {}, givenUp() {} }));
    // The time is advanced by hand so that the first box is up before its button 'other' is
    // pressed.
    await vi.advanceTimersByTimeAsync(300);
    answerBox(messageBoxes[0]!.id, 'other');
    const [told] = await answeredBoxes();
    return told!.text;
  };
  expect([await payAnew(), attempts()]).toEqual([expect.stringContaining('可能还会入账'), [requestId]]);
  // Moving the start of the silence years back ends the time in which the old payment might still
  // be booked, so the second try is let through.
  holderOf('TQ0004').sent!.posting!.silentSince = '2020-01-01 08:00:00';
  await payAnew();
  expect([currentPayDialog()?.holder.sent, attempts()]).toEqual([null, []]);
  expect(stateOf(listed('TQ0004').bill)).toBe('未付款');
  closePayDialog();
});

// The three rows mean the same 40000 in hand. For -50000 with 10000 onto the card, changeInHand
// takes 50000 - 10000, and received exceeds the total by 50000, the card's part included.
test.each([
  [40000, 0],
  [-40000, 0],
  [-50000, 10000],
])('a slip names the change that stands on its bill as %d', (returnChange, transferMoney) => {
  const { bill } = listed('TQ0005');
  const paid = storedFreight({ ...bill, returnChange, transferMoney }, []);
  expect([paid.change, paid.received - paid.total]).toEqual([40000, 40000 + transferMoney]);
});
