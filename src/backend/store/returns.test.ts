/*
 * Drives returns of goods through the backend's own calls and checks refusals, stock, split
 * payments, points and refunds over the payment provider. A test names a sale and the units to
 * take back; the helpers read the sale's lines from the store, work out the money and build the
 * settlement call. Building and sending are separate steps, so a test can send one call twice, or
 * build several before the first is answered. Tests that expect an end read it from answerTo,
 * while those that need the answer's data use ask. Amounts are ten thousand to the yuan, except
 * towards the provider, which counts in fen.
 */
import { expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import { GOODS, MEMBERS, PAYMENT } from '@/backend/contract/classes';
import type { PayQuery, PayRefund, ScanPayRequest } from '@/backend/contract/pay-ment';
import type { ReturnHeader, ReturnLine } from '@/backend/contract/returns';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, ask, type BackendCall } from '@/core/calls/backend';
import { APPLE, goodsOf, sell, useStore } from './testing/own-store';

useStore();

interface Return {
  salesNo: string;
  /** Units of each line. */
  units: number[];
  /**
   * One way by its name, or a record of amounts by way, which is sent as JSON.
   */
  payWay?: string | Record<string, unknown>;
  requestId?: string;
  /** Yuan that cash rounding adds, and that the customer gets beyond what is due. */
  rounding?: number;
  tooMuch?: number;
}

const toReturn = (salesNo: string) =>
  ask([GOODS, 'queryReturnGoodsSalesDetailBySalesNo', salesNo, '', 'some', 'refund'])!;

/**
 * Units belong to lines by place, and a place that the list doesn't reach counts as 0. So [2]
 * takes two of the first line, and [] leaves no line at all, which is the case "nothing".
 */
const lines = ({ salesNo, units }: Pick<Return, 'salesNo' | 'units'>): ReturnLine[] =>
  toReturn(salesNo)
    .goodssalesDetail.map((line, place) => ({ ...line, salesReturnNo: units[place] ?? 0 }))
    .filter(({ salesReturnNo }) => salesReturnNo > 0);

/**
 * Shared by the whole file, so that two requests built without an id of their own never count as
 * the same return.
 */
let requests = 0;
/** Sent as the till does. What it found before may be out of date by then. */
function request(given: Return, returned = lines(given)) {
  const { salesNo, payWay = 'cash', rounding = 0, tooMuch = 0, requestId = `r${++requests}` } = given;
  const due = returned.reduce((sum, line) => sum + line.dealPrice * line.salesReturnNo, 0);
  // Over several returns the rounding has to end where the sale did: 0.5 + 0.6 - 1.14 = -0.04,
  // just what 55.50 paid for goods of 55.54 leaves.
  const total = due + rounding * 10000;
  // Money that goes out is below zero, and duePay plus gainsLoss gives realPay. Three units at
  // 35000 with a rounding of 0.5 make -105000, -5000 and -110000. Only receivedMoney takes
  // tooMuch, so that it alone departs from realPay.
  const header: ReturnHeader = {
    salesNo,
    memberId: toReturn(salesNo)?.goodssales.memberId,
    duePay: -due,
    realPay: -total,
    gainsLoss: -rounding * 10000,
    discount: 0,
    receivedMoney: -total - tooMuch * 10000,
  };
  // The flag tells the backend whether the text beside it is a plain name or JSON with several
  // ways.
  const ways: [string, boolean] =
    typeof payWay === 'string' ? [payWay, false] : [JSON.stringify(payWay), true];
  // The cast goes through unknown, so the compiler checks neither order nor number of these
  // arguments; a change of the call must be carried over by hand. "PART" is sent even when the
  // request takes the last goods.
  return [
    GOODS,
    'refundSettlementSales',
    requestId,
    toJson(header),
    toJson(returned),
    ways[1],
    ways[0],
    'PART',
    '1',
  ] as unknown as BackendCall<typeof GOODS, 'refundSettlementSales'>;
}

