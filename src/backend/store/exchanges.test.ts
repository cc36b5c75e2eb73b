/*
 * Exchanges old goods of a finished sale for new ones through the calls that the till makes, and
 * checks that both halves, the refund and the new sale, stand or fall together. `books` is read
 * before and after, so that the tests compare differences in stock, points and balances, while
 * `bills` finds the exchange by its old sale. `unpaid` stops halfway, with the difference still
 * open, and the tests that use it then finish the exchange or give it up.
 */
import { expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import { EXCHANGES, GOODS, MEMBERS, SHIFTS } from '@/backend/contract/classes';
import { ask, type BackendCall } from '@/core/calls/backend';
import { type Exchange, exchangeOf } from './testing/exchange';
import { APPLE, goodsOf, payLines, refusal, scan, useStore } from './testing/own-store';

// The tests need a fresh store each. Both endings of an unpaid exchange, for example, expect `[4,
// 3, 2, 1]` to be left of TH0001, which only works if two bottles are taken from six every time.
useStore();

const MILK = '6999010100043';
const RICE = '6999010300016';
const MEMBER = 'm80000010';

/**
 * Finished exchanges and open ones come in separate lists, by the flag near the end, so a bill
 * moves from `bills(false, …)` to `bills(true, …)` when it is paid. A cancelled one is in neither.
 */
const bills = (finished: boolean, oriSalesNo: string) =>
  ask([
    EXCHANGES,
    'queryGoodsSalesRefundExchangeList',
    '',
    '',
    oriSalesNo,
    '',
    '',
    '',
    '',
    0,
    2000,
    finished ? 'true' : 'false',
    'false',
  ])!.goodsSalesList;

/** All that an exchange of this sale can change. */
function books(salesNo: string) {
  const { remainPointAmount, balance, acctBalance } = ask([MEMBERS, 'queryMsMemberByMemberId', MEMBER])!;
  // In spite of its name, `usedExchangeNum` is how many of a line can still come back, in the
  // order of the sale's lines: giving back one of two bags of rice leaves 1.
  const left = ask([EXCHANGES, 'queryGoodsSalesDetailList', salesNo])!.salesDetailList;
  return {
    stock: [RICE, MILK, APPLE].map((barCode) => goodsOf(barCode)[0]!.quantity),
    left: left.map(({ usedExchangeNum }) => usedExchangeNum),
    points: Number(remainPointAmount),
    card: Number(balance),
    given: Number(acctBalance),
  };
}

/** TH0015: toothbrushes for 9.90 and two bags of rice for 59.90 each. The toothbrushes had earned a card of 20 yuan. */
test.each<[string, Exchange, Record<string, unknown>]>([
  [
    'worth less than the new ones',
    { units: [0, 1], taken: [[APPLE, 20]] },
    {
      left: [1, 1],
      stock: [1, 0, -20],
      // The rest of the sale earns 69, the new one 79.
      points: 79 - 60,
      given: 0,
      card: 0,
      sale: { cash: 197000, exchange_pay: 599000 },
      refund: { exchange_pay: -599000 },
    },
  ],
  [
    'worth more, with all that the sale had given',
    { units: [1, 2], taken: [[MILK, 2]], payWay: 'memberpay' },
    {
      left: [0, 0],
      stock: [2, -2, 0],
      points: 7 - 129,
      given: -100000,
      card: 1027000,
      sale: { exchange_pay: 70000 },
      refund: { exchange_pay: -70000, memberpay: -1027000 },
    },
  ],
  [
    'worth less than their gift card',
    { units: [1], taken: [[MILK, 1]] },
    {
      left: [0, 2],
      stock: [0, -1, 0],
      points: 3 - 10,
      given: 0,
      card: 0,
      sale: { cash: 136000, exchange_pay: -101000 },
      refund: { exchange_pay: 101000 },
    },
  ],
])('old goods %s: both documents, the shelf and the member agree to the unit', (_, given, expected) => {
  // Amounts have 10000 to the yuan. First row: a bag of rice, 59.90, against twenty apples at
  // 3.98, 79.60, leaves 19.70 to pay in cash. Second row: 129.70 comes back, less 7 for two
  // bottles of milk and 20 for the gift card, so 102.70 goes to the member's card. Third row:
  // toothbrushes for 9.90 less the gift card of 20 make -10.10, and with 3.50 for the milk the
  // customer pays 13.60.
  const before = books('TH0015');
  const call = exchangeOf({ salesNo: 'TH0015', ...given });
  // Built before `call` is sent, and with a request id of its own; with the same id it could pass
  // for a repetition. It wants everything back, so it is refused for goods already returned, or
  // for more than is left.
  const late = exchangeOf({ salesNo: 'TH0015', units: [1, 2], taken: [[MILK, 1]], requestId: 'x2' });
  const { salesNo } = ask(call)!;
  // Sending the same request twice gives the same document, and the empty `others` below shows
  // that no second bill was made.
  expect(ask(call)?.salesNo).toBe(salesNo);
  const after = books('TH0015');
  const [bill, ...others] = bills(true, 'TH0015');
  expect(others).toEqual([]);
  // Compared as one object, so a way of payment that nobody expected fails the test as well as a
  // wrong amount.
  expect({
    left: after.left,
    stock: after.stock.map((units, place) => units - before.stock[place]!),
    points: after.points - before.points,
    given: after.given - before.given,
    card: after.card - before.card,
    sale: Object.fromEntries(payLines(salesNo)),
    refund: Object.fromEntries(payLines(bill!.refundSalesId)),
  }).toEqual(expected);
  // Another till has had the sale on its screen meanwhile.
  expect(refusal(late)).toMatch(/已全部退货|超过可退数量/);
  expect(books('TH0015')).toEqual(after);
});

test('an exchange that gives more than was paid is refused, and nothing of it stays', () => {
  const before = books('TH0001');
  // Units to give back, by line of the sale. `all` is everything TH0001 sold, so the limit on the
  // refund is tried for a part and for the whole, each with 0.01 too much.
  const [milk, all] = [
    [2, 0, 0, 0],
    [6, 3, 2, 1],
  ] as const;
  const exchange = { taken: [[APPLE, 1]] as [string, number][] };
  for (const [given, reason] of [
    [{ units: [...milk], tooMuch: 0.01 }, '退款金额大于退货商品金额'],
    [{ units: [...all], tooMuch: 0.01 }, '退款金额大于退货商品金额'],
    [{ units: [7] }, '退货数量超过可退数量'],
    [{ units: [0.5] }, '退货数量不正确'],
    [{ units: [] }, '没有可退的商品'],
    // The old goods are back on the shelf by then.
    [{ units: [...milk], payWay: 'card_pay' }, '该支付方式不能退款'],
    [{ units: [...milk], payWay: 'wxpay' }, '该支付方式不能退款'],
  ] as const)
    expect(refusal(exchangeOf({ ...exchange, ...given, units: [...given.units] }))).toContain(reason);
  // One comparison after all seven refusals is enough, since anything that one of them had left
  // behind would still show here.
  expect(books('TH0001')).toEqual(before);
  expect(bills(true, 'TH0001')).toEqual([]);
});

/** The phone was asked for the difference, and the till knows nothing more. */
function unpaid(code?: string) {
  // Two bottles of milk, 7.00, for two apples, 7.96: the phone is asked for 0.96.
  const saved = ask(exchangeOf({ units: [2], taken: [[APPLE, 2]], payWay: 'wxpay' }))!;
  // With a code the customer does pay, but the result isn't booked, so the bill still counts as
  // open.
  if (code) scan(saved, code).pay();
  return { saved, bill: bills(false, 'TH0001')[0]! };
}

/**
 * Tells the shop which payment belongs to the sale, which finishes the exchange. The cast is
 * needed because the arguments are a plain list.
 */
const book = (salesNo: string, tradeId: string) =>
  [
    GOODS,
    'updateSalesPayParam',
    '',
    salesNo,
    '',
    tradeId,
    '',
    'exchange',
    '订单支付',
    toJson({}),
    '',
  ] as unknown as BackendCall<typeof GOODS, 'updateSalesPayParam'>;

/**
 * Sends both halves back as the backend gave them, with cash as the new way of payment. The
 * details are fetched anew on each call, so a second one can be built even after the bill is paid.
 */
function payInCash({ exchangeNo }: { exchangeNo: string }, requestId: string) {
  const detail = ask([EXCHANGES, 'queryGoodsSalesRefundExchangeDetailList', exchangeNo])!;
  const { goodsSales, goodsRefund, goodsSalesDetailList, refundSalesDetailList } = detail;
  return [
    EXCHANGES,
    'repeatSettlementRefundExchangeSales',
    requestId,
    toJson({}),
    toJson(goodsSales),
    toJson(goodsRefund),
    'cash',
    false,
    '',
    '',
    '',
    '',
    '',
    'false',
    toJson(goodsSalesDetailList),
    toJson(refundSalesDetailList),
  ] as unknown as BackendCall<typeof EXCHANGES, 'repeatSettlementRefundExchangeSales'>;
}

// The new sale and the refund are each missing from the list of unpaid sales, and cancelling
// either is refused with a hint at the exchange records, where the bill can be dealt with as a
// whole.
test('while an exchange is unpaid its old sale waits for it, and nobody can pay or give up one half alone', () => {
  const { left } = books('TH0001');
  const { saved, bill } = unpaid();
  // Who wants to exchange its goods once more has to learn of the bill.
  expect(books('TH0001').left).toEqual(left);
  expect(ask([EXCHANGES, 'checkGoodsSalesRefundExchangeStatus', 'TH0001'])).toEqual({
    orderFlag: 'fail',
    exchangeNo: bill.exchangeNo,
  });
  expect(refusal([GOODS, 'validReturnSalesOrder', 'TH0001', 'some', 'refund'])).toContain('支付异常');
  const sales = ask([
    GOODS,
    'queryGoodsSalesInfoList',
    false,
    '',
    '',
    '',
    '',
    '',
    '',
    0,
    2000,
    '',
    true,
    'false',
  ])!.goodssales.map(({ salesNo }) => salesNo);
  expect(sales).not.toContain(saved.salesNo);
  expect(sales).not.toContain(bill.refundSalesId);
  expect(refusal([GOODS, 'cancelSettlementSalesNoPay', saved.salesNo])).toContain('退换货记录');
  expect(refusal([GOODS, 'cancelRefundSettlementSalesNoPay', bill.refundSalesId])).toContain('退换货记录');
  expect(ask([GOODS, 'checkGoodsSalesDetailNum', bill.refundSalesId])).toBe(true);
});

const PAID_CODE = '134567890123456700';

// Each row has a name, the code with which the phone pays, if it does, and the steps that finish
// the open exchange.
test.each<[string, string | undefined, (open: ReturnType<typeof unpaid>) => void]>([
  [
    'its payment was found',
    PAID_CODE,
    ({ saved, bill }) => {
      // The money has arrived although the bill is still open, so giving it up now would lose the
      // payment.
      expect(refusal([EXCHANGES, 'cancelSettlementRefundExchangeSales', bill.exchangeNo])).toContain(
        '已支付',
      );
      const { trxid } = scan(saved, PAID_CODE).query();
      // Booking the same payment twice must do no harm; the checks after it would show a second
      // one.
      for (let times = 0; times < 2; times++) ask(book(saved.salesNo, trxid!));
    },
  ],
  [
    'it is paid in cash',
    undefined,
    ({ bill }) => {
      const call = payInCash(bill, 'again');
      expect(ask(call)).toEqual({ salesDate: bill.exchangeDate });
      expect(ask(call)).toEqual({ salesDate: bill.exchangeDate });
      // The repetition above has the same request id and gets the same answer. A new id is a new
      // attempt to pay, and is refused.
      expect(refusal(payInCash(bill, 'another'))).toBe('单据已支付完成');
    },
  ],
])('%s: both halves end once, as if it had been paid at once', (_, code, end) => {
  const before = books('TH0001');
  const open = unpaid(code);
  end(open);
  const { refundSalesId, goodsSalesId, exchangeDifference } = bills(true, 'TH0001')[0]!;
  const [way] = payLines(goodsSalesId);
  // Only the amount of the first payment is compared, 0.96, because the way of payment differs
  // between the rows.
  expect([exchangeDifference, way![1]]).toEqual([9600, 9600]);
  expect(payLines(refundSalesId)).toEqual([['exchange_pay', -70000]]);
  const { stock, left } = books('TH0001');
  // In the order of `books`: rice untouched, two bottles of milk back, two apples gone.
  expect(stock.map((units, place) => units - before.stock[place]!)).toEqual([0, 2, -2]);
  expect(left).toEqual([4, 3, 2, 1]);
  expect(bills(false, 'TH0001')).toEqual([]);
  expect(refusal([GOODS, 'validReturnSalesOrder', 'TH0001', 'some', 'refund'])).toBeUndefined();
});

test('given up, an exchange has never been', () => {
  const before = books('TH0001');
  const { bill } = unpaid();
  // Without this line the test would also pass if an unpaid exchange changed nothing at all.
  expect(books('TH0001')).not.toEqual(before);
  ask([EXCHANGES, 'cancelSettlementRefundExchangeSales', bill.exchangeNo]);
  expect(refusal([EXCHANGES, 'cancelSettlementRefundExchangeSales', bill.exchangeNo])).toBe('单据已取消');
  expect(books('TH0001')).toEqual(before);
  expect([...bills(false, 'TH0001'), ...bills(true, 'TH0001')]).toEqual([]);
  expect(ask([EXCHANGES, 'checkGoodsSalesRefundExchangeStatus', 'TH0001'])?.orderFlag).toBe('success');
  // All six bottles can be exchanged again. The new request id keeps this from being taken for the
  // exchange that was given up.
  expect(ask(exchangeOf({ units: [6], taken: [[MILK, 6]], requestId: 'x2' }))).toBeTruthy();
});

test('a shift counts the money that changed hands, and not what the old goods paid', () => {
  // The shift has to be open before the exchanges, or they would not be counted in it. Together
  // they give back the six bottles that TH0001 has.
  const shift = ask([SHIFTS, 'initCurrentGoodsShiftCycle'])!;
  // Of 7 yuan for two bottles of milk 0.96 are missing, 3.02 are left over, and nothing is.
  ask(exchangeOf({ units: [2], taken: [[APPLE, 2]], requestId: 'in' }));
  ask(exchangeOf({ units: [2], taken: [[APPLE, 1]], requestId: 'out' }));
  ask(exchangeOf({ units: [2], taken: [[MILK, 2]], requestId: 'even' }));
  // The even exchange counts on neither side, and the 7 yuan that the old goods pay each time
  // appear nowhere: just 0.96 came in and 3.02 went out.
  expect(ask([SHIFTS, 'collectCycleChargesRefundsNum', shift.id])).toEqual({
    paymentsCount: 1,
    paymentsSum: 9600,
    refundsCount: 1,
    refundsSum: 30200,
  });
});
