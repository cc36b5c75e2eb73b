// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { app } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { answering } from '@/core/screen/message-boxes-fixture';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { settlePayment } from '@/view/pay/settle-payment';
import { clearTr } from '../cart/cart-editing';
import { autoManage, automaticPrices } from '../cart/line-pricing';
import { selectGoodsfunction } from '../goods/goods-entry';
import { addSeveral, findSeveral } from '../goods/several-goods';
import { openFollowedCart } from '../member/member-fixture';
import { releaseOrder } from '../modes/released-order';
import { newReturn, type Sale, type SalesGoodsLine } from '../sale-state';
import { addSmgGoods } from './add-order';
import { returnGoodsSalesListMiddleSmgId } from './orders-in-cart';

/**
 * Both are replaced before each test. `sale` is the very object that the cashier works on, so the
 * tests see changes made in place, and what a failed scan puts back.
 */
let shop: ReturnType<typeof openFollowedCart>;
let sale: Sale;

beforeEach(() => {
  shop = openFollowedCart();
  sale = shop.sale;
  app.userToken = { settlementSales: true };
  Object.assign(app.currentUser!, { officeId: 'shop-1001' });
});
afterEach(() => {
  shop.close();
});

/** Adds an order, and gives the texts of the boxes that came, each answered with its main button. */
async function add(code: string, answer: 'confirm' | 'cancel' = 'confirm'): Promise<string[]> {
  // addSmgGoods gives no result of its own, so the tests judge it by the boxes and by the state of
  // cart and member.
  const [, texts] = await answering(addSmgGoods(shop.cashier, code), answer);
  return texts;
}

/**
 * Prices are held in ten-thousandths of a yuan: 19000 reads as 1.9.
 */
const cart = () =>
  sale.salesGoodsList.map((line) => `${line.goodsName} ${line.salesNumber}×${line.dealPrice / 10000}`);
/**
 * Read from the store's database, so it shows what the store has settled and not what the till
 * believes.
 */
const settled = () =>
  shop.read((db) => db.prepare('select id from scanToBuyOrder where settled = 1').pluck().all());
const water = '6999010100012';
const ofOthers = '该扫码购订单属于其他顾客，购物车中现有的商品将被清除，需要保留时请先挂单。';

// Nobody is served yet, so the goods already scanned become those of the order's customer, and no
// box asks about them.
test('an order brings its member, its guide and the promised prices into the cart that was begun', async () => {
  await shop.scan(water);
  expect(await add('SMG0001')).toEqual([]);
  expect(cart()).toEqual([
    '晨溪饮用天然水550ml 1×1.9',
    '青柠家洗衣液3kg 1×35',
    '云朵抽纸3层100抽 3×4.6',
    '晨溪酸奶原味100g（促销装） 2×2.4',
  ]);
  expect([app.msMember?.name, sale.guide.inputStaff]).toEqual(['陈静', '[2001]孙丽']);
  // The marks on the lines give the order away. The refusal comes before anything is added, so the
  // count stays 1 + 1 + 3 + 2 = 7.
  expect(await add('SMG0001')).toEqual(['该扫码购订单已添加']);
  expect(sale.totals.totalCount).toBe(7);
});

// The cases leave `joins` at different points: at the query, at the check of the order, at the
// question about the other shop, and at the one about replacing the cart. None of them may have
// touched the sale by then.
test.each([
  ['a promised price of another shop', 'SMG0004', ['有议价商品，不允许跨门店结算']],
  ['a promised price of yesterday', 'SMG0005', ['有议价商品，订单已过期，请重新下单']],
  [
    'another shop’s, which the cashier declines',
    'SMG0003',
    ['非在本门店扫码添加的商品，是否切换到本门店后继续添加'],
  ],
  ['another customer’s, whose goods shall not go', 'SMG0002', [ofOthers]],
  ['unknown to the store', 'SMG9999', ['未能查询扫码购订单：没有该扫码购订单']],
])('a refused order leaves the cart, its member and his promotions alone: %s', async (_, code, texts) => {
  shop.serve('80000001');
  await shop.scan(water);
  Object.assign(sale.salesGoodsList[0]!, { inPromotion: true });
  // Lets the watchers finish first; what they change because of the setup would otherwise look
  // like the work of the refused order.
  await nextTick();
  // The default of 0 keeps a ticket count that is filled in meanwhile from looking like a change
  // of member.
  const state = () => JSON.stringify([sale, { ticketCount: 0, ...app.msMember }]);
  const before = state();
  expect(await add(code, 'cancel')).toEqual(texts);
  expect(state()).toBe(before);
});

// The mode is checked before the store is asked, so the order's member isn't taken over either.
test('nobody gets money back for a basket that he hasn’t paid', async () => {
  Object.assign(sale, { mode: 'return', returned: newReturn() });
  expect(await add('SMG0001')).toEqual(['扫码购订单不能退货，请扫描要退的商品']);
  expect([cart(), app.msMember]).toEqual([[], null]);
});

