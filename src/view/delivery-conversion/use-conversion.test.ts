// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SEND_HOME } from '@/backend/contract/classes';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { sell } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { ask } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { rememberProof } from '@/global/member-proof/proofs';
import { openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { withCoupon } from '@/view/delivery/use-freight-coupon';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { dueNow } from '@/view/pay/received-money';
import { newRecordList } from '@/view/records/record-list';
import { newTicks } from '@/view/records/ticks';
import { unansweredAmongSales } from './converted-once';
import { deliverableSales, isTickable, newDeliverableFilter } from './deliverable-sales';
import { goneOut, useConversion } from './use-conversion';

// Vitest lifts this mock above the imports, so the modules loaded there already get a printer
// entry that does nothing.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));
vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => {} });

/**
 * Reassigned by the tests that need a store with other answers. They close the old till first, and
 * afterEach closes whichever one is open.
 */
let till: ReturnType<typeof openCheckout>;
let work: ReturnType<typeof useConversion>;
/** What another store would say. */
let answers: Record<string, () => unknown>;

/** Three sales to a member who lives in the city, and is at home tomorrow morning. */
beforeEach(() => {
  // Only the timeouts are faked, so a test moves the waiting of a payment forward itself, while
  // promises and the clock run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The till keeps this very object. A test may therefore add an answer after the till was opened,
  // as the one with the freight of 8.00 does.
  answers = {};
  till = openCheckout(answers);
  setParameters({ posShop: 'true' });
  Object.assign(app, { mapDict: { logistics_mode: { shop: '门店配送' } } });
  for (const requestId of ['a', 'b', 'c']) sell({ requestId, info: { memberId: 'm80000002' } });
  work = useConversion(() => {});
  // begin has to come before take, which changes nothing while there is no conversion.
  work.begin(offered(), search);
  const { delivery } = work.conversion.value!;
  work.take({ ...delivery, sender: { ...delivery.sender, expectationSendTime: '09:00-12:00' } });
});
afterEach(() => {
  till.close();
  vi.useRealTimers();
});

/**
 * The hook above may use these constants, because it runs only after the whole module has been
 * evaluated.
 */
const search = { from: '' };
const offered = () =>
  (deliverableSales(search).query(newDeliverableFilter()) as GoodsSales[]).filter(({ memberId }) => memberId);

/** What the cashier reads, and puts away. */
function read(): string[] {
  const texts = messageBoxes.map(({ options: { text = '' } }) => text);
  // The loop walks a copy, so answering a box can't make it skip the next one.
  for (const { id } of [...messageBoxes]) answerBox(id, 'confirm');
  return texts;
}

/**
 * Changes only the district and leaves the old freight in place, so the submission itself has to
 * notice that the freight is another one.
 */
function sendTo(district: string): Promise<void> {
  const { delivery } = work.conversion.value!;
  work.take({ ...delivery, receiver: { ...delivery.receiver, district } });
  return work.submit();
}

const ownDistrict = '330102';
const unreached = '330203';
/**
 * Its freight of 6.00 brings no message on the first press, so the payment opens at once. For
 * ownDistrict and otherProvince the first press only tells the new freight.
 */
const otherCity = '330106';
const otherProvince = '310115';

test('nothing is paid with the freight of another address', async () => {
  // The fault is used up by one question: the next submission gets a real answer without any
  // reset.
  till.faults.queryTakeOutFreight = 'unreachable';
  await sendTo(otherProvince);
  expect([read(), currentPayDialog()]).toEqual([['没有取到运费：门店系统没有回应'], null]);
  await sendTo(unreached);
  expect([read(), currentPayDialog()]).toEqual([['该地区暂不支持送货上门'], null]);

  await sendTo(otherProvince);
  expect([read(), currentPayDialog()]).toEqual([['运费变为15.00元，请核对后再次确认'], null]);
  // The refused press has already stored the new quote with take, so the second one finds nothing
  // changed and opens the payment. Amounts count 10000 to the yuan: 150000 is 15.00.
  await work.submit();
  expect(dueNow(currentPayDialog()!).stillDue).toBe(150000);
});

