/*
 * Checks first how `sharedOver` splits a discount over lines, then what becomes of an agreed sum
 * in a real payment against the fixture's store. Sums are in units of a ten-thousandth of a yuan,
 * so 100 is one fen. An agreement replaces the open dialog, so the tests go on with the new one.
 * What was sold is read back from the store's database, not from the cart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS, MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import type { Authoriser } from '@/global/authorisation';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { dueNow } from '@/view/pay/received-money';
import { settlePayment } from '@/view/pay/settle-payment';
import { changePayType } from '@/view/pay/ways/pay-way-choice';
import type { SalesGoodsLine } from '../sale-state';
import { agreeOn, beginBargaining, sharedOver } from './bargain-rounding';
import { confirmBrandCoupon, queryAllocateShoppingCoupons } from './brand-coupons';
import { openCheckout, setParameters } from './checkout-fixture';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

type Goods = [yuan: number, units: number, more?: Partial<SalesGoodsLine>];
/**
 * A coupon of 50000 covers a line of 5 yuan: nothing of its own cost is left, so it gets no share.
 */
const coupon = (money: number) => ({ inTicketFlag: true, shareTicketMoney: money });

// The expected numbers are per unit, not per line. With 1000 to give over lines of 30000 and
// 10000, the first takes 750, rounded to 800, or 267 for each of its 3 units; the last takes the
// remaining 200.
test.each<[string, Goods[], number, number[] | string]>([
  [
    'equal lines, the last bears the rest',
    [
      [1, 1],
      [1, 1],
      [1, 1],
    ],
    0.1,
    [300, 300, 400],
  ],
  ['units bear whole money units', [[5, 3]], 0.1, [333]],
  [
    'gifts bear nothing',
    [
      [0, 1],
      [2, 1],
    ],
    1,
    [10000],
  ],
  [
    'nor does what coupons have paid',
    [
      [5, 1, coupon(50000)],
      [2, 1],
    ],
    1,
    [10000],
  ],
  [
    'no line gives more than it costs',
    [
      [9.99, 1],
      [9.99, 1],
      [0.01, 1],
    ],
    19.98,
    [99900, 99900, 0],
  ],
  [
    'what the last can’t bear goes to the others',
    [
      [5, 1],
      [5, 1],
      [0.01, 1],
    ],
    0.05,
    [200, 200, 100],
  ],
  [
    'all is given away',
    [
      [3.33, 3],
      [0.05, 7],
    ],
    10.34,
    [33300, 500],
  ],
  [
    'the last line gives whole fen, whatever the units of the others leave',
    [
      [1, 3],
      [1, 1],
    ],
    0.1,
    [267, 200],
  ],
  [
    'no line becomes dearer',
    [
      [1, 6],
      [1, 6],
      [1, 6],
      [1, 6],
    ],
    0.02,
    [17, 17, 0, 0],
  ],
  ['a cart of gifts', [[0, 1]], 1, '没有可以抹零的商品！'],
  ['more than the goods cost', [[2, 1, coupon(15000)]], 1, '商品最多可抹零0.50元'],
])('%s', (_, goods, yuan, given) => {
  const lines = goods.map(([price, salesNumber, more]) => ({
    dealPrice: Math.round(price * 10000),
    salesNumber,
    ...more,
  }));
  const shared = sharedOver(lines as SalesGoodsLine[], Math.round(yuan * 10000));
  if (typeof shared !== 'string') {
    const whole = shared.reduce((sum, { share }) => sum + share, 0);
    // The shares are checked here because the units can't prove them: 3 units at 333 make 999, not
    // 1000.
    expect([whole, shared.map(({ share }) => share % 100)]).toEqual([yuan * 10000, shared.map(() => 0)]);
  }
  expect(typeof shared === 'string' ? shared : shared.map(({ perUnit }) => perUnit)).toEqual(given);
});

const manager: Authoriser = { id: 'op-9001', sms: null };
const brand = {
  type: 'brand_coupon',
  name: '品牌券',
  ext2: 'parents',
  child: [{ key: 'daily', name: '日用' }],
};
let till: ReturnType<typeof openCheckout>;

// Runs before the table's cases too, although they stand above it.
beforeEach(() => {
  till = openCheckout();
  setParameters({ zeroDiscountEnable: 'true', 'pos.discount.price': 'true', posSingleGainslossMoney: '5' });
  app.shopPayWays.push({ ...app.shopPayWays[0]!, ...brand });
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000013']) ?? null;
  const goods = ['6999020200030', '1184'].map((code, place) => {
    const call = [GOODS, 'queryGoodsByCondition', code, 'true', '', ''] as const;
    const [found] = ask(call)!;
    // One unit of the first goods and three of the second: 100000 and 300000, which the totals set
    // by hand below have to match.
    const salesNumber = place * 2 + 1;
    return { ...found!, salesNumber, dealPrice: 100000, totalPrice: 100000 * salesNumber };
  });
  till.sale.salesGoodsList = goods;
  Object.assign(till.sale.totals, { totalPrice: 400000, totalCount: 4 });
});
afterEach(() => till.close());

