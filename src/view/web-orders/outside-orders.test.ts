/*
 * Runs orders from outside against an example store whose answers can be made to fail, and checks
 * that nothing is sent, paid or refunded twice. A test names a fault for a store method, works the
 * screen or the pay dialog, answers the message boxes and then compares buttons, texts and what
 * the store's database holds. Mall orders go through `openMall`, phone orders through `openPickUp`
 * and the pay dialog. The tests share `till` and module-wide lists of sent and unanswered
 * documents, so the order of steps within a test matters: faults are set just before the call they
 * are meant for, and `waitForStore` comes before a new attempt.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, reactive } from 'vue';
import { GOODS, PHONE_ORDERS } from '@/backend/contract/classes';
import type { O2oOrderDetail, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { SHOP } from '@/backend/store/example-shop/address';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { type SentOnce, sendOnce, unanswered } from '@/services/sent-once';
import {
  choosePayWay,
  type Fault,
  openCheckout,
  payBy,
  setParameters,
  waitForStore,
} from '@/view/collect/checkout/checkout-fixture';
import { closePayDialog, currentPayDialog, leavePayDialog } from '@/view/pay/open-pay-dialog';
import { endedInRecords, sentDocuments } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { newRecordList } from '@/view/records/record-list';
import { finishingOperations } from '@/view/sales-records/finish-sale';
import { checkUnanswered, sendForOrder, tellNotDone } from '@/view/submissions/finish-unanswered';
import { findUnbookedPayments, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { choosesCourier, fetchOnce, handOutOnce, newHandOut, ways } from './hand-out';
import { mallActions } from './order-actions';
import { anyMallOrder, mallRecords, newMallFilter, type OrderDetail, phoneRecords } from './order-records';
import { orderOperations, orderSearch } from './order-screen';
import { changeOnce, endChange, isBeingPaid, openPickUp, type SentChange } from './phone-pick-up';
import { cashBack, maybeCash, newPhoneRefund, phoneRefundOnce } from './refund';

// Printer and cash drawer do nothing here; the slips have tests of their own.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Just these three are faked. Promises still settle by themselves, while waiting times pass when
  // a test advances them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  till = openCheckout();
  // `phoneOrder` asks with the same office, so the logged-in user has to belong to it.
  app.currentUser!.officeId = SHOP.officeId;
});
afterEach(() => {
  // These collections live in their modules and would otherwise carry payments of one test into
  // the next.
  till.close();
  sentDocuments.clear();
  endedInRecords.clear();
  vi.useRealTimers();
});

const guide = { id: 'op-2001', no: '2001', name: '孙丽' } as Parameters<typeof newHandOut>[1];

/** The list with one order chosen, whose only acts are those of the test. */
function openMall(text: string) {
  const filter = reactive({ ...newMallFilter(), text });
  // The list is made outside a component, so a scope has to own its watchers.
  const scope = effectScope();
  const records = scope.run(() => newRecordList(mallRecords, filter))!;
  records.load();
  // Does what a screen does around a sending: it tells of an end other than done and reads the
  // list again, so that `offered` shows the order as the store now has it.
  async function send<Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent) {
    const end = await sendForOrder(once, sent);
    if (end.end !== 'done') tellNotDone(end);
    records.load();
  }
  // Both kinds are named, so an unanswered hand-out locks the order just as an unanswered fetching
  // does.
  const { actions, on } = orderOperations(records, mallActions, [handOutOnce, fetchOnce]);
  const noted: string[] = [];
  const offered = () => actions.value.filter(({ isMain }) => isMain).map(({ text }) => text);
  return {
    offered,
    noted,
    // Read anew at each call, because loading the list replaces the record and its lines.
    lines: () => records.record.value!.detail.goodssalesDetail,
    note: on('modifyRemarks', ({ goodssales }) => noted.push(goodssales.externalSaleNo)),
    /** Another dialog was open all along. */
    collect: () => send(handOutOnce, newHandOut(records.record.value!.detail, guide, ways.collect())),
    stockUp: on('sumbmitOTO', (detail) => send(handOutOnce, newHandOut(detail, guide, ways.stockUp()))),
    fetch: on('pickUpGoods', ({ goodssales: order }) => send(fetchOnce, { order, guideId: null })),
    // Gives what the cashier sees after a press: the boxes, each cut at its first comma, then the
    // main buttons. 没有收到门店系统的答复，可能… thus shows up as its first half.
    async press(act: () => Promise<void>, faults: Record<string, Fault> = {}) {
      Object.assign(till.faults, faults);
      // Not awaited: the act may be waiting for a box that is answered two lines further down.
      act();
      await vi.advanceTimersByTimeAsync(20);
      const told = (await answeredBoxes()).map(({ text }) => text.split('，')[0]);
      return [...told, ...offered()];
    },
  };
}

