/*
 * Checks that a table of quick keys survives being turned into rows, changed and written back.
 * Each test opens the same small table, gives some rows new keys and compares the written groups
 * by id. The cases turn on functions that share a key, and on those that have no row of their own
 * but must not get lost.
 */
import { expect, test } from 'vitest';
import { readShortcuts } from '@/core/screen/shortcuts';
import { holderOf, type KeyRow, otherKeysOf, rowsOf, tableOf, takenAlong } from './shortcut-table';

const entry = (id: string, more = {}) => ({ id, name: id, type: 'fun', as: id.toUpperCase(), ...more });
/**
 * F5 is shared by two visible functions, Ctrl+G by a visible and a nameless one. `exchange` needs
 * a switch, and Ctrl+K holds nothing visible.
 */
const stored = {
  f5: { hold: entry('hold'), machine: entry('machine', { ctrl: 'records' }) },
  'ctrl+e': { exchange: entry('exchange', { perm: 'exchanges' }) },
  'ctrl+g': { gift: entry('gift'), silent: entry('silent', { as: undefined }) },
  'ctrl+k': { silent: entry('only', { as: undefined }) },
};

const open = () => {
  const table = readShortcuts(stored);
  // No switch is on, so `exchange` gets no row.
  return { table, rows: rowsOf(table, () => false) };
};
const keysOf = (written: Record<string, Record<string, { id: string }>>) =>
  Object.fromEntries(
    Object.entries(written).map(([key, group]) => [key, Object.values(group).map(({ id }) => id)]),
  );
const move = (rows: KeyRow[], id: string, shortKey: string) => {
  rows.find((row) => row.entry.id === id)!.shortKey = shortKey;
};

test('the table comes back as it was, also what nobody can see', () => {
  const { table, rows } = open();
  expect(rows.map((row) => row.entry.id)).toEqual(['hold', 'machine', 'gift']);
  expect(keysOf(tableOf(table, rows))).toEqual({
    f5: ['hold', 'machine'],
    'ctrl+e': ['exchange'],
    'ctrl+g': ['gift', 'silent'],
    'ctrl+k': ['only'],
  });
});

test('entries under one key move together, and stay where one of them stays', () => {
  const { table, rows } = open();
  move(rows, 'hold', 'SHIFT+F2');
  move(rows, 'gift', 'ALT+1');
  // Only MACHINE is told: `silent` moves along with `gift` too, but has no name to show.
  expect([...takenAlong(table, rows)]).toEqual([['SHIFT+F2', ['MACHINE']]]);
  const written = tableOf(table, rows);
  // F5 stays because the row of `machine` still has it, Ctrl+G because `silent` has no row that
  // could give it up.
  expect(keysOf(written)).toMatchObject({
    f5: ['hold', 'machine'],
    'shift+f2': ['hold', 'machine'],
    'ctrl+g': ['gift', 'silent'],
    'alt+1': ['gift', 'silent'],
  });
  expect(
    keysOf(
      tableOf(
        readShortcuts(written),
        rowsOf(readShortcuts(written), () => true),
      ),
    ),
  ).toEqual(keysOf(written));
});

test('functions with a second key give it up when one of them goes back to the first', () => {
  const { table, rows } = open();
  move(rows, 'hold', 'SHIFT+F2');
  const both = readShortcuts(tableOf(table, rows));
  const again = rowsOf(both, () => true);
  // Read back, `hold` and `machine` each have two rows, one per key, and each row names the other
  // key.
  expect(again.map((row) => otherKeysOf(row, again).join())).toEqual([
    'F5',
    'F5',
    'SHIFT+F2',
    'SHIFT+F2',
    '',
    '',
  ]);
  const second = again.find(({ entry, stored }) => entry.id === 'machine' && stored === 'SHIFT+F2')!;
  // F5 counts as free for `machine`, which already has it through its other row.
  expect(holderOf('F5', second, both, again)).toBeNull();
  second.shortKey = 'F5';
  // One row going back to F5 drops the whole group under Shift+F2, with `hold` in it.
  expect(keysOf(tableOf(both, again))).toEqual(keysOf(stored));
});

test.each([
  ['CTRL+G', 'GIFT'],
  ['CTRL+E', 'EXCHANGE'],
  ['CTRL+K', 'only'],
  ['DEL', '删除商品'],
  ['CTRL+UP', 'POS锁屏'],
  ['F5', null],
  ['ALT+1', null],
])('%s is held by %s', (key, holder) => {
  const { table, rows } = open();
  // The first row is `hold`, so its own F5 is free to it.
  expect(holderOf(key, rows[0]!, table, rows)).toBe(holder);
});
