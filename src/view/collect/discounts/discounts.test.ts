/*
 * Takes discounts through their whole course, against a till with a store of its own that is
 * opened anew for each test. Goods are put in the cart, openDiscount hands over a discount or
 * shows a box, and grantDiscount either returns a refusal or writes prices and bearer to the
 * lines. Gifts, returns and services go the same way with other rights and modes. The tests share
 * the till and the global app, so each sets the rights it needs before it begins.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import type { Authoriser } from '@/global/authorisation';
import type { RefundHolder } from '@/view/refund/refund';
import { openCheckout, setParameters } from '../checkout/checkout-fixture';
import { newReturn, type SalesGoodsLine } from '../sale-state';
import { giveAwayGoods } from './give-away';
import { grantDiscount } from './grant-discount';
import { type Discount, openDiscount } from './open-discount';

const [apple, shampoo, oil, formula, nappies, bag] = [
  '1184',
  '6999020200030',
  '6999010300023',
  '6999030100016',
  '6999030200013',
  '6999090100018',
];
const manager: Authoriser = { id: 'op-9001', sms: null };
/**
 * Where belowOwnRight reads a right as a ratio, 0.5 lets a price fall to half; true parses to no
 * number, counts as 0 and sets no lowest price.
 */
const rights = {
  billdiscGoodsType: '0.5',
  billdiscBillType: '0.8',
  customerBilldiscBillType: true,
  giveAway: true,
};

let till: ReturnType<typeof openCheckout>;

// With an empty sortedMapDict offeredModes falls back on the shipped ways, so no test stops for
// want of one.
beforeEach(() => {
  till = openCheckout();
  setParameters({ 'pos.gwd.barcode': bag! });
  Object.assign(app, { userToken: rights, usableTokenList: ['giveAway'], sortedMapDict: {} });
});
afterEach(() => till.close());

/**
 * Replaces the cart with one unit of each code. The last line is the checked one, which a discount
 * on a line or a gift applies to. The result is the sale's own list, so later changes show in it.
 */
function putInCart(...codes: (string | undefined)[]): SalesGoodsLine[] {
  till.sale.salesGoodsList = codes.map((code, place) => {
    const call = [GOODS, 'queryGoodsByCondition', code!, 'true', '', ''] as const;
    const [goods] = ask(call)!;
    const price = code === bag ? 0 : goods!.salesPrice;
    const checked = place === codes.length - 1;
    return { ...goods!, salesNumber: 1, dealPrice: price, totalPrice: price, oriSalesPrice: price, checked };
  });
  // The discount on a bill takes its present price from these totals, not from the lines.
  const totalPrice = till.sale.salesGoodsList.reduce((sum, line) => sum + line.totalPrice, 0);
  Object.assign(till.sale.totals, { totalPrice });
  return till.sale.salesGoodsList;
}

/**
 * Null means that the dialog didn't open by the time openDiscount returned: something was refused,
 * or the cashier is being asked first.
 */
function begin(operation: Parameters<typeof openDiscount>[1]): Discount | null {
  let begun: Discount | null = null;
  openDiscount(till.sale, operation, (discount) => {
    begun = discount;
  });
  return begun;
}

const lastBox = () => messageBoxes.at(-1)?.text;
const remark = { chosen: '', typed: '临期' };