const open = '完成上次操作';
/**
 * After silence the cashier reads the box, and the one main button left is the one that finishes
 * the last operation.
 */
const silent = ['没有收到门店系统的答复', open];

// Each row gives the act, what becomes of the call, and what is read and offered right after it. A
// refusal leaves the same button, silence leaves the finishing one, and a lost answer leads
// straight to the next state without a box.
test.each<['stockUp' | 'fetch', Fault, string[]]>([
  ['stockUp', 'refused', ['库存服务忙', '备货']],
  ['stockUp', 'unreachable', silent],
  // It was done all the same.
  ['stockUp', 'answerLost', ['取货']],
  ['fetch', 'refused', ['库存服务忙', '取货']],
  ['fetch', 'unreachable', silent],
  ['fetch', 'answerLost', []],
])('%s, and the store’s answer is %s: the next press does it once', async (what, fault, told) => {
  // The order that is ready for the act, the store method which the fault hits, and the main
  // buttons once the act is done.
  const [no, method, after] = {
    stockUp: ['90010002', 'submitPreSales', ['取货']] as const,
    fetch: ['90010001', 'pickUpGoods', []] as const,
  }[what];
  const order = openMall(no);
  expect(await order.press(order[what], { [method]: fault })).toEqual(told);
  // At least one more press follows even where nothing is unanswered. After a refusal it sends
  // again; after a lost answer the button is no longer offered, and `on` then runs nothing.
  do {
    waitForStore();
    // While the outcome is unknown, the shown key settles it. What the store turns out not to have is sent once more.
    await order.press(order.offered().includes(open) ? order.fetch : order[what]);
  } while (unanswered.length > 0);
  // A newly opened list shows what the store holds rather than what the earlier list remembers.
  expect(openMall(no).offered()).toEqual(after);
});

test('what the store was found without leaves an order its own keys, and none of them sends it', async () => {
  const order = openMall('90010002');
  await order.press(order.stockUp, { submitPreSales: 'unreachable' });
  await order.press(order.note);
  waitForStore();
  await order.press(order.collect);
  // Forgets the calls made so far, so that the last line sees just what the note presses have
  // caused.
  till.calls.length = 0;
  // While the order can't be read again, the press doesn't reach its action and nothing is noted.
  // The next press, with the store answering, does.
  await order.press(order.note, { queryGoodsSalesDetailByExSalesNO: 'unreachable' });
  expect(order.noted).toEqual([]);
  await order.press(order.note);
  expect([order.noted, till.calls.includes('submitPreSales')]).toEqual([['90010002'], false]);
});

test('once an order was handed out in another way, the fetching that the store was found without holds up nothing', async () => {
  const order = openMall('90010001');
  await order.press(order.fetch, { pickUpGoods: 'unreachable' });
  waitForStore();
  // A second attempt goes unanswered as well, so the fetching is still open when the order is
  // handed out in another way.
  await order.press(order.fetch, { pickUpGoods: 'unreachable' });
  waitForStore();
  await order.press(order.note);
  await order.press(order.collect);
  // Drops what the earlier press may have noted. The empty list below then means no box and no
  // main button, while the note itself went through.
  order.noted.length = 0;
  expect([await order.press(order.note), order.noted]).toEqual([[], ['90010001']]);
});

