/*
 * Checks that a right counts by a truthy token or by a lent entry in the access list. Lending must
 * undo itself, whether the action returns or throws. The tests share one `app`, refilled before
 * each so that nothing carries over.
 */
import { beforeEach, expect, test } from 'vitest';
import { app, newApplication } from './application';
import { has, runWith } from './rights';

beforeEach(() => {
  Object.assign(app, newApplication());
});

test.each([
  [true, true],
  ['0.8', true],
  [0, false],
  ['', false],
  [undefined, false],
])('a token with the value %j counts as held: %s', (value, held) => {
  app.userToken = { memberAdd: value };
  expect(has('memberAdd')).toBe(held);
});

test('a lent right holds for the action alone, also when the action fails', () => {
  expect(runWith('memberAdd', () => [has('memberAdd'), has('salesQuery')])).toEqual([true, false]);
  expect(has('memberAdd')).toBe(false);

  const failing = () => {
    throw new Error('打印机缺纸');
  };
  expect(() => runWith('memberAdd', failing)).toThrow('打印机缺纸');
  expect(has('memberAdd')).toBe(false);
});

test('only the entry that was added is taken back, whatever the action did to the list', () => {
  runWith('memberAdd', () => {
    runWith('memberAdd', () => {});
    expect(has('memberAdd')).toBe(true);
    app.accessList.push('salesQuery');
  });
  expect(app.accessList).toEqual(['salesQuery']);

  runWith('memberAdd', () => {
    // The lent entry is gone with the old list: `lastIndexOf` gives -1, and an unguarded
    // `splice(-1, 1)` would take `giveAway`.
    app.accessList = ['giveAway'];
  });
  expect(app.accessList).toEqual(['giveAway']);
});
