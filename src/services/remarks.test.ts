/*
 * Pins which characters a saved remark loses and which it keeps.
 */
import { expect, test } from 'vitest';
import { filterEmoji } from './remarks';

test('a remark loses its emoji and nothing else', () => {
  expect(filterEmoji('送😀货🚚 𠮷野家 ☎')).toBe('送货 𠮷野家 ☎');
  expect(filterEmoji(undefined)).toBe('');
});