/** Agrees on a sum under the manager's right; the payment that goes on with it. */
function agree(sum: number): PayDialog {
  // `agreeOn` opens another dialog when it succeeds, so `pay` is out of date afterwards and the
  // current one is fetched again.
  const pay = currentPayDialog()!;
  expect(agreeOn(till.sale, pay, beginBargaining(till.sale, pay, manager)!, sum, '老顾客')).toBeNull();
  return currentPayDialog()!;
}

const sentLines = () =>
  till.read((db) =>
    (db.prepare('select linesJson from sale').pluck().all() as string[]).map((json) => JSON.parse(json)),
  );

test('the sum holds for one payment; a save without an answer is repeated with the same prices', async () => {
  till.openDialog();
  agree(391000);
  // The second sum replaces the first: both are taken off the full 400000, because the new dialog
  // gets the same payable.
  expect(dueNow(agree(389900)).stillDue).toBe(389900);
  closePayDialog();
  expect(dueNow(till.openDialog()).stillDue).toBe(400000);

  agree(389900);
  // The store keeps the sale but its answer doesn't arrive, so one sale is stored already before
  // the payment is settled again.
  till.faults.settlementSales = 'answerLost';
  await settlePayment(currentPayDialog()!);
  const first = sentLines();
  closePayDialog();
  till.settle();
  await vi.waitFor(() => expect(currentPayDialog()).toBeNull());
  expect(sentLines()).toEqual(first);
  expect(first).toHaveLength(1);
  // Line totals are summed, not unit prices: of the 10100 given, 2500 fall to the first line and
  // 7600 to the second, which 3 units at 2533 would miss by one.
  const total = first[0].reduce((sum: number, line: SalesGoodsLine) => sum + line.totalPrice, 0);
  expect([total, till.stored()[0]!.figures[0]]).toEqual([389900, 389900]);
  expect(first[0][0]).toMatchObject({ exField17: '老顾客', zDiscountUserId: 'op-9001' });
  expect(till.sale.salesGoodsList).toEqual([]);
});

// The limit of 5 yuan is 50000. A sum of 349900 would give away 50100, one fen too many.
test.each<[string, number | '', string]>([
  ['more than one sale may give', 349900, '抹零金额不能大于最大可抹零金额！'],
  ['nothing typed', '', '请输入抹零后金额'],
])('%s is refused, and the payment goes on as it was', (_, sum, refusal) => {
  const pay = till.openDialog();
  expect(agreeOn(till.sale, pay, beginBargaining(till.sale, pay, null)!, sum, '')).toBe(refusal);
  expect([currentPayDialog(), dueNow(pay).stillDue]).toEqual([pay, 400000]);
});

test('a brand’s coupon pays for its goods alone; a refusal or another sum leaves no trace of it', async () => {
  const pay = till.openDialog();
  const way = app.shopPayWays.at(-1)!;
  // The fault strikes one call only; the same query right after it finds the coupon.
  till.faults.queryAllocateShoppingCoupons = 'refused';
  expect(queryAllocateShoppingCoupons(till.sale, pay, 'daily')).toBe('库存服务忙');
  const [found] = queryAllocateShoppingCoupons(till.sale, pay, 'daily') as { couponAmount: number }[];
  expect(confirmBrandCoupon(pay, way, 'daily', { ...found, allocationDetails: [] } as never)).toBe(
    '当前品牌券分摊数据不存在',
  );
  expect(pay.state.paytype).toBe('cash');

  expect(confirmBrandCoupon(pay, way, 'daily', found as never)).toBeNull();
  expect(pay.state.payMoney).toEqual({ brand_coupon: 100000 });
  // The coupon was reckoned on the old price of 100000, so the new dialog starts without it and it
  // has to be queried again. A quarter of the 10000 given falls to its goods, which leaves 97500
  // for it to pay.
  expect(agree(390000).state.payMoney).toEqual({});

  const again = currentPayDialog()!;
  const [cheaper] = queryAllocateShoppingCoupons(till.sale, again, 'daily') as never[];
  confirmBrandCoupon(again, way, 'daily', cheaper);
  changePayType(again, app.shopPayWays[0]!);
  await settlePayment(again);
  // Checked before the stored sale, so that a refusal shows up with its own text.
  expect(messageBoxes).toEqual([]);
  expect(till.stored()[0]!.paid).toEqual([
    ['brand_coupon', 97500],
    ['cash', 292500],
  ]);
  const [shampoo, apples] = sentLines()[0];
  expect(shampoo.goodsSalesPayDetailList).toMatchObject([{ payMoney: 97500, info4: 'PPQ10001' }]);
  expect(apples.goodsSalesPayDetailList).toBeUndefined();
});
