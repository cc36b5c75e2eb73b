/*
 * Stages goods of one stored sale the way a cashier types them and looks at the refund that comes
 * of it. Each test begins the return anew, so staged units don't carry over. The helper `type`
 * checks the typed text first and stages only what passes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { returnedLines } from '@/view/refund/refund';
import { beginReturn, refundOf, type StagedReturn, stage, unitsRefusal } from './staged-return';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

/** Milk 6, apples 3, tissues 2, seaweed 1. */
const begin = async () => (await beginReturn('TH0001'))!;

/** As the cashier types it; what is refused changes nothing. */
function type(staged: StagedReturn, place: number, typed: string): string | undefined {
  const line = staged.lines[place]!;
  const refusal = unitsRefusal(line, typed);
  if (!refusal) stage(line, Number(typed));
  return refusal;
}

// Each row holds the typed text, the refusal and the units staged afterwards; a refused text
// leaves the 0 that beginReturn set.
test.each([
  ['1', undefined, 1],
  ['6', undefined, 6],
  ['7', '超过规定的最大数量!', 0],
  ['', '请输入需要退货的数量!', 0],
  ['0', '请输入需要退货的数量!', 0],
  ['-1', '请输入需要退货的数量!', 0],
  ['1.5', '请输入需要退货的数量!', 0],
  ['两', '请输入需要退货的数量!', 0],
])('of 6 bottles "%s" are wanted back', async (typed, refusal, units) => {
  const staged = await begin();
  expect(type(staged, 0, typed)).toBe(refusal);
  expect(staged.lines[0]).toMatchObject({ salesNumber: 6, salesReturnNo: units });
});

test('staging again replaces, the rest of the sale stays with the customer, and what came back before counts', async () => {
  const staged = await begin();
  // 4 and then 2 leave 2 staged, not 6.
  for (const typed of ['4', '2']) type(staged, 0, typed);
  const refund = refundOf(staged);
  expect([refund.scale, refund.lines.map(({ salesReturnNo }) => salesReturnNo)]).toEqual([
    'PART',
    [2, 0, 0, 0],
  ]);

  // A refund that shared its lines with the staging would now show 5.
  type(staged, 0, '5');
  // The refund stays what was confirmed.
  expect(returnedLines(refund)).toMatchObject([{ salesReturnNo: 2 }]);

  // Of 6 units 4 are back already, so 3 are too many and 2 just fit.
  staged.lines[0]!.returnToltalNum = 4;
  expect([type(staged, 0, '3'), type(staged, 0, '2')]).toEqual(['超过规定的最大数量!', undefined]);
});

test('only with all goods of the sale at once it is a full return', async () => {
  const staged = await begin();
  // The lines are staged one after another on the same return, and the scale is read after each,
  // so only the fourth reading sees all goods.
  const scales = ['6', '3', '2', '1'].map((typed, place) => {
    type(staged, place, typed);
    return refundOf(staged).scale;
  });
  expect(scales).toEqual(['PART', 'PART', 'PART', 'FULL']);
});