test('an order that has come in since the list was read is found among goods that are ticked; what is no order leaves these', () => {
  const filter = reactive({ ...newMallFilter(), text: '90010002' });
  const records = effectScope().run(() => newRecordList(mallRecords, filter))!;
  records.load();
  // There is no goods field here, so moving the focus to it does nothing.
  const { leadsOn } = orderSearch(records, mallRecords, anyMallOrder, () => null);
  const shown = () => records.record.value?.row.externalSaleNo;
  const { barCode } = records.record.value!.detail.goodssalesDetail[0]!;
  // The first code is on the goods of the chosen order, the second has a quantity before a `*`,
  // and the third names no order. Each gives false, which leaves the code to be taken as goods.
  expect([barCode, `2*${barCode}`, '1184'].map(leadsOn)).toEqual([false, false, false]);
  // A refusal counts as "no such order": the code is passed on, and no box disturbs the scanning.
  till.faults.queryWebGoodsSalesInfo = 'refused';
  expect([leadsOn('1184'), messageBoxes.length]).toEqual([false, 0]);
  // Silence gives true although nothing was found, so the code isn't mistaken for goods, and the
  // order shown before stays. The fault hits one call; the same code then finds its order on the
  // next line.
  till.faults.queryWebGoodsSalesInfo = 'unreachable';
  expect([leadsOn('90010003'), shown()]).toEqual([true, '90010002']);
  expect([leadsOn('90010003'), shown()]).toEqual([true, '90010003']);
});

test('guides and ticks outlast a refusal, and go when the order has changed', async () => {
  const order = openMall('90010002');
  const marks = () => order.lines().map(({ guideNo, otoSalesNumber }) => [guideNo, otoSalesNumber]);
  // The marks as the store gave them, for comparison after the order has changed.
  const [first, ...others] = marks();
  Object.assign(order.lines()[0]!, { guideNo: '2001', guideId: 'op-2001', otoSalesNumber: 1 });
  await order.press(order.stockUp, { submitPreSales: 'refused' });
  // The list was read again after the refusal. Number and status of the order are the same, so the
  // marks were copied onto the new lines.
  expect(marks()).toEqual([['2001', 1], ...others]);
  await order.press(order.stockUp);
  // The status has moved on, so nothing is copied and the tick is back at the value it had at
  // first.
  expect(marks()[0]![1]).toBe(first![1]);
});

test.each([
  ['refused', true],
  ['unreachable', false],
] as const)('the member of a phone order is asked for, %s: the dialog opens: %s', async (fault, opens) => {
  // A refusal is an answer, and the pick-up goes on. Without an answer the dialog stays shut.
  till.faults.authMember = fault;
  openPickUp(phoneOrder('DX0003'), { paid() {}, changed() {} });
  expect(currentPayDialog() !== null).toBe(opens);
  closePayDialog();
});

/**
 * Reads the order straight from the store, past the screen. It throws when that fails, so that a
 * wrong setup doesn't pass for a result.
 */
function phoneOrder(no = 'DX0002'): O2oOrderDetail {
  const answer = answerTo([PHONE_ORDERS, 'queryGoodsSalesDetailByPhoneSalesNO', no, SHOP.officeId]);
  if (answer.end !== 'done') throw new Error(JSON.stringify(answer));
  return answer.data!;
}

/** The sale of an order whose phone payment has failed. */
async function leaveUnpaid(no?: string): Promise<string> {
  setParameters({ posRepeatTimes: '0' });
  openPickUp(phoneOrder(no), { paid() {}, changed() {} });
  payBy(currentPayDialog()!, 'wxpay', '130000000000000091');
  // Time enough for the phone payment to fail before the dialog is left; the 20 ms after that let
  // the leaving run its course.
  await vi.advanceTimersByTimeAsync(3500);
  leavePayDialog();
  await vi.advanceTimersByTimeAsync(20);
  // Read again, because the order gets the number of its sale in the course of the payment.
  return phoneOrder(no).goodssales.externalSaleNo;
}

