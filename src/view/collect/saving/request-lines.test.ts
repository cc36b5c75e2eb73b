import { expect, test } from 'vitest';
import type { SalesGoodsLine } from '../sale-state';
import { requestLines } from './request-lines';

const line = (id: string, salesNumber: number, dealPrice: number): SalesGoodsLine =>
  ({ id, goodsId: id, salesNumber, dealPrice, totalPrice: salesNumber * dealPrice }) as SalesGoodsLine;

const sum = (lines: SalesGoodsLine[]) => lines.reduce((total, { totalPrice }) => total + totalPrice, 0);

/** What each unit of a line gives, as the till spreads an agreed sum. */
const cuts = (cart: SalesGoodsLine[], shares: Record<string, number>) =>
  Object.fromEntries(
    cart.flatMap(({ id, dealPrice, salesNumber }) => {
      const exField16 = Math.round((shares[id] ?? 0) / salesNumber);
      return id in shares ? [[id, { exField16, dealPrice: dealPrice - exField16 }]] : [];
    }),
  );

test.each<[string, SalesGoodsLine[], Record<string, number>]>([
  ['a dime over three units', [line('a', 3, 10000)], { a: 1000 }],
  [
    'several lines, one of which gives nothing',
    [line('a', 3, 9900), line('b', 1, 0), line('c', 7, 5000)],
    { a: 300, c: 400 },
  ],
  ['many units, each a fraction too much', [line('a', 999, 100), line('b', 1, 20000)], { a: 500, b: 900 }],
  ['a coupon beside the goods', [line('a', 3, 9900), line('t', 1, -5000)], { a: 700 }],
])('the lines come to exactly the agreed sum: %s', (_, cart, shares) => {
  const before = JSON.stringify(cart);
  const money = Object.values(shares).reduce((total, share) => total + share, 0);
  const lines = requestLines(cart, {
    bargain: { money, lines: cuts(cart, shares), remarks: '' },
    shares: [],
  });
  expect(sum(lines)).toBe(sum(cart) - money);
  for (const { dealPrice, salesNumber, totalPrice } of lines)
    expect(Math.abs(totalPrice - dealPrice * salesNumber)).toBeLessThanOrEqual(cart.length * salesNumber);
  expect(JSON.stringify(cart)).toBe(before);
});

test('what pays for a line stands on this line alone, also when the same goods stand on two', () => {
  const paid = [{ payWay: 'memberpay', goodsId: 'a', payMoney: 300 }];
  const cart = [line('a', 1, 10000), line('a', 1, 9000)];
  const [first, second] = requestLines(cart, { bargain: null, shares: [] });
  expect(first!.id).not.toBe(second!.id);
  const shares = [{ id: second!.id, goodsSalesPayDetailList: paid }];
  const lines = requestLines(cart, { bargain: null, shares });
  expect(lines.map(({ goodsSalesPayDetailList }) => goodsSalesPayDetailList)).toEqual([undefined, paid]);
});