test('another customer’s order takes the place of the cart, but never of one that was sent for payment', async () => {
  shop.serve('80000001');
  await shop.scan(water);
  // An empty object is enough: what matters is that a stage is there. The refusal must come
  // instead of the question, not after it.
  sale.stage = {} as Sale['stage'];
  expect(await add('SMG0002')).toEqual(['当前单已提交收款，请再次收款，先完成该单']);
  expect([cart().length, app.msMember?.name]).toEqual([1, '陈静']);
  sale.stage = null;
  expect(await add('SMG0002')).toEqual([ofOthers]);
  expect(cart()).toEqual(['禾田五常大米5kg 1×59.9', '晨溪纯牛奶250ml 12×3.5']);
  // SMG0002 names no member. Even so it counts as another customer's, and the one who was served
  // goes with his goods.
  expect(app.msMember).toBeNull();
});

test.each([
  ['belongs to the fetched order whose goods have gone', 'confirm', 'YSD0002'],
  ['is a sale of its own', 'cancel', undefined],
] as const)('the cashier says that a basket %s', async (_, answer, order) => {
  await answering(releaseOrder(shop.cashier, 'YSD0002'));
  // The cart is empty now, but the sale still holds the fetched order. That is the state in which
  // the cashier has to be asked.
  clearTr(sale);
  await nextTick();
  expect(await add('SMG0001', answer)).toEqual([expect.stringContaining('YSD0002的商品已清空')]);
  // Giving up the fetched order also takes its customer away; makeRoom sets the member afterwards,
  // so he is there in both cases.
  expect([sale.preSalesOrder?.id, app.msMember?.name, cart().length]).toEqual([order, '陈静', 3]);
});

test('what was paid for a fetched order pays for no other customer’s basket', async () => {
  await answering(releaseOrder(shop.cashier, 'YSD0001'));
  const before = cart();
  // The store no longer knows its member.
  shop.serve(null);
  expect(await add('SMG0001')).toEqual(['预售单YSD0001属于其他会员，请先取消出单。']);
  expect([app.msMember, cart().length]).toEqual([null, before.length]);
});

test('goods that can’t be sold are named together, and the others stay', async () => {
  expect(await add('SMG0006')).toEqual(['小象果园芒果干100g：库存不足! 当前数量：0']);
  // addOrder puts the cart back only when every line was refused; here some goods joined and must
  // stay.
  expect(cart()).toEqual(['暖阳贝贝婴儿奶粉3段800g 2×208', '禾田生抽500ml 1×9.3']);
  expect(shop.cashier.screen.wantedCodes).toHaveLength(1);
});

// The calls fail in the order in which a scan makes them. After the later ones the cart has
// already been emptied and the member changed, so both must come back.
test.each(['querySmgGoodInfo', 'queryMsMemberByMemberId', 'queryGoodsByCondition', 'autoGetPromotionPrice'])(
  'when the store falls silent at %s the sale is what it was, and the next scan of the order works',
  async (method) => {
    shop.serve('80000002');
    await shop.scan(water, '6999030100016');
    await shop.followed();
    await nextTick();
    const before = JSON.parse(JSON.stringify([sale, app.msMember]));
    shop.faults[method] = 'unreachable';
    const texts = await add('SMG0001');
    // The question about the other customer's goods comes only when the fault strikes after it, so
    // it isn't counted. One message about the failure must remain.
    expect(texts.filter((text) => text !== ofOthers)).toHaveLength(1);
    // An order without lines is reported as settled; silence must not be taken for such an answer.
    expect(texts.join()).not.toContain('已结算');
    expect(JSON.parse(JSON.stringify([sale, app.msMember]))).toEqual(before);
    // Nothing here clears the fault: the second scan relies on its striking once. The question
    // returns because the old cart is back.
    expect(await add('SMG0001')).toEqual([ofOthers]);
    expect(cart()).toHaveLength(3);
  },
);

test('chosen promotions are asked for once, and are back when the store falls silent', async () => {
  shop.serve('80000001');
  await shop.scan(water);
  // A price and points that differ from the usual ones make it visible whether the release was
  // undone completely.
  Object.assign(sale.salesGoodsList[0]!, { inPromotion: true, dealPrice: 10000 });
  sale.promotions.usedPointAmount = 50;
  await nextTick();
  const before = JSON.parse(JSON.stringify(sale));
  const question = '添加扫码购商品，将导致所有已选优惠促销取消';
  shop.faults.queryGoodsByCondition = 'nothing';
  expect(await add('SMG0001')).toEqual([question, expect.stringContaining('购物车与添加前相同')]);
  expect(JSON.parse(JSON.stringify(sale))).toEqual(before);
  expect(await add('SMG0001')).toEqual([question]);
  // This time the order has joined, so the promotions stay released.
  expect(sale.promotions.usedPointAmount).toBe(0);
});

