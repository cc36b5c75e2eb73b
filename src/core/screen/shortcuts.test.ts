/*
 * Checks how a raw table of keys is read, listed by key set, and filled up from the shipped one.
 * Raw tables built with `entry` go through `readShortcuts`, and `keysIn` turns what `short` gives
 * for one set into sorted lines, so no expectation hangs on order. One test reads the shipped file
 * itself, by a path relative to the working directory.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { completed, readShortcuts, type Shortcut, type ShortcutEntry, short } from './shortcuts';

const entry = (name: string, more: Partial<ShortcutEntry> = {}) => ({
  [name]: { id: name, name, type: 'fun', as: name, ...more },
});
const keysIn = (set: string, table: Shortcut[]) =>
  short(set, table)
    .map(({ key, entry: { name } }) => `${name} ${key || '-'}`)
    .toSorted();

test('an entry belongs to the key sets that it names, or to the cashier screen', () => {
  // The null entry and the plain text under `f6` must neither throw nor show up in either list.
  const shortcuts = readShortcuts({
    f5: { ...entry('one'), ...entry('two', { ctrl: ['paySaleData', 'refund'] }) },
    'ctrl+up': { ...entry('three', { ctrl: 'refund' }), broken: null },
    f6: 'damaged',
  });
  expect(keysIn('collect', shortcuts)).toEqual(['one f5']);
  expect(keysIn('refund', shortcuts)).toEqual(['three ctrl+arrowup', 'two f5']);
});

test('the shipped table names each key once: of two lines the later one would take all that stands in the first', () => {
  // Searched as text, since `JSON.parse` silently keeps only the last of two equal names. Exactly
  // two spaces of indentation mark the outermost names.
  const keys = readFileSync('config/shortcut.json', 'utf8').match(/^ {2}"[^"]+"/gm)!;
  expect(keys.filter((key, place) => keys.indexOf(key) !== place)).toEqual([]);
});

test('a till’s own table gets what has come since it was written, on keys that nothing else has taken', () => {
  const shipped = readShortcuts({
    f1: { ...entry('menu', { ctrl: ['collect', 'records', 'cards'] }) },
    f5: { ...entry('switch', { ctrl: ['records', 'cards'] }), ...entry('scan', { ctrl: 'records' }) },
    f9: entry('print', { ctrl: ['records', 'cards'] }),
    'alt+a': entry('orders'),
    'alt+b': entry('deposits', { group: '寄存' }),
    'alt+c': entry('recharge'),
  });
  const own = readShortcuts({
    f1: entry('menu', { ctrl: ['collect', 'records'] }),
    f4: entry('print', { ctrl: 'records' }),
    f5: entry('switch', { ctrl: 'records' }),
    'alt+a': entry('shopsOwn'),
    'alt+x': entry('deposits'),
  });
  const table = completed(own, shipped);
  // `orders` finds alt+a taken by `shopsOwn` and stays listed without a key; `deposits` keeps its
  // own alt+x, not the shipped alt+b.
  expect(keysIn('collect', table)).toEqual([
    'deposits alt+x',
    'menu f1',
    'orders -',
    'recharge alt+c',
    'shopsOwn alt+a',
  ]);
  expect(keysIn('records', table)).toEqual(['menu f1', 'print f4', 'scan f5', 'switch f5']);
  // `print` comes to this set on the table's own f4, not the shipped f9.
  expect(keysIn('cards', table)).toEqual(['menu f1', 'print f4', 'switch f5']);
  expect(table.find(({ entry }) => entry.name === 'deposits')?.entry.group).toBe('寄存');
});
