// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { useBridge } from './bridge';
import { localStorageH2 } from './large-value-store';

/**
 * The database behind the bridge below. All tests here share it, so it is emptied before each,
 * like the page's own storage.
 */
const values = new Map<string, string>();

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  values.clear();
  localStorage.clear();
  const methods: Record<string, (key: string, value: string) => unknown> = {
    // Null, because JSON would drop an undefined `data` from the answer.
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => values.set(key, value).size,
    removeItem: (key) => values.delete(key),
  };
  useBridge({
    callSync: (_class, method, [key, value]) =>
      JSON.stringify({ result: 'success', data: methods[method]?.(String(key), String(value)) }),
    callAsync: () => {},
  });
});

test('a value of an older version is found in the page’s own storage, and removed from there too', () => {
  localStorageH2.setItem('new', '[1]');
  localStorage.setItem('old', '[2]');
  expect(['new', 'old', 'none'].map(localStorageH2.getItem)).toEqual(['[1]', '[2]', '']);
  // `getItem0` doesn't fall back to the page's storage, where `old` lies, and `setItem` writes
  // nothing there.
  expect([localStorageH2.getItem0('old'), localStorage.getItem('new')]).toEqual(['', null]);

  localStorageH2.removeItem('new');
  localStorageH2.removeItem('old');
  // Were `old` removed from the database alone, the fallback would still find '[2]'.
  expect(['new', 'old'].map(localStorageH2.getItem)).toEqual(['', '']);
});

test.each([
  ['an error', () => '{"result":"error","info":"locked"}'],
  ['nothing', () => null],
  [
    'a failure',
    () => {
      throw new Error('connection lost');
    },
  ],
])('a backend that answers with %s raises nothing', (_, callSync) => {
  useBridge({ callSync, callAsync: () => {} });
  localStorage.setItem('old', '[2]');
  localStorageH2.setItem('new', '[1]');
  // `old` still comes from the page's storage. The failed `setItem` kept `new` nowhere, so it
  // reads as empty, and `allItems` gives an empty text instead of a record.
  expect([localStorageH2.getItem('old'), localStorageH2.getItem('new'), localStorageH2.allItems()]).toEqual([
    '[2]',
    '',
    '',
  ]);
});