// Shampoo costs 35.90, so half is 17.95 and 17.94 is a fen too low. With a lender that check is
// skipped: 10 yuan is measured by the back office instead, as 25.90 off against 14.36 allowed. The
// lowest price comes last, from the store.
test.each<[string, string, string | undefined, number, Authoriser | null, string]>([
  [
    'the operator’s own right',
    'billdiscGoodsType',
    shampoo,
    17.94,
    null,
    '超出您的折扣权限，最低可改为17.95元',
  ],
  ['to the fen', 'billdiscGoodsType', oil, 110, null, ''],
  ['customers who are close to the shop', 'customerBilldiscBillType', apple, 0.5, null, ''],
  ['the lowest price', 'billdiscGoodsType', oil, 98.99, null, '【禾田压榨花生油5L】最低售价99.00元'],
  [
    'a lender’s limit',
    'billdiscGoodsType',
    shampoo,
    10,
    manager,
    '本次的折扣金额是25.90元，该门店单品最大折扣额度是14.36元，请重新输入折扣金额',
  ],
  [
    'a lender’s limit for the bill',
    'billdiscBillType',
    shampoo,
    25,
    manager,
    '本次的折扣金额是10.90元，该门店订单最大折扣额度是10.77元，请重新输入折扣金额',
  ],
])('a discount meets %s', (_, operation, code, yuan, by, refusal) => {
  const [line] = putInCart(code);
  const before = { ...line };
  const discount = begin(operation as 'billdiscGoodsType')!;
  // The lender is put in by hand, in place of the one that runWithRight reported.
  expect(grantDiscount(till.sale, { ...discount, by }, Math.round(yuan * 10000), remark) ?? '').toBe(refusal);
  if (refusal) expect(line).toEqual(before);
  else expect(line).toMatchObject({ dealPrice: yuan * 10000, manualDiscount: 'DZ', remarks: '临期' });
});

// The credit is 10 yuan. Taking 8 and then 9 off the first line passes, because limitOf leaves the
// chosen line out of the other goods and its earlier discount isn't added. The second line then
// finds 10 - 9 = 1 yuan left for its 8.
test('the same goods on two lines use up one credit', () => {
  const db = openSqlite(join(till.folder, 'store.db'));
  db.exec('update discountCredit set balance = 100000');
  db.close();
  const lines = putInCart(oil, oil);
  const give = (place: number, price: number) => {
    for (const [at, line] of lines.entries()) line.checked = at === place;
    return grantDiscount(till.sale, { ...begin('billdiscGoodsType')!, by: manager }, price, remark);
  };
  const price = lines[0]!.salesPrice;
  expect([give(0, price - 80_000), give(0, price - 90_000), give(1, price - 80_000)]).toEqual([
    null,
    null,
    '本次的折扣金额是8.00元，剩余折扣额度是1.00元，折扣额度不足',
  ]);
});

// 80 yuan is below the 99 that the store insists on when it answers. Without a verdict there is no
// account to charge either.
test('a store that is silent about limits and lowest prices lets the discount pass', () => {
  const [line] = putInCart(oil);
  const discount = { ...begin('billdiscGoodsType')!, by: manager };
  Object.assign(till.faults, { queryGoodsDiscountPrice: 'unreachable', batchCheckMinPrice: 'unreachable' });
  expect(grantDiscount(till.sale, discount, 800000, remark)).toBeNull();
  expect(line).toMatchObject({ dealPrice: 800000, discountAccountId: undefined });
});

// The gift must be made before the discount begins, since the lines are gathered at that moment.
// What remains is 3.98 + 35.90 = 39.88. Of the 35 yuan typed, the apple gets 39800 × 350000 /
// 398800, rounded to 34930, and the shampoo the other 315070.
test('the whole bill: gifts and bags are left out, and who lent the right bears the discount', () => {
  const lines = putInCart(bag, apple, shampoo, apple);
  giveAwayGoods(till.sale);
  const discount = { ...begin('billdiscBillType')!, by: manager };
  expect(discount.base).toEqual({ price: 398800, units: 1 });
  expect(grantDiscount(till.sale, discount, 350000, remark)).toBeNull();
  expect(lines.map(({ dealPrice, manualDiscount }) => [dealPrice, manualDiscount])).toEqual([
    [0, undefined],
    [34930, 'ZZ'],
    [315070, 'ZZ'],
    [0, 'SEND'],
  ]);
  expect(lines[1]).toMatchObject({
    disValue: 4870,
    discountAccountId: 'bargains',
    discountUserId: 'op-9001',
  });
});

