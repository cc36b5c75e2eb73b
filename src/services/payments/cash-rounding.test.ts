/*
 * Runs amounts due through getGainsLoss under hand-made rules, so no shop settings are read. One
 * table covers the rounding modes, the other decides which pay ways are rounded at all.
 */
import { expect, test } from 'vitest';
import { getGainsLoss, type RoundingRule } from './cash-rounding';

const rule = (precisionType: number, more: Partial<RoundingRule> = {}): RoundingRule => ({
  precisionType,
  isAllPayTypeGainLoss: false,
  shopType: '1',
  ...more,
});

/**
 * Yuan in, yuan out; the product is rounded because a binary fraction times 10000 may miss the
 * whole unit.
 */
const inCash = (yuan: number, precisionType: number) =>
  getGainsLoss(Math.round(yuan * 10000), 'cash', rule(precisionType)).gainsLossTotalPrice / 10000;

// Modes 1 and 9 have no rounding of their own and leave the amount alone. Below zero, modes 4 and
// 6 floor, so -12.35 gives -12.4 and -13, while mode 3 cuts towards zero and gives -12.
test.each([
  [1, [12.34, 12.35, 12.51, 12.99, 12, -12.35]],
  [2, [12.3, 12.4, 12.5, 13, 12, -12.3]],
  [3, [12, 12, 12.5, 12.5, 12, -12]],
  [4, [12.3, 12.3, 12.5, 12.9, 12, -12.4]],
  [5, [12, 12, 13, 13, 12, -12]],
  [6, [12, 12, 12, 12, 12, -13]],
  [9, [12.34, 12.35, 12.51, 12.99, 12, -12.35]],
])('mode %i collects cash in its own steps', (mode, collected) => {
  expect([12.34, 12.35, 12.51, 12.99, 12, -12.35].map((due) => inCash(due, mode))).toEqual(collected);
});

// 123456 is first 123500, then 124000, so the gain is 500 and not 544.
test('the gain is measured from the amount rounded to the fen', () => {
  expect(getGainsLoss(123456, 'cash', rule(2))).toEqual({ gainsLoss: 500, gainsLossTotalPrice: 124000 });
});

test.each([
  ['a pay way other than cash', 'wechat', {}, 0],
  ['a combination of pay ways', { cash: 100000, wechat: 25000 }, {}, 0],
  ['every pay way, where the shop wants it so', 'wechat', { isAllPayTypeGainLoss: true }, -5000],
  ['a telesales shop', 'cash', { isAllPayTypeGainLoss: true, shopType: '7' }, 0],
])('%s', (_, paytype, more, gainsLoss) => {
  expect(getGainsLoss(125000, paytype, rule(6, more)).gainsLoss).toBe(gainsLoss);
});
