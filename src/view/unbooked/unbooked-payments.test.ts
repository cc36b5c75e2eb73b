/*
 * Checks how payments that the store has not booked are found, named and finished. The tests leave
 * a trace in onlinePayJournal or paymentAttempts, let findUnbookedPayments turn it into an entry
 * of unbookedPayments, and press that entry as a cashier would. Faults on the till fixture make
 * single calls fail, and message boxes are answered by the test. Printed slips and opened records
 * are collected in shared arrays, which are emptied before each test together with the list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { exchangeOf } from '@/backend/store/testing/exchange';
import { APPLE, book, scan, sell } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { onlinePayJournal } from '@/services/payments/payment-journal';
import { choosePayWay, openCheckout, payBy } from '@/view/collect/checkout/checkout-fixture';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { settlePayment } from '@/view/pay/settle-payment';
import { findUnbookedPayments, unbookedPayments } from './unbooked-payments';

const slips: unknown[] = [];
// Vitest hoists this call above the array, which works because slips is touched only when
// something is printed.
vi.mock('@/printing/print-entry', () => ({
  printerPos: ({ salesNo }: object & { salesNo: string }) => slips.push(salesNo),
}));

const opened: string[] = [];
// Only openRecords is replaced; the module's other exports stay real.
vi.mock('@/view/records/leads-to', async (original) => ({
  ...(await original<object>()),
  openRecords: (_: string, no: string) => opened.push(no),
}));

let till: ReturnType<typeof openCheckout>;

beforeEach(() => {
  // Just these two are faked, so Date stays real, and time moves only where a test advances it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  slips.length = 0;
  opened.length = 0;
  unbookedPayments.length = 0;
  till = openCheckout();
});
afterEach(() => {
  till.close();
  vi.useRealTimers();
});

/**
 * The default is read at each call, so it is the entry now first in the list. It has to be the
 * reactive entry itself, because a press writes its new text and key into what it is given.
 */
const press = (payment = unbookedPayments[0]!) => payment.press(payment);

function mayOpenExchanges(): void {
  app.usableTokenList = ['salesExchangeRecord'];
  app.userToken.salesExchangeRecord = true;
}

/** The customer's phone has paid, and the store has not heard of it. */
async function payUnbooked(): Promise<string> {
  till.putInCart();
  const pay = till.openDialog();
  till.faults.updateSalesPayParam = 'unreachable';
  // Not awaited, as the booking can't reach the store; advancing the clock by 3500 ms carries the
  // payment past the charge instead.
  payBy(pay, 'wxpay', '130000000000000000');
  await vi.advanceTimersByTimeAsync(3500);
  return till.sale.stage!.document.saved!.salesNo;
}

test('a payment stays named until its sale is booked, and is charged once', async () => {
  const salesNo = await payUnbooked();
  // Drops the calls of the first charge, so that the check for scanpay at the end sees only what
  // finding and finishing have called.
  till.calls.length = 0;
  await findUnbookedPayments();
  const named = () => unbookedPayments.map((payment) => [payment.salesNo, payment.money, payment.told]);
  expect(named()).toEqual([[salesNo, 123400, '']]);

  // The faults follow the order in which a press works: read the sale, ask the provider, book the
  // money. Each one is used up by a single call, so the next press gets one step further, and the
  // journal has to keep its entry throughout.
  for (const [method, told] of [
    ['queryGoodsSalesDetailBySalesNo', '暂时无法核对，请稍后再试'],
    ['query', '支付平台没有应答，请稍后再试'],
    ['updateSalesPayParam', '已收款，门店系统没有回应，请稍后再试'],
  ] as const) {
    till.faults[method] = 'unreachable';
    await press();
    expect(named()).toEqual([[salesNo, 123400, told]]);
    expect(till.journal()).toHaveLength(1);
  }
  await press();
  expect([named(), till.journal(), slips]).toEqual([[], [], [salesNo]]);
  expect(till.calls).not.toContain('scanpay');
});

// The slow call is either the provider's answer about the first charge or the store's answer
// whether the sale is paid. Both are out of date once the second charge has gone through.
test.each([
  ['take the trace of what was charged since', 'query', true],
  ['name what was finished since', 'checkGoodsSalesPaySuccess', false],
])('an old answer doesn’t %s', async (_, slow, storeIsSilent) => {
  till.putInCart();
  const pay = till.openDialog();
  choosePayWay(pay, 'wxpay');
  const confirm = async (authcode: string) => {
    pay.state.authcode = authcode;
    settlePayment(pay);
    // Twenty turns of 200 ms give the payment four seconds, and any box that comes up on the way
    // is confirmed so that it can't hold the payment up.
    for (let turn = 0; turn < 20; turn++) {
      await vi.advanceTimersByTimeAsync(200);
      if (messageBoxes[0]) answerBox(messageBoxes[0].id, 'confirm');
    }
  };
  await confirm('130000000000000093');
  // The customer has closed the payment, and the answer is on its way for long.
  const connection = bridge();
  const late: (() => void)[] = [];
  useBridge({
    ...connection,
    // The call itself goes out at once and only the delivery of its answer is held back, so the
    // answer still describes the state before the second charge.
    callAsync: (className, method, args, answered) =>
      connection.callAsync(className, method, args, (...answer) =>
        method === slow ? late.push(() => answered(...answer)) : answered(...answer),
      ),
  });
  const finding = findUnbookedPayments();
  await vi.advanceTimersByTimeAsync(100);
  // One answer held back shows that the search is waiting at the slow call before the second
  // charge starts.
  expect(late).toHaveLength(1);

  if (storeIsSilent) till.faults.updateSalesPayParam = 'unreachable';
  await confirm('130000000000000000');
  // With the dialog closed before the old answer arrives, nobodyPaid has only its comparison of
  // traces to tell that something was charged since it asked.
  closePayDialog();
  for (const answer of late) answer();
  await finding;
  const unbooked = storeIsSilent ? [{ trxId: expect.stringMatching(/./) }] : [];
  expect(till.journal()).toMatchObject(unbooked);
  expect(unbookedPayments).toHaveLength(unbooked.length);
});