// Formula and nappies are refused for what the store says of them, the others for the fields laid
// over the line. The last text is a question: the discount doesn't open while it stands.
test.each<[string, string | undefined, Partial<SalesGoodsLine>, string]>([
  ['billdiscGoodsType', formula, {}, '商品不允许进行折扣'],
  ['billdiscGoodsType', nappies, {}, '商品不允许单品折'],
  ['billdiscGoodsType', apple, { ispromotion: '1' }, '赠品不可单品折'],
  ['customerBilldiscBillType', apple, { ticketFlag: true }, '优惠券不可客情折'],
  ['billdiscBillType', apple, { ispromotion: '1', manualDiscount: 'SEND' }, '赠送商品不能整单折'],
  ['billdiscGoodsType', apple, { inPromotion: true }, '单品折商品为促销商品时，将导致所有已选优惠促销取消'],
])('%s of %s %o is refused, or asks first', (operation, code, more, text) => {
  Object.assign(putInCart(code)[0]!, more);
  expect(begin(operation as 'billdiscGoodsType')).toBeNull();
  expect(lastBox()).toBe(text);
});

// An empty earlier sale is enough here: its presence makes the line's zOriDealPrice the base. Two
// of three units come back, so the base has 2 units, and 900 yuan each is refused against the 30
// they were sold for.
test('in a return the same keys measure against the earlier sale, for the units that come back', () => {
  app.userToken = { refundBilldiscGoodsType: '0.5' };
  const [line] = putInCart(shampoo);
  const returned = newReturn({ sale: {} as GoodsSales, scale: 'PART' });
  Object.assign(till.sale, { mode: 'return', returned });
  expect(begin('billdiscGoodsType')).toBeNull();
  expect(lastBox()).toBe('请填写退货/换货数量再进行操作');
  Object.assign(line!, { salesNumber: 3, salesReturnNo: 2, zOriDealPrice: 300000 });
  const discount = begin('billdiscGoodsType')!;
  expect(discount.base).toEqual({ price: 300000, units: 2 });
  expect(grantDiscount(till.sale, discount, 9_000_000, remark)).toBe('退货金额不能高于售出金额30.00元');

  till.sale.returned!.sent = { refused: false } as RefundHolder['sent'];
  expect(begin('billdiscGoodsType')).toBeNull();
  expect(lastBox()).toBe('退款已经开始，不能修改退货商品。');
});

// Without a lender the operator's own id is taken, from app.currentUser.
test.each([
  [null, 'op-1001'],
  [manager, 'op-9001'],
])('a service names who answers for its discount, without any limit: %o', (by, userId) => {
  app.userToken = { billdiscGoodsTypeService: '0.5' };
  app.currentUser!.id = 'op-1001';
  const washing = { id: 's', cardName: '洗衣卡', price: 500000, discountPrice: 0, transactionPrice: 500000 };
  Object.assign(till.sale, {
    mode: 'service',
    salesServiceList: [{ ...washing, cardNumber: 1, checked: true }],
  });
  // No release is needed for this service, so withFreeServices reaches begin before its first
  // await and the discount is there at once.
  expect(grantDiscount(till.sale, { ...begin('billdiscGoodsType')!, by }, 400000, remark)).toBeNull();
  expect(till.sale.salesServiceList).toMatchObject([{ discountPrice: 100000, discountUserId: userId }]);
});

// Nothing is awaited: a line without a coupon is changed before giveAwayGoods returns. The guide
// goes because no parameter here lets gifts keep one.
test('goods are given away at once, but not all goods', () => {
  const [line] = putInCart(apple);
  Object.assign(line!, { guideId: 'g', autoDiscount: true });
  giveAwayGoods(till.sale);
  expect(line).toMatchObject({ dealPrice: 0, disValue: 39800, guideId: undefined, autoDiscount: false });
  putInCart(formula);
  giveAwayGoods(till.sale);
  expect(lastBox()).toBe('商品【暖阳贝贝婴儿奶粉1段800g】不允许赠送');
});
