/*
 * Runs the arithmetic of discounts without a cart or a store. The first table types one figure
 * through byPrice, byTotal or byRate and compares the whole set that follows from it. The second
 * spreads a bill's amount over its lines with billPrices, and a last test adds such prices up
 * again over a hundred lines.
 */
import { expect, test } from 'vitest';
import { billPrices, sumOf } from './bill-discount';
import { byPrice, byRate, byTotal, type DiscountFigures } from './discount-figures';

/**
 * Prices are given in yuan: 10000 units make one, so a fen is 100 units.
 */
const base = (yuan: number, units = 1) => ({ price: yuan * 10000, units });
const figures = (
  price: number | '',
  total: number | '',
  rate: string,
  saved: number | '',
): DiscountFigures => ({
  price,
  total,
  rate,
  saved,
});

// A typed rate ends on a whole fen: half of 9.99 is 49950 units, which becomes 50000, and 49900
// are saved.
test.each<[string, DiscountFigures | null, DiscountFigures | null]>([
  ['a price', byPrice(base(20, 3), 170000), figures(170000, 510000, '0.85', 90000)],
  ['nothing to pay', byPrice(base(20), 0), figures(0, 0, '0.00', 200000)],
  ['more than before has no rate', byPrice(base(20), 250000), figures(250000, 250000, '', -50000)],
  ['goods that cost nothing', byPrice(base(0), 10000), figures(10000, 10000, '', -10000)],
  ['an emptied field', byPrice(base(20), ''), figures('', '', '', '')],
  ['a total is charged as typed', byTotal(base(10, 3), 200000), figures(66667, 200000, '0.67', 100000)],
  ['a total of 0', byTotal(base(10, 3), 0), figures(0, 0, '0.00', 300000)],
  ['a rate is cut, not rounded', byRate(base(20), '0.855'), figures(170000, 170000, '0.85', 30000)],
  ['a rate that is being typed', byRate(base(20), '0.'), figures(0, 0, '0.', 200000)],
  ['a rate to the fen', byRate(base(9.99), '0.5'), figures(50000, 50000, '0.5', 49900)],
  ['a rate above 1', byRate(base(20), '1.2'), null],
  ['letters', byRate(base(20), '8折'), null],
])('%s', (_, typed, follow) => {
  expect(typed).toEqual(follow);
});

// Expected values are prices of a unit, not of a line. In the first case 10 yuan would round to
// 80032, but 200000 - 3 × 26651 - 40016 leaves 80031.
test.each<[string, [yuan: number, units: number][], number, number[]]>([
  [
    'the first single piece takes the rest',
    [
      [3.33, 3],
      [10, 1],
      [5, 1],
    ],
    20,
    [26651, 80031, 40016],
  ],
  [
    'without one the last line does',
    [
      [3.33, 3],
      [10, 2],
    ],
    20,
    [22207, 66690],
  ],
  [
    'what costs nothing takes none',
    [
      [10, 2],
      [0, 1],
    ],
    15,
    [75000, 0],
  ],
  [
    'nor is there one for a yuan',
    [
      [1, 1],
      [1, 1],
      [1, 1],
    ],
    1,
    [3333, 3333, 3333],
  ],
  ['goods that cost nothing go on doing so', [[0, 1]], 5, [0]],
])('the whole bill: %s', (_, goods, yuan, prices) => {
  const lines = goods.map(([price, units]) => base(price, units));
  expect(billPrices(lines, yuan * 10000)).toEqual(prices);
});

test('a long bill comes to the amount typed, to the fen', () => {
  const lines = Array.from({ length: 100 }, (_, place) => base(3.33 + place / 7, 2 + (place % 40)));
  const prices = billPrices(lines, 12345600);
  const total = sumOf(lines.map(({ units }, place) => ({ price: prices[place]!, units })));
  // Every line has at least two units, so rounded unit prices may miss the amount; less than half
  // a fen still rounds to it.
  expect(Math.abs(total - 12345600)).toBeLessThan(50);
});