const stock = (barCode: string) => goodsOf(barCode)[0]!.quantity;

/** TH0001: 6 milk, 3 apples, 2 packs of tissues, 1 seaweed for 55.54, of which 55.50 were paid in cash. */
test.each<[string, Return[], string | null]>([
  ['two units after two others', [1, 2, 3].map(() => ({ salesNo: 'TH0001', units: [2] })), null],
  ['more units than were sold', [{ salesNo: 'TH0001', units: [7] }], '退货数量超过可退数量'],
  [
    'more than an earlier return has left',
    [
      { salesNo: 'TH0001', units: [4] },
      { salesNo: 'TH0001', units: [3] },
    ],
    '退货数量超过可退数量',
  ],
  ['half a unit', [{ salesNo: 'TH0001', units: [0.5] }], '退货数量不正确'],
  ['nothing', [{ salesNo: 'TH0001', units: [] }], '没有可退的商品'],
  ['money that the goods didn’t cost', [{ salesNo: 'TH0001', units: [1], rounding: 1 }], '退款金额大于'],
  ['money that is kept back', [{ salesNo: 'TH0001', units: [1], rounding: -1 }], '退款金额小于应退金额'],
  [
    'the rest, which makes up for all that rounding has added before',
    [
      { salesNo: 'TH0001', units: [3], rounding: 0.5 },
      { salesNo: 'TH0001', units: [3], rounding: 0.6 },
      { salesNo: 'TH0001', units: [0, 3, 2, 1], rounding: -1.14 },
    ],
    null,
  ],
  ['more money out than is due', [{ salesNo: 'TH0001', units: [1], tooMuch: 0.2 }], '金额合计与应退金额不符'],
  ['money onto a gift card', [{ salesNo: 'TH0001', units: [1], payWay: 'card_pay' }], '不能退款'],
  [
    'the last goods, once all came back',
    [
      { salesNo: 'TH0011', units: [1] },
      { salesNo: 'TH0011', units: [1] },
    ],
    '已全部退货',
  ],
])('a return of %s', (_, returns, refusal) => {
  // Two tills may hold the same sale, so each knows only what was left before.
  const ends = returns.map((each) => request(each)).map((call) => answerTo(call));
  const answer = ends.at(-1)!;
  // Earlier returns must succeed, or a refusal at the end could have another cause than the one
  // under test.
  for (const earlier of ends.slice(0, -1)) expect(earlier.end).toBe('done');
  if (refusal) expect(answer).toMatchObject({ end: 'refused', info: expect.stringContaining(refusal) });
  else expect(answer.end).toBe('done');
});

test('sent twice it is one return: goods on the shelf, a document below zero that can be printed again', () => {
  const before = stock('6999010100043');
  // Kept and sent again as it is. Building it anew would count up the request id and make a second
  // return.
  const call = request({ salesNo: 'TH0001', units: [2, 1] });
  const { salesNo } = ask(call)!;
  expect(ask(call)?.salesNo).toBe(salesNo);
  // Two more, not four: the repeated call moved no goods.
  expect(stock('6999010100043')).toBe(before + 2);
  expect(toReturn('TH0001').goodssalesDetail.map(({ returnToltalNum }) => returnToltalNum)).toEqual([
    2, 1, 0, 0,
  ]);
  const { goodssales, goodssalesDetail } = ask([GOODS, 'createLastPrintData', '', ''])!;
  // Two units at 35000 and one at 39800 make 109800.
  expect(goodssales).toMatchObject({ salesNo, salesType: '2', realPay: -109800 });
  expect(goodssalesDetail.map(({ salesNumber, totalPrice }) => [salesNumber, totalPrice])).toEqual([
    [-2, -70000],
    [-1, -39800],
  ]);
  expect(ask([GOODS, 'queryGoodsSalesPay', salesNo])).toMatchObject([{ payWay: 'cash', payMoney: -109800 }]);
});

