/*
 * Checks the arithmetic of units: scans counted onto order lines, the most that can be left or
 * picked up, and the sharing of one number over several deposits. It works on plain objects
 * without a store; just the settings are shared, and they are cleared after each test.
 */
import { afterEach, expect, test } from 'vitest';
import type { DepositGoodsRow, LineForDeposit } from '@/backend/contract/deposit';
import { app } from '@/core/application';
import { countScan, mostToLeave, mostToPick, type PickedLine, shared, wholeFlag } from './quantities';

const MILK = '6999010100043';
const tooMany = '提货数量不能大于待取/退货数';
const unknown = '该商品不在取货商品列表中！';

const line = (changes: Partial<PickedLine>) =>
  ({ barCode: MILK, salesNumber: 5, pickNumber: 1, pickInNumber: 0, ...changes }) as PickedLine;
/** Two lines of the same goods: four units are open on the first, one on the second. */
const milk = () => [line({}), line({ salesNumber: 3, pickingNumber: 1 })];

// The first line has 5 - 1 = 4 units open. "4*" fills it and the next scan goes to the second
// line, but "5*" isn't spread over both, though 5 are open in all. It also wipes out the unit that
// was scanned before.
test.each<[string, string[], number[], string | null]>([
  ['each scan counts one up', [MILK, MILK], [2, 0], null],
  ['a number before the code sets it, and the next scan counts on', [`3*${MILK}`, MILK], [4, 0], null],
  ['what the first line hasn’t got is on the next', [`4*${MILK}`, MILK], [4, 1], null],
  ['nothing is taken that isn’t there', [`4*${MILK}`, MILK, MILK], [4, 1], tooMany],
  ['too large a number takes none', [MILK, `5*${MILK}`], [0, 0], tooMany],
  ['nobody takes less than nothing', [MILK, `-2*${MILK}`], [0, 0], null],
  ['other goods are refused', ['1184'], [0, 0], unknown],
  ['two codes that ran into each other are none', [`${MILK}*${MILK}`], [0, 0], unknown],
])('scanned: %s', (_, scans, units, refusal) => {
  const lines = milk();
  const told = scans.map((scanned) => countScan(lines, scanned));
  // The units are those after all scans, the refusal is that of the last one.
  expect([lines.map(({ pickInNumber }) => pickInNumber), told.at(-1)]).toEqual([units, refusal]);
});

afterEach(() => {
  app.settingGroups = {};
});

test('what can be typed, and when nothing is left', () => {
  const sold = { salesNumber: 5, hasDepositNum: 2, pickNumber: 1, sendNumber: 1 } as LineForDeposit;
  // Of 5 sold, 2 were left before and 1 was fetched, so 2 remain. With 6 left before the result
  // stops at 0.
  expect([mostToLeave(sold), mostToLeave({ ...sold, hasDepositNum: 6 })]).toEqual([2, 0]);
  const parameter = { itemKey: '', itemName: '', itemValue: '2' };
  app.settingGroups = { 'qom-pos.properties': { sendHomeDepositFlag: parameter } };
  // Under this setting the 1 unit sent counts as gone too.
  expect(mostToLeave(sold)).toBe(1);

  // Units in a pick-up that nobody has finished may be typed.
  expect(milk().map(mostToPick)).toEqual([4, 2]);
  expect([4, 3].map((units) => wholeFlag([line({ pickInNumber: units })]))).toEqual(['1', '0']);
});

test('the oldest deposits go first, and a given-up attempt leaves no share', () => {
  const from = (day: string, waitPickNum: number) => ({ depositDate: `2026-0${day}`, waitPickNum });
  const goods = { depositInfoList: [from('3-01', 9), from('1-01', 2), from('2-01', 4)] } as DepositGoodsRow;
  const first = shared(goods, 20);
  const units = (row: DepositGoodsRow, taken: number) =>
    shared(row, taken).map((share) => share.pickInNumber);
  // Twenty are asked for but 2 + 4 + 9 = 15 wait, so each deposit gives what it has.
  expect(first.map(({ pickInNumber }) => pickInNumber)).toEqual([2, 4, 9]);
  // The shares of the first attempt go in again. Five units need the two oldest, and the 9 on the
  // third must be gone.
  expect(units({ ...goods, depositInfoList: first }, 5)).toEqual([2, 3, undefined]);
});