const openAgain = () => openPickUp(phoneOrder(), { paid() {}, changed() {} });
/**
 * One entry for each sale whose `requestId` differs from its `salesNo`. A result of `[1]` says
 * both that there is a single sale and that it is completed.
 */
const sales = () =>
  till.read((db) => db.prepare(`select completed from sale where requestId <> salesNo`).pluck().all());

test('a phone order whose phone has refused is reopened and paid in cash: one sale', async () => {
  await leaveUnpaid();
  expect(isBeingPaid(phoneOrder().goodssales)).toBe(true);
  openAgain();
  payBy(currentPayDialog()!, 'cash');
  await answeredBoxes();
  expect([phoneOrder().goodssales.salesStatus, sales()]).toEqual(['1', [1]]);
});

test('whoever logs in anew reads in its sale that the phone hasn’t paid, and nothing while the store is silent', async () => {
  const detail = () => phoneRecords.detail(phoneOrder().goodssales) as OrderDetail | null;
  const unpaid = () => detail()?.unpaidSale;
  // Null, not undefined: the details were read and tell of no unpaid sale. Unread details would
  // give undefined here.
  expect(unpaid()).toBeNull();
  await leaveUnpaid();
  // Stands for a new login, which no longer knows of the payment it had begun. From here on the
  // store alone can tell.
  sentDocuments.clear();
  expect([unpaid(), isBeingPaid(phoneOrder().goodssales)]).toEqual([{ thisTill: true }, false]);
  till.faults.queryGoodsSalesDetailBySalesNo = 'unreachable';
  // The whole detail is missing, so the order isn't shown as one without an unpaid sale.
  expect(detail()).toBeNull();
});

test('while its goods wait, it is open whether a sale was paid that the store doesn’t tell of', () => {
  const unpaid = (salesStatus: '0' | '1') => {
    // The store has no sale of this number. While the order waits that leaves a doubt about
    // payment; once it was fetched there is nothing to ask.
    const order = { ...phoneOrder().goodssales, salesStatus, externalSaleNo: 'S0' };
    return (phoneRecords.detail(order) as OrderDetail).unpaidSale;
  };
  expect([unpaid('0'), unpaid('1')]).toEqual([{ thisTill: true, isDoubtful: true }, null]);
});

test('of what comes back the cashier counts out what its own return says, and asks him to look where nobody says', async () => {
  openPickUp(phoneOrder('DX0001'), { paid() {}, changed() {} });
  payBy(currentPayDialog()!, 'cash');
  await answeredBoxes();
  const order = phoneOrder('DX0001');
  // Amounts count 10000 to the yuan: 339000 is 33.90.
  const cash = [{ payWay: 'cash', payName: '现金', payMoney: 339000 }];
  // `back` holds how many of each line come back, in the order of the lines.
  const refundOf = (back: number[], pays = cash) => {
    const lines = order.goodssalesDetail.map((line, place) => ({ ...line, salesReturnNo: back[place]! }));
    return newPhoneRefund({ ...order, goodssalesDetail: lines }, pays);
  };
  const counted: (number | null)[] = [];
  for (const back of [
    [1, 0],
    [0, 2],
  ]) {
    // Each return is sent before `cashBack` is asked, since the amount comes from the answer. One
    // of the first goods gives 269000 and two of the second 70000, together the 339000 that were
    // paid.
    const sent = refundOf(back);
    await sendOnce(phoneRefundOnce, sent);
    counted.push(cashBack(sent));
  }
  // This return isn't sent, so nobody has told its amount and `cashBack` gives null. The one below
  // was paid by card, where the cash is known to be 0 even without an answer.
  const unread = refundOf([0, 1]);
  const paidByCard = refundOf([0, 1], [{ payWay: 'memberpay', payName: '会员卡', payMoney: 339000 }]);
  expect([...counted, cashBack(unread), cashBack(paidByCard)]).toEqual([269000, 70000, null, 0]);
  expect(maybeCash(unread)).toContain('顾客付过现金33.90元');
});