test('an unpaid bill is paid by the next press, and named to whoever leaves it', async () => {
  const { member } = work.conversion.value!;
  rememberProof('memberPay', member!, { way: 'memberPayCheckDynCode', text: '000013' });
  // The member is served at the cashier's, and proved himself when he was looked up.
  setParameters({ posShop: 'true', checkSuperMemberQry: 'true' });
  Object.assign(app, { msMember: member, isCheckedByQryMode: true });
  await sendTo(otherCity);
  payBy(currentPayDialog()!, 'wxpay', '130000000000000091');
  // Long enough for the bill to be saved, while the phone has not paid yet.
  await vi.advanceTimersByTimeAsync(3500);
  const { salesNo } = work.conversion.value!.bill.sent!.saved!;
  expect(offered()).toEqual([]);
  // The sales are no longer offered, but goneOut still gives all three, because a sent bill
  // answers for its own sales.
  expect(goneOut(work.conversion.value!)).toHaveLength(3);
  const query = 'select infoJson from sale where salesNo = ?';
  const info = till.read((db) => db.prepare(query).pluck().get(salesNo)) as string;
  expect(JSON.parse(info)).toMatchObject({
    superMemberCode: '000013',
    superMemberChecked: false,
    msAcctBookList: [],
  });

  // Would drop the conversion if its bill had not gone out.
  work.listChanged();
  // Changed here so that the reopened dialog can show that it uses the same switches and no fresh
  // ones.
  work.slips.isEnterPrinter = false;
  // Enter is for the next customer's sales.
  closePayDialog();
  // An empty choice is refused before begin reaches leave, so the unpaid bill stays at hand.
  work.begin([], search);
  expect([read(), currentPayDialog()]).toEqual([['请先选择销售单'], null]);
  // With a sent bill, send goes straight to pay: nothing is checked or quoted again, and the
  // number stays the same.
  await work.submit();
  expect(currentPayDialog()).toMatchObject({ state: { isEnterPrinter: false } });
  expect(currentPayDialog()!.payable.documentNo()).toBe(salesNo);
  work.leave();
  expect(read()).toEqual([`提取单${salesNo}已经保存，运费尚未支付，请在提取单中处理。`]);
  expect(work.conversion.value).toBeNull();
});

test('a paid freight that nobody has answered for is known when its sales are ticked again', async () => {
  await sendTo(otherCity);
  const sales = work.conversion.value!.sales;
  till.faults.settlementFreightSales = 'unreachable';
  payBy(currentPayDialog()!, 'cash');
  await vi.advanceTimersByTimeAsync(500);
  expect(work.conversion.value!.bill.sent).toMatchObject({ saved: null, posting: expect.anything() });
  // leave hands the unanswered bill to leaveFreight, and that is how its three sales are still
  // found once the conversion is gone.
  closePayDialog();
  work.leave();
  read();
  expect(unansweredAmongSales(sales)).toHaveLength(3);

  work.begin(sales, search);
  // Not awaited yet: the submission waits for a box that answeredBoxes answers, so awaiting it
  // here would never end.
  const again = work.submit();
  await answeredBoxes();
  await again;
  expect(currentPayDialog()).toBeNull();
});

test('sales whose delivery was cancelled are sent home anew, although its answer was lost', async () => {
  await sendTo(otherCity);
  const { sales, delivery } = work.conversion.value!;
  // Read before paying, since the refund below needs the amount after the dialog is closed.
  const paid = dueNow(currentPayDialog()!).stillDue;
  // The store does save this bill and only its answer is missing, so the number has to be read
  // from the database.
  till.faults.settlementFreightSales = 'answerLost';
  payBy(currentPayDialog()!, 'cash');
  await vi.advanceTimersByTimeAsync(500);
  closePayDialog();
  work.leave();
  const query = `select salesNo from sale where kind = 'freight'`;
  const takeOutId = till.read((db) => db.prepare(query).pluck().get()) as string;
  const refund = asItCame({ takeOutId, realPay: -paid, receivedMoney: -paid, gainsLoss: 0 } as never);
  ask([SEND_HOME, 'refundSettlementSales', 'back', refund as never, false, 'cash']);
  // Puts away the warning of leave, so that the last read sees only what the new submission says.
  read();

  work.begin(sales, search);
  // begin makes a new delivery; this brings back the district and the hours chosen before.
  work.take(delivery);
  await work.submit();
  expect([read(), currentPayDialog() !== null]).toEqual([[], true]);
});