test('what the store holds already leaves the journal quietly', async () => {
  await payUnbooked();
  // The store books the money but its answer is lost, so the journal still has the entry after the
  // press.
  till.faults.updateSalesPayParam = 'answerLost';
  await findUnbookedPayments();
  await press();
  unbookedPayments.length = 0;
  expect(till.journal()).toHaveLength(1);
  await findUnbookedPayments();
  expect([unbookedPayments, till.journal()]).toEqual([[], []]);
});

/** The sale's records had charged a phone, and nobody has heard how that ended. */
const charge = (salesNo: string, payId: string) => {
  const attempt = { key: salesNo, kind: 'sale', salesNo, payId, payWay: 'wxpay', time: '' } as const;
  paymentAttempts.add({ ...attempt, isTaken: true, document: {} });
};

test('a sale that its records had booked unheard is named for its slip, however often the till looks', async () => {
  const sale = sell({ payWay: 'wxpay' });
  const { trxid } = scan(sale, '130000000000000000').pay();
  ask(book(sale.salesNo, trxid));
  charge(sale.salesNo, Object.keys(sale.paySeqWay)[0]!);
  // The first look removes the attempt, so the second finds no trace of the sale. The entry stays
  // all the same because it is marked as over, and only a press takes it off.
  await findUnbookedPayments();
  await findUnbookedPayments();
  expect(paymentAttempts.entries()).toEqual([]);
  expect(unbookedPayments).toMatchObject([{ told: '已经入账，小票还没有打印' }]);
  await press();
  expect(opened).toEqual([sale.salesNo]);
});

test('a phone that paid while another till took the money stays named until its customer has his back', async () => {
  const { salesNo } = sell({});
  // No phone payment with this id belongs to the sale, which was paid by other means, so the
  // charge counts as money to give back.
  charge(salesNo, 'Z1');
  const pressed = async (answer: 'cancel' | 'confirm') => {
    await findUnbookedPayments();
    expect(unbookedPayments).toMatchObject([{ salesNo, told: expect.stringContaining('退还顾客') }]);
    // The press must not be awaited yet: it ends only when its box is answered, and this key opens
    // the box at once.
    const finished = press();
    answerBox(messageBoxes[0]!.id, answer);
    await finished;
    return [unbookedPayments.length, paymentAttempts.entries().length];
  };
  expect(await pressed('cancel')).toEqual([1, 1]);
  expect(await pressed('confirm')).toEqual([0, 0]);
});

// An amount of 20000 reads as 2.00元. Without handed-over money the question must not speak of
// giving any back; the s flag lets the pattern look past the line break in the text.
test.each([
  ['cash', 20000, /收款2.00元没有.*已退还顾客/s],
  ['memberpay', undefined, /收款没有(?!.*退还)/s],
])(
  'a payment by %s that had no answer names what the customer has handed over',
  async (paytype, money, asked) => {
    const { salesNo } = sell({ payWay: 'wxpay' });
    const payment = {
      documentNo: salesNo,
      paytype,
      online: [],
      total: 50000,
      stillDue: 10000,
      receivedMoney: 20000,
    };
    // An empty payId marks a payment without a phone, so the entry goes to the silent group and
    // the provider isn't asked.
    const attempt = { key: salesNo, kind: 'sale', salesNo, payId: '', payWay: '', time: '' } as const;
    paymentAttempts.add({ ...attempt, isUnanswered: true, document: { payment } });
    await findUnbookedPayments();
    expect(unbookedPayments).toMatchObject([{ group: 'silent', money }]);
    // Stands for an earlier press, since the question comes only from the second one on; a first
    // press would go straight to the records.
    unbookedPayments[0]!.tries = 1;
    const finished = press();
    expect(messageBoxes[0]!.text).toMatch(asked);
    answerBox(messageBoxes[0]!.id, 'confirm');
    await finished;
    expect([unbookedPayments.length, paymentAttempts.entries().length]).toEqual([0, 0]);
  },
);