test('of several hits the cashier picks one, at the price that the customer was promised', async () => {
  const order = { goodsId: '', salesId: 'A', salesNumber: 2, disPrice: true, dealPrice: 10000 };
  const wanted = [{ condition: '6999010100050', count: 2, source: { order } }, { condition: water }];
  const { found } = await findSeveral(shop.cashier, wanted);
  // Not awaited yet: it waits for the cashier's choice, which the test makes below through `end`.
  const adding = addSeveral(shop.cashier, found);
  const { hits, count, source, end } = shop.cashier.screen.goodsChoice!;
  // Nothing joins before the choice, not even the water, which needs none.
  expect(sale.salesGoodsList).toEqual([]);
  end(await selectGoodsfunction(shop.cashier, hits[1], count, source));
  expect(await adding).toEqual({ added: 2, refusals: [], isSilent: false });
  expect(cart()).toEqual(['晨溪酸奶原味100g（促销装） 2×1', '晨溪饮用天然水550ml 1×2']);
  // The chosen goods carry the mark of order A although its line named no goodsId, so payment will
  // settle it.
  expect(returnGoodsSalesListMiddleSmgId(sale.salesGoodsList)).toBe('A,');
});

test('a store that sends whole lines back with their prices changes what it has priced, and brings back no code', () => {
  useBridge({
    callAsync() {},
    // Plays a store that echoes the whole line it was sent, security code included, with a new
    // price.
    callSync: (_class, _method, [line]) => {
      const autoDiscountGoods = { ...JSON.parse(String(line)), dealPrice: 10000, autoPackageDis: true };
      return JSON.stringify({ result: 'success', data: { autoDiscountGoods } });
    },
  });
  const goods = { goodsId: 'water', salesPrice: 20000, securityCode: '880000000001' } as SalesGoodsLine;
  // Priced while the line still has its code, so the echoed answer holds the old code when it is
  // applied further down.
  const price = automaticPrices(sale, [goods]).get(goods);
  // The goods are left in the shop.
  goods.securityCode = '';
  autoManage(sale, goods, undefined, price);
  expect(goods).toMatchObject({ securityCode: '', dealPrice: 10000, autoPackageDis: true });
});

/**
 * The arguments are the marks as "id_units,", the units that the orders brought, and the units on
 * the line now.
 */
const line = (smgInfoStr: string, smgInfoNumber: number, salesNumber: number) =>
  ({ smgInfoStr, smgInfoNumber, salesNumber }) as SalesGoodsLine;

// With 5 ordered and 4 left, counting starts at the newest: B takes 3, 1 is left for A, hence
// 'B,A,'. With 3 left B takes them all and A is gone. The last underscore parts id and units, so
// 'A_7_2' is order A_7 with 2.
test.each<[string, SalesGoodsLine[], string]>([
  ['all units of both', [line('A_2,B_3,', 5, 5)], 'A,B,'],
  ['one less: some of each may be there', [line('A_2,B_3,', 5, 4)], 'B,A,'],
  ['two less: the older one has gone', [line('A_2,B_3,', 5, 3)], 'B,'],
  ['one order on two lines', [line('A_1,', 1, 1), line('A_2,', 2, 2)], 'A,'],
  ['an id with the mark in it', [line('A_7_2,', 2, 2)], 'A_7,'],
  ['goods that nobody ordered', [{ salesNumber: 2 } as SalesGoodsLine], ''],
])('a paid cart settles the orders that it still holds: %s', (_, lines, ids) => {
  expect(returnGoodsSalesListMiddleSmgId(lines)).toBe(ids);
});

test('orders are settled with their payment, not before; one that the store doesn’t settle is named', async () => {
  await add('SMG0002');
  await nextTick();
  expect(settled()).toEqual([]);
  // The first round settles SMG0002. In the second the store can't be reached for settling, so
  // SMG0001 stays out of the list though its sale is paid.
  for (const fault of [undefined, 'unreachable'] as const) {
    if (fault) await add('SMG0001');
    await nextTick();
    // Set after the order has joined, so that only the payment meets it.
    if (fault) shop.faults.updateSmgGoodStatusIn3 = fault;
    shop.settle();
    const pay = currentPayDialog()!;
    pay.state.receivedMoney = sale.totals.totalPrice;
    await settlePayment(pay);
    expect(settled()).toEqual(['SMG0002']);
  }
  // The message may come after settlePayment has ended, so the test waits for it.
  await vi.waitFor(() => expect(shop.told().join()).toContain('扫码购订单SMG0001已经收款'));
  // Both sales are stored: an order that isn't settled doesn't undo its sale.
  expect(shop.stored()).toHaveLength(2);
});