test('a freight that the store refuses as too old is asked for anew by the next press', async () => {
  await sendTo(otherCity);
  expect(read()).toEqual([]);
  till.faults.settlementFreightSales = 'refused';
  payBy(currentPayDialog()!, 'cash');
  await vi.advanceTimersByTimeAsync(500);
  closePayDialog();
  // The refused bill doesn't count as sent, so the next press quotes again: 6.00 has become 8.00,
  // which is told first and paid by the press after it.
  answers.queryTakeOutFreight = () => ({ freightPrice: 80000 });
  await work.submit();
  expect([read(), currentPayDialog()]).toEqual([['运费变为8.00元，请核对后再次确认'], null]);
  await work.submit();
  expect(dueNow(currentPayDialog()!).stillDue).toBe(80000);
});

test('cash pays no bill that the store still has as waiting for a phone', async () => {
  await sendTo(otherCity);
  const pay = currentPayDialog()!;
  payBy(pay, 'wxpay', '130000000000000091');
  await vi.advanceTimersByTimeAsync(3500);
  const { saved } = work.conversion.value!.bill.sent!;
  // The store answers the cash with the bill as it was saved for the phone, so the cash must not
  // count as received.
  answers.settlementFreightSales = () => saved;
  read();
  payBy(pay, 'cash');
  await vi.advanceTimersByTimeAsync(500);
  expect(read()).toEqual([expect.stringContaining('“cash 6.00”没有入账')]);
  expect(work.conversion.value!.bill.sent).not.toBeNull();
});

test('sales whose free delivery nobody has answered for are known, as far as others', async () => {
  // take replaces the conversion by a copy, so this one keeps its first delivery. goneOut needs
  // only its bill and sales.
  const free = work.conversion.value!;
  expect(goneOut(free)).toEqual([]);
  till.faults.newTurnSendHomeBill = 'unreachable';
  await sendTo(ownDistrict);
  expect(read()).toEqual(['运费变为0.00元，请核对后再次确认']);
  // With no freight left to pay, submit asks for consent instead of opening a payment, and waits
  // until that box is answered.
  const sent = work.submit();
  await answeredBoxes();
  await sent;
  expect(goneOut(free)).toHaveLength(3);
});

test("finished sales are sent home also while the store says nothing of their member's deliveries", () => {
  till.faults.queryMsOfftenUseAddress = 'unreachable';
  work.leave();
  work.begin(offered(), search);
  expect([read(), work.isEdited.value]).toEqual([[], true]);
});

test('an unpaid bill is asked about a coupon for goods by its number, and about any other by its id', async () => {
  const asked: unknown[] = [];
  const { delivery, member } = work.conversion.value!;
  till.close();
  till = openCheckout({
    goodsTicketGetSalesNo(ids) {
      asked.push(ids);
      return { salesNoList: [{ id: 'TQ1' }] };
    },
  });
  // One after the other, so the order in asked is that of the two modes.
  for (const classifyMode of ['goods', 'freight'])
    await withCoupon(delivery, { id: 'id', no: 'no', classifyMode } as MemberTicket, member!);
  expect(asked).toEqual(['no', 'id']);
});

test('of sales that say little more than their number, one press ticks one', () => {
  till.close();
  // The two differ in nothing but their id, so a tick that went by any other field would take
  // both.
  const sales = ['1', '2'].map((id) => ({ id, salesNumber: 1 }));
  till = openCheckout({ queryGoodsSalesSendHomeList: () => ({ goodssales: sales }) });
  const records = newRecordList(deliverableSales(search), newDeliverableFilter());
  const ticks = newTicks(records, isTickable);
  records.load();
  ticks.toggle(records.rows.value[0]!);
  expect(ticks.ticked.value.map(({ id }) => id)).toEqual(['1']);
});

test('what is ticked and out of sight is left alone until it is in view again', () => {
  const query = () => [{ id: 'rice' }, { id: 'milk' }];
  const records = newRecordList({ query, idOf: ({ id }) => id, detail: () => '' }, { text: '' });
  const ticks = newTicks(records, () => true);
  records.load();
  ticks.toggleAll();
  // Narrowing hides ticks without removing them: milk leaves one in view, tea none, and the empty
  // text brings both back.
  const counts = ['milk', 'tea', ''].map((text) => {
    records.narrow(text);
    return ticks.ticked.value.length;
  });
  expect(counts).toEqual([1, 0, 2]);
});