test.each([
  ['paid', '1', ['该订单已在销售记录中付款，请勿重复收款'], false],
  ['cancelled', '0', [], true],
] as const)('its sale is %s among the records: there it is over too', async (end, status, told, opens) => {
  // The sale stays open in the store, and the sales records then finish it instead of the phone
  // orders.
  const salesNo = await leaveUnpaid();
  const detail = answerTo([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', '']);
  const records = finishingOperations(() => (detail.end === 'done' ? detail.data : null), {
    ended() {},
    givenUp() {},
  });
  if (end === 'cancelled') records.cancelSettlementSales();
  else records.repeatSettlementSales();
  await answeredBoxes('请确认客户是否支付成功?');
  if (end === 'paid') {
    payBy(currentPayDialog()!, 'cash');
    await answeredBoxes();
  }
  // Paying in the records closes the order as well; cancelling the sale there lets the order wait
  // again.
  expect(phoneOrder().goodssales.salesStatus).toBe(status);
  openAgain();
  expect([(await answeredBoxes()).map(({ text }) => text), currentPayDialog() !== null]).toEqual([
    told,
    opens,
  ]);
  closePayDialog();
});

/** 34.50 go onto the card of an order's member. Gives what the cashier has read. */
async function payWithChangeToCard(fault?: Fault): Promise<string[]> {
  openPickUp(phoneOrder('DX0003'), { paid() {}, changed() {} });
  if (fault) till.faults.rechargeForMember = fault;
  // Cash of 34.50 beyond the price. `isReturnMemberCard` sends that difference to the card instead
  // of into the customer's hand.
  const receivedMoney = phoneOrder('DX0003').goodssales.realPay + 345000;
  choosePayWay(currentPayDialog()!, 'cash');
  Object.assign(currentPayDialog()!.state, { receivedMoney, isReturnMemberCard: true });
  settlePayment(currentPayDialog()!);
  return (await answeredBoxes()).map(({ text }) => text);
}

/**
 * Taken from the store's database, so it shows what was really booked, whatever the till was told.
 */
const onCard = () =>
  till.read((db) => db.prepare(`select balance from member where id = 'm80000001'`).pluck().get());
const countOut = '找零没有存入会员卡，请交给顾客';

// The card starts with 2000000, and 345000 of change make 2345000. Were the repeated call booked
// twice, the last row would end at 2690000.
test.each([
  ['done', undefined, 2345000, []],
  ['refused', 'refused', 2000000, [countOut]],
  ['unanswered, and repeated', 'answerLost', 2345000, []],
] as const)('change for the member’s card: %s', async (_, fault, balance, told) => {
  const texts = await payWithChangeToCard(fault);
  // The dialog is still open where the change went unanswered; settling again repeats it.
  if (currentPayDialog()) settlePayment(currentPayDialog()!);
  await answeredBoxes();
  expect([onCard(), texts, currentPayDialog()]).toEqual([balance, told, null]);
});

// The till can't tell these two apart when they happen. In the first the card stays at 2000000 and
// the change must be handed over; in the second the store has booked it.
test.each([
  ['never arrived: it is counted out', 'unreachable', 2000000, 0, countOut],
  ['has arrived', 'cut', 2345000, 345000, '已经办理成功'],
] as const)(
  'change that is cleared up outside of the dialog %s, and the pick-up is over',
  async (_, fault, balance, money, told) => {
    await payWithChangeToCard(fault);
    leavePayDialog();
    waitForStore();
    const paid = vi.fn();
    const { goodssales: order } = phoneOrder('DX0003');
    // Asked before the change is cleared up, since clearing it up is what ends the pick-up.
    const wasOpen = isBeingPaid(order);
    checkUnanswered([changeOnce], unanswered[0]!, ({ sent }, end) =>
      endChange(sent as SentChange, end, paid),
    );
    const [box] = await answeredBoxes();
    expect(box!.text).toContain(told);
    expect([wasOpen, isBeingPaid(order), onCard(), unanswered.length]).toEqual([true, false, balance, 0]);
    // `paid` is called once in both cases, with what really reached the card: 0 or 345000.
    expect(paid.mock.calls).toMatchObject([[{ change: { onCard: money } }]]);
  },
);

test.each([
  ['at once', false],
  ['after a phone had refused', true],
])(
  'a till that dies over the answer to cash paid %s names the order, and the change still comes onto the card',
  async (_, isSecond) => {
    if (isSecond) await leaveUnpaid('DX0003');
    // Set after the failed phone payment, so that it hits the pick-up paid in cash.
    till.faults.phoneSalesPickUp = 'answerLost';
    await payWithChangeToCard();
    // Closing the dialog and forgetting the sent documents stands for the till's death. What is
    // found below has to come from what outlasts it.
    closePayDialog();
    sentDocuments.clear();
    await findUnbookedPayments();
    expect(unbookedPayments).toMatchObject([
      { group: 'silent', name: '电销订单', salesNo: 'DX0003', told: '请到电销订单中继续收款，不会重复收款' },
    ]);
    // The change waits until the pick-up is known to be saved, so the card still has its 2000000.
    expect([onCard(), isBeingPaid(phoneOrder('DX0003').goodssales)]).toEqual([2000000, true]);

    // Hours later the customer may have his money back, and the store is still busy.
    till.faults.phoneSalesPickUp = 'refused';
    // The refusal set above meets the first round; in the second the store saves the pick-up. Both
    // rounds begin with the same question to the cashier.
    for (const _ of ['refused', 'saved']) {
      waitForStore();
      openPickUp(phoneOrder('DX0003'), { paid() {}, changed() {} });
      expect((await answeredBoxes())[0]!.text).toContain('没有收到保存结果。\n继续入账不会重复收款');
      closePayDialog();
      sentDocuments.clear();
    }
    await findUnbookedPayments();
    const pickUps = till.read((db) =>
      db.prepare(`select count(*) from sale where kind = 'phone'`).pluck().get(),
    );
    // One pick-up in spite of all the attempts, the change of 345000 on the card once, and nothing
    // left to clear up.
    expect([onCard(), pickUps, currentPayDialog(), unbookedPayments]).toEqual([2345000, 1, null, []]);
  },
);

test('whoever pays such an order by card hears that the store has it as paid in cash', async () => {
  till.faults.phoneSalesPickUp = 'answerLost';
  openAgain();
  payBy(currentPayDialog()!, 'cash');
  await answeredBoxes();
  closePayDialog();
  waitForStore();
  openAgain();
  // The cashier turns down going on with the cash payment and takes another way to pay.
  answerBox(messageBoxes[0]!.id, 'other');
  await answeredBoxes();
  payBy(currentPayDialog()!, 'unionpay');
  // The store's cash payment stands, so the card payment isn't booked, and the cashier is told to
  // give that money back.
  expect((await answeredBoxes()).map(({ text }) => text)).toEqual([
    '电销订单此前已按“cash 59.90”付清，“unionpay 59.90”没有入账。刚才多收的款项请退还顾客。',
  ]);
  expect([sales(), sentDocuments.size]).toEqual([[1], 0]);
});

test('a phone order that was fetched or cancelled doesn’t wait again where its details are a moment behind', () => {
  for (const salesStatus of ['0', '1', '3'] as const) {
    // The row is given a status that the details, read from the store, needn't share. The status
    // of the row has to win.
    const row = { ...phoneOrder().goodssales, salesStatus };
    const { goodssales } = phoneRecords.detail(row) as OrderDetail;
    expect([row.salesStatus, goodssales.salesStatus]).toEqual([salesStatus, salesStatus]);
  }
});

test('nobody says whether a courier is to be chosen: nothing goes out', () => {
  const order = { id: 'WS0003' } as O2oSalesOrder;
  till.faults.checkSubmitPreSales = 'unreachable';
  // The first call meets the fault and gives null. That isn't remembered as an answer: the same
  // order is asked about again and gives true, while another order has its own answer, false.
  expect([choosesCourier(order), choosesCourier(order), choosesCourier({ ...order, id: 'WS0004' })]).toEqual([
    null,
    true,
    false,
  ]);
});
