/*
 * Checks `roundedDue` against a table of cases. Amounts are written as the customer would read
 * them and turned into units of a ten-thousandth on the way in and back on the way out.
 */
import { expect, test } from 'vitest';
import { roundedDue } from './amount-still-due';

/**
 * `own` alone is given in units already: -400 takes off 0.04. Left out, the shop's rule does the
 * rounding.
 */
const due = (exact: number, credit = 0, paytype: unknown = 'cash', own?: number, all = false) => {
  const rule = { precisionType: 5, isAllPayTypeGainLoss: all, shopType: '1' };
  const freight = { freight: 53000, freightDiscount: 10000 };
  const parts = { ...freight, exact: exact * 10000, credit: credit * 10000, gainsLoss: own };
  const { total, gainsLoss, stillDue } = roundedDue(parts, paytype, rule);
  return [total, gainsLoss, stillDue].map((units) => units / 10000);
};

// Each row expects total, rounding and what is still due, the last with 4.3 of net freight. For
// 100.6 with a credit of 50.3, the rest of 50.3 becomes 50: the total is 100.3, and 54.3 is due.
test.each([
  ['freight is added after rounding', due(12.34), [12, -0.34, 16.3]],
  ['a way that is not rounded', due(12.34, 0, 'unionpay'), [12.34, 0, 16.64]],
  ['several ways at once', due(12.34, 0, { cash: 1, unionpay: 2 }), [12.34, 0, 16.64]],
  ['with a credit the rest is rounded', due(100.6, 50.6), [100.6, 0, 54.3]],
  ['and only the rest', due(100.6, 50.3), [100.3, -0.3, 54.3]],
  ['a credit that covers all', due(50.5, 50.5), [50.5, 0, 4.3]],
  ['a credit that covers the rounded amount', due(50.4, 50), [50, -0.4, 4.3]],
  ['of a credit beyond the amount what goes back is rounded', due(40.4, 50), [40, -0.4, -5.7]],
  ['a rounding of its own in place of the shop’s', due(12.34, 0, 'cash', -400), [12.3, -0.04, 16.6]],
  ['which is none for a way that is not rounded', due(12.34, 0, 'wxpay', -400), [12.34, 0, 16.64]],
  ['unless the shop rounds all of them', due(12.34, 0, 'wxpay', -400, true), [12.3, -0.04, 16.6]],
  ['a rounding of 0 leaves the amount alone', due(12.34, 0, 'cash', 0), [12.34, 0, 16.64]],
])('%s', (_, amounts, expected) => {
  expect(amounts).toEqual(expected);
});
