/*
 * Checks the date helpers on fixed examples: what typed text is read as, what is refused, and how
 * weeks and lunar days come out.
 */
import { expect, test } from 'vitest';
import { lunarDay, readDate, weeksOf } from './calendar';

test.each([
  ['20240301', '2024-03-01', ''],
  ['2024-3-1', '2024-03-01', ''],
  ['2024年2月29日', '2024-02-29', ''],
  ['2024/3/1 9:05', '2024-03-01', '09:05:00'],
  ['20240301 090503', '2024-03-01', '09:05:03'],
  ['20240301 2359', '2024-03-01', '23:59:00'],
])('"%s" is %s %s', (text, day, time) => {
  expect(readDate(text)).toEqual({ day, time });
});

// Figures out of range are refused because Date rolls them over: 2023-2-29 becomes March 1, which
// no longer equals what was typed.
test.each(['', '2024-3-', '2024030', '2023-2-29', '20241301', '2024-3-1 24:00', '6999030100047'])(
  '"%s" is no whole date',
  (text) => {
    expect(readDate(text)).toBeNull();
  },
);

test('weeks begin on Monday, and lunar months with their names', () => {
  const weeks = weeksOf('2024-09-15');
  expect([weeks[0]![0], weeks[0]![6], weeks[5]![6]]).toEqual(['2024-08-26', '2024-09-01', '2024-10-06']);
  expect(['2024-02-09', '2024-02-10', '2024-02-11'].map(lunarDay)).toEqual(['三十', '正月', '初二']);
});
