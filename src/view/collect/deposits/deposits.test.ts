/*
 * Checks how many units of the goods sold may, and must, stay in the shop. The cases build a sale
 * with a deposit list and derive the deposits anew from cart, stock and units already fetched.
 * Settings live in the shared app object, so they are set before each test and reset after it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { messageBoxes } from '@/core/screen/message-boxes';
import { viewGoodsDeposit } from '../cart/cart-editing';
import { newSale, type SalesGoodsLine } from '../sale-state';
import { currentDeposits, depositFaultAt, depositsForCart, mostToLeave, withDeposit } from './deposits';

/**
 * A stock of 100 keeps the minimum out of play unless a case sets its own quantity.
 */
const line = (goodsId: string, salesNumber: number, more: Partial<SalesGoodsLine> = {}) =>
  ({ goodsId, barCode: goodsId, goodsName: goodsId, salesNumber, quantity: 100, ...more }) as SalesGoodsLine;

/** A cart of which some goods stay in the shop, and of which some were fetched before. */
function saleOf(lines: SalesGoodsLine[], left: Record<string, number>, picked = 0) {
  const sale = newSale();
  sale.salesGoodsList = lines;
  // The 0 units sold are wrong on purpose: the right number can only come from counting the cart
  // again.
  sale.handOver.depositList = Object.entries(left).map(([goodsId, depositNumber]) => ({
    goodsId,
    barCode: goodsId,
    goodsName: goodsId,
    salesNumber: 0,
    depositNumber,
  }));
  if (picked)
    sale.preSalesOrder = { id: 'Y1', payMoney: 0, goodsPickedList: [{ goodsId: 'a', pickNumber: picked }] };
  return sale;
}

const allowBelowStock = (itemValue: string) => {
  const item = { itemKey: '', itemName: '', itemValue };
  app.settingGroups = { 'qom-pos.properties': { 'negative.stock.flag': item } };
};
beforeEach(() => {
  allowBelowStock('false');
});
afterEach(() => {
  // The fields are overwritten in place, because other modules hold this same app object.
  Object.assign(app, newApplication());
});

describe('what stays in the shop', () => {
  const tooFew = '第1行商品不满足寄存数量小于销售数量-库存数量';
  // Expected are the most that may stay, what stays, and the fault. With 5 sold and 2 in stock at
  // least 3 must stay, so 2 is too few and 3 will do. A stock of -1 asks for all 5, not 6. The 150
  // uncounted units exceed the 99 shown as their stock and still have no minimum.
  test.each<[string, SalesGoodsLine[], { left: number; picked?: number; below?: true }, unknown[]]>([
    ['counts the goods of all lines', [line('a', 3), line('a', 2)], { left: 4 }, [5, 4, undefined]],
    ['is never more than was sold', [line('a', 3)], { left: 4 }, [3, 3, undefined]],
    ['leaves out what was fetched before', [line('a', 5)], { left: 5, picked: 2 }, [3, 3, undefined]],
    ['is what the stock lacks at least', [line('a', 5, { quantity: 2 })], { left: 2 }, [5, 2, tooFew]],
    ['may be just that', [line('a', 5, { quantity: 2 })], { left: 3 }, [5, 3, undefined]],
    ['is everything below a stock of 0', [line('a', 5, { quantity: -1 })], { left: 4 }, [5, 4, tooFew]],
    [
      'has no minimum where stock may be oversold',
      [line('a', 5, { quantity: 0 })],
      { left: 1, below: true },
      [5, 1, undefined],
    ],
    [
      'has none for goods whose stock nobody counts',
      [line('a', 150, { quantity: 0, manageMode: '2' })],
      { left: 1 },
      [150, 1, undefined],
    ],
  ])('%s', (_, lines, { left, picked, below }, expected) => {
    if (below) allowBelowStock('true');
    const deposits = currentDeposits(saleOf(lines, { a: left }, picked));
    const [deposit] = deposits;
    expect([mostToLeave(deposit!), deposit!.depositNumber, depositFaultAt(deposits)?.text]).toEqual(expected);
  });

  test('follows the cart: goods that left it, or were fetched, leave the list', () => {
    // Both units of a were fetched, so none can stay; b is cut from 4 to the 1 sold; gone has no
    // line in the cart.
    const sale = saleOf([line('a', 2), line('b', 1)], { a: 2, b: 4, gone: 1 }, 2);
    expect(depositsForCart(sale)).toMatchObject([{ goodsId: 'b', salesNumber: 1, depositNumber: 1 }]);
  });

  test('is not the whole order where some of its goods have to be taken along', () => {
    const item = { itemKey: '', itemName: '', itemValue: '0104' };
    // Kind 010401 begins with the 0104 of the setting and is turned away, 0103 isn't. One box for
    // two sales shows that only the refusal is told.
    app.settingGroups = { 'qom-pos.properties': { posDepositLimitByKind: item } };
    const left = ['0103', '010401'].map((kindCode) => {
      const sale = saleOf([line('a', 1, { kindCode })], {});
      viewGoodsDeposit(sale, true);
      return sale.handOver.isDeposit;
    });
    expect([left, messageBoxes.splice(0).map(({ text }) => text)]).toEqual([[true, false], ['不支持寄存!']]);
  });

  test('keeps its place in the list when it changes, and goes with its last unit', () => {
    const { depositList } = saleOf([], { a: 1, b: 1 }).handOver;
    // Both changes start from the same list, which works because withDeposit returns a new one and
    // leaves its argument alone.
    const change = (depositNumber: number) =>
      withDeposit(depositList, { ...depositList[0]!, depositNumber }).map((each) => [
        each.goodsId,
        each.depositNumber,
      ]);
    expect(change(2)).toEqual([
      ['a', 2],
      ['b', 1],
    ]);
    expect(change(0)).toEqual([['b', 1]]);
  });
});
