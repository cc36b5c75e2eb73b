/*
 * Checks how code rows are matched to a number of units and how units without a code are counted.
 * The rows go through rowsFor, and the tests compare both the codes that remain and the identity
 * of the row objects.
 */
import { expect, test } from 'vitest';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { type CodedGoods, missingCodes, rowsFor } from './code-rows';

const milk: CodedGoods = {
  goodsId: 'g',
  goodsName: '奶粉',
  barCode: '69',
  salesPrice: 100,
  dealPrice: 90,
  securityCodeFlag: '2',
};
/**
 * Each row is built afresh by rowsFor and only its securityCode is replaced, so inputCode stays
 * empty even in a row that holds a code.
 */
const holding = (...codes: string[]): SecurityCodeRow[] =>
  codes.map((securityCode) => ({ ...rowsFor(milk, 1, [])[0]!, securityCode }));

// For a, empty, b, c and 2 units, two rows are spare: the empty one, then c as the last filled
// one, which leaves a and b in their old order.
test.each<[string, string[], number, string[]]>([
  ['new units get empty rows', ['a'], 3, ['a', '', '']],
  ['empty rows go first, wherever they stand', ['a', '', 'b', ''], 2, ['a', 'b']],
  ['then the last', ['a', '', 'b', 'c'], 2, ['a', 'b']],
  ['nothing changes', ['', 'a'], 2, ['', 'a']],
  ['the goods have left the cart', ['a'], 0, []],
])('rows follow units: %s', (_, before, units, after) => {
  const rows = holding(...before);
  const followed = rowsFor(milk, units, rows);
  expect(followed.map(({ securityCode }) => securityCode)).toEqual(after);
  // Rows that stay are the same objects, so that each still stands for its unit.
  expect(followed.filter((row) => rows.includes(row))).toHaveLength(Math.min(before.length, units));
});

test('a code that was scanned with the goods belongs to one unit', () => {
  const scanned = { ...milk, securityCodeFlag: '1', seriesNumber: '1', securityCode: 'b' };
  // The row with a is kept and two are added. The first takes b, which also fills inputCode
  // because the goods bring none; the second is blanked.
  const rows = rowsFor(scanned, 3, holding('a'));
  expect(rows.map(({ securityCode, inputCode }) => [securityCode, inputCode])).toEqual([
    ['a', ''],
    ['b', 'b'],
    ['', ''],
  ]);
  expect(rows[1]).toMatchObject({ goodsName: '奶粉', dealPrice: 90, salesPrice: 100, useSrmFlag: '0' });
});

test('only units that leave the shop now lack codes', () => {
  const rows = holding('a', '', '');
  // One row is filled, so 3 units lack 2 codes, 1 unit lacks none, and 0 units would give -1 but
  // stop at 0.
  expect([missingCodes(rows, 3), missingCodes(rows, 1), missingCodes(rows, 0)]).toEqual([2, 0, 0]);
});