test('a phone has paid for a sale that its records don’t have any more: whoever comes back from there can say so', async () => {
  const { salesNo } = sell({ payWay: 'wxpay' });
  charge(salesNo, 'Z1');
  await findUnbookedPayments();
  // The same entry is pressed twice, because its count of tries decides: the first press opens the
  // records without a box, the second asks first.
  const [payment] = unbookedPayments;
  await press(payment);
  expect([opened.at(-1), messageBoxes.length]).toEqual([salesNo, 0]);
  const finished = press(payment);
  answerBox(messageBoxes[0]!.id, 'confirm');
  await finished;
  expect([unbookedPayments.length, paymentAttempts.entries().length]).toEqual([0, 0]);
});

test.each(['queryGoodsSalesDetailBySalesNo', 'updateSalesPayParam'])(
  'a paid sale that the store won’t have, as %s says, is tried again until somebody has seen to it',
  async (method) => {
    await payUnbooked();
    await findUnbookedPayments();
    const [payment] = unbookedPayments;
    till.faults[method] = 'refused';
    // The first refusal gives the entry a key that asks before it tries again.
    await press(payment);
    for (const answer of ['cancel', 'confirm'] as const) {
      // Set anew for each round, since a cancelled question leads to another try, which uses the
      // fault up. A confirmed one forgets the payment without asking the store.
      till.faults[method] = 'refused';
      const finished = press(payment);
      answerBox(messageBoxes[0]!.id, answer);
      await finished;
      expect(till.journal()).toHaveLength(answer === 'cancel' ? 1 : 0);
    }
    expect(unbookedPayments).toEqual([]);
  },
);

test('a payment by hand that is booked after all only leads to its slip', async () => {
  const { salesNo } = sell({});
  const attempt = { key: salesNo, kind: 'sale', salesNo, payId: '', payWay: '', time: '' } as const;
  paymentAttempts.add({ ...attempt, isUnanswered: true, document: {} });
  await findUnbookedPayments();
  expect(unbookedPayments).toMatchObject([{ group: 'silent', told: '已经入账，小票还没有打印' }]);
  // Even after an earlier press no box may come up: a booked document gets a key without a
  // question.
  unbookedPayments[0]!.tries = 1;
  await press();
  expect([unbookedPayments.length, messageBoxes.length, opened]).toEqual([0, 0, [salesNo]]);
});

test('new goods of an exchange are finished among its records, where the old ones come back with them', async () => {
  const sale = ask(exchangeOf({ units: [2], taken: [[APPLE, 2]], payWay: 'wxpay' }))!;
  const { trxid } = scan(sale, '130000000000000000').pay();
  // Only the journal knows of this payment, so its entry starts with the key that finishes a sale
  // here. The first press learns that it is an exchange and swaps that key for one that leads to
  // the records.
  onlinePayJournal.add({ salesNo: sale.salesNo, trxId: trxid!, transNo: '', kind: 'exchange' });
  const connection = bridge();
  useBridge({
    ...connection,
    callAsync(className, method, args, ...more) {
      // Some stores find a bill by its own number alone.
      const isList = method === 'queryGoodsSalesRefundExchangeList';
      // A search by the second argument now finds nothing, so the bill has to be found in another
      // way.
      const asked = args.map((arg, place) => (isList && place === 1 && arg ? `no bill ${arg}` : arg));
      connection.callAsync(className, method, asked, ...more);
    },
  });
  await findUnbookedPayments();
  await press();
  expect(unbookedPayments).toMatchObject([{ told: '请到退换货记录中完成该单' }]);
  mayOpenExchanges();
  await press();
  expect(opened).toEqual([`H${sale.salesNo}`]);
});

test('a phone that was charged for an exchange leads to its records, once the store says which, and only who may go there', async () => {
  const { salesNo, paySeqWay } = ask(exchangeOf({ units: [2], taken: [[APPLE, 2]], payWay: 'wxpay' }))!;
  const payId = Object.keys(paySeqWay)[0]!;
  paymentAttempts.add({
    key: salesNo,
    kind: 'exchange',
    salesNo,
    payId,
    payWay: 'wxpay',
    time: '',
    document: {},
  });
  // The attempt isn't marked as taken, so it is the provider who has to say that the phone has
  // paid.
  scan({ salesNo, paySeqWay }, '130000000000000000').pay();
  till.faults.queryGoodsSalesRefundExchangeList = 'unreachable';
  await findUnbookedPayments();
  const [payment] = unbookedPayments;
  expect(payment).toMatchObject({ told: '顾客已付款，暂时无法核对，请稍后再试' });

  // The store answers this time, so the press looks the bill up again and gets the key to its
  // records.
  await press(payment);
  expect(payment).toMatchObject({ told: '顾客已付款，请到退换货记录中继续收款' });
  await press(payment);
  expect([payment!.told, opened]).toEqual(['请由有退换货记录权限的人员处理', []]);
  mayOpenExchanges();
  // Two presses have been counted by now, the one without the right included, so the question
  // comes first. Cancelling it means going on to the records, and the attempt stays written down.
  const leads = press(payment);
  answerBox(messageBoxes[0]!.id, 'cancel');
  await leads;
  expect(opened).toEqual([`H${salesNo}`]);
  expect(paymentAttempts.entries()).toHaveLength(1);
});