test('whatever comes back in whichever order, each payment gives back what it brought and no more', () => {
  // 48.80 in cash beside two payments of 100 yuan.
  const shares = (units: number[]) => {
    const returned = lines({ salesNo: 'TH0002', units });
    return ask([GOODS, 'queryGoodsSalesPayForRefund', 'TH0002', asItCame(returned), 'PART'])!.map(
      ({ payWay, payMoney }): [string, number] => [payWay, payMoney],
    );
  };
  // Holds one amount for each way, which is enough here because the three payments differ in
  // theirs.
  const map = (amounts: [string, number][]) =>
    Object.fromEntries(amounts.map(([way, money]) => [way, String(money)]));
  const [first, rest] = [[1], [1, 1]];
  const some = shares(first);
  expect(some.reduce((sum, [, money]) => sum + money, 0)).toBe(599000);
  ask(request({ salesNo: 'TH0002', units: first, payWay: map(some) }));
  // Asked only after the first return is posted, so that the split has to reckon with it: of
  // 2488000 paid, 599000 is gone and 1889000 remains.
  const others = shares(rest);
  expect(some.map(([way, money], place) => [way, money + others[place]![1]])).toEqual([
    ['unionpay', 1000000],
    ['transfer', 1000000],
    ['cash', 488000],
  ]);
});

test('in parts a sale gives back what was paid for it, without what a promotion took off', () => {
  const [apple] = goodsOf(APPLE);
  const [milk] = goodsOf('6999010100043');
  const covered = { inPromotion: true, inPromotionId: 'p01' };
  const cut = { goodsId: 'p01', id: 'p01', goodsName: '立减1元', ispromotion: '1', inPromotionId: 'p01' };
  // The shares 7733 and 2267 add up to the cut of 10000. A third of 7733 isn't a whole number of
  // fen, so prices of single apples have to be rounded without changing the sum.
  const cart = [
    { ...apple!, ...covered, salesNumber: 3, dealPrice: 39800, totalPrice: 119400, sharePromMoney: 7733 },
    { ...milk!, ...covered, salesNumber: 1, dealPrice: 35000, totalPrice: 35000, sharePromMoney: 2267 },
    { ...cut, salesPrice: 0, salesNumber: 1, dealPrice: -10000, totalPrice: -10000 },
  ];
  const info = { realPay: 144400, receivedMoney: 144400, duePay: 144400 };
  const { salesNo } = sell({ info, lines: cart });
  const whole = toReturn(salesNo).goodssalesDetail;
  // Gives back one unit at a time, three apples and one milk in four returns. Lines without a
  // price above zero, such as the cut itself, are passed over.
  const back = whole.flatMap(({ salesNumber, dealPrice }, place) =>
    Array.from({ length: dealPrice > 0 ? salesNumber : 0 }, () => {
      ask(request({ salesNo, units: whole.map((_, other) => Number(other === place)) }));
      return dealPrice;
    }),
  );
  expect(back).toHaveLength(4);
  // A hundred units are one fen, the smallest amount that can be paid out.
  expect(back.every((price) => price % 100 === 0)).toBe(true);
  expect(back.reduce((sum, price) => sum + price, 0)).toBe(info.realPay);
  const more = answerTo([GOODS, 'validReturnSalesOrder', salesNo, 'all', 'refund']);
  expect(more).toMatchObject({ end: 'refused', info: expect.stringContaining('已全部退货') });
});

test('a member gets his money and points back, and loses those that the goods had earned, in parts as at once', () => {
  const member = () => {
    const { balance, remainPointAmount } = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000013'])!;
    return [balance, remainPointAmount];
  };
  expect(member()).toEqual([1000000, 5000]);
  // Of 96 yuan 50 came from the card and 10 from points; the goods had earned 96 points.
  const part = { memberpay: [{ useMoney: 130000, realBalance: 130000 }], pointpay: '30000', cash: '170000' };
  const one = { salesNo: 'TH0003', units: [1], payWay: part };
  const points = (saved?: true) =>
    ask([GOODS, 'calculateGoodsPoints4Refund', 'TH0003', 'PART', 'm80000013', asItCame(lines(one)), saved])!;
  expect(points()).toEqual({ remainPointAmount: 5000, refundPointAmount: 33 });
  ask(request(one));
  // The 30000 paid in points came back as 300, but the 33 that the goods had earned are still
  // shown apart: 5000 + 300 - 33 gives the 5267 below.
  expect(points(true)).toEqual({ remainPointAmount: 5300, refundPointAmount: 33 });
  expect(member()).toEqual([1130000, 5267]);
  const rest = { memberpay: [{ useMoney: 370000, realBalance: 370000 }], pointpay: '70000', cash: '190000' };
  ask(request({ salesNo: 'TH0003', units: [1, 1], payWay: rest }));
  // The second part adds 700 points and takes 63, so both together come to 1000 and 96.
  expect(member()).toEqual([1500000, 5000 + 1000 - 96]);
});

/**
 * The amount is in fen: 2100 here stands for 210000 in the store.
 */
const giveBack = (refundNo: string, tradeId: string, fen: number) =>
  ask([
    PAYMENT,
    'refund',
    toJson({ salesRefundOrderNo: refundNo, oldtrxid: tradeId, trxamt: fen } as PayRefund),
  ])!;

test('while money over the provider is open nothing else of the sale comes back', () => {
  const payWay = 'alipay';
  const { salesNo, paySeqWay } = ask(request({ salesNo: 'TH0007', units: [6], payWay }))!;
  const valid = () => answerTo([GOODS, 'validReturnSalesOrder', 'TH0007', 'some', 'refund']);
  const book = [
    GOODS,
    'updateSalesPayParam',
    toJson(paySeqWay),
    salesNo,
    '',
    'T1',
    payWay,
    'refund',
    '退款订单',
    toJson({}),
    '',
  ] as unknown as BackendCall<typeof GOODS, 'updateSalesPayParam'>;
  // The refusal names the open return, not the sale that was asked about.
  expect(valid()).toMatchObject({ end: 'refused', data: { errorCode: '202402211506', salesId: salesNo } });
  // The store doesn't take the till's word: the provider must have the refund before it can be
  // booked.
  expect(answerTo(book)).toMatchObject({ end: 'refused', info: '支付平台没有该笔退款' });

  const [paid] = ask([GOODS, 'queryGoodsSalesPayForRefund', 'TH0007', asItCame([]), 'PART'])!;
  const tradeId = paid!.info2!;
  expect(giveBack(salesNo, tradeId, 4201)).toMatchObject({ errmsg: '退款金额超过可退金额' });
  // The same refund number works after the refusal above, so a refused attempt doesn't use it up.
  expect(giveBack(salesNo, tradeId, 2100)).toMatchObject({ trxstatus: '0000', actualAmount: 2100 });
  // Booking twice must do no harm, as a till may repeat what it has told.
  for (let told = 0; told < 2; told++) expect(answerTo(book).end).toBe('done');
  expect(valid().end).toBe('done');
});

test.each([
  ['94', '2008', '0000'],
  ['95', '3050', '1001'],
])('a customer’s code that ends in %s says how his refund fares', (ending, atOnce, later) => {
  const charge = {
    reqsn: 'D1',
    payId: 'p1',
    payWay: 'wxpay',
    trxamt: 500,
    authcode: `1300000000000000${ending}`,
  };
  const { trxid } = ask([PAYMENT, 'scanpay', toJson(charge as ScanPayRequest)])!;
  expect(giveBack('R1', trxid!, 500).trxstatus).toBe(atOnce);
  // Looked up by the refund's own number, not by that of the charge.
  expect(ask([PAYMENT, 'queryManyRefund', toJson({ reqsn: 'R1' } as PayQuery)])?.trxstatus).toBe(later);
});
