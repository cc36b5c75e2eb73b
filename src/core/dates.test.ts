/*
 * Checks the date texts against one fixed morning whose month, day, hour, minute and second have
 * one digit each, so that a missing or added zero shows.
 */
import { expect, test, vi } from 'vitest';
import { datafomat, dateFormat, dateTimeNow } from './dates';

const morning = new Date(2024, 0, 5, 9, 5, 3);

test.each([
  ['', '2024-01-05 9:05:03'],
  ['y-m-d', '2024-01-05'],
  ['y/y', '2024/y'],
  ['ymdhis', '2024010590503'],
])('the pattern "%s" gives %s', (pattern, text) => {
  expect(dateFormat(pattern, morning)).toBe(text);
});

test('times that are compared have two digits for each part', () => {
  vi.useFakeTimers({ now: morning });
  expect(dateTimeNow()).toBe('2024-01-05 09:05:03');
  vi.useRealTimers();
});

test('stored dates are read in the till’s own time', () => {
  // dayjs takes a date without a time as local midnight, where `new Date` would take it as UTC.
  expect(dateFormat('y-m-d h', '2024-01-05')).toBe('2024-01-05 0');
  expect(datafomat('2024-01-05 23:59:59')).toBe('2024-01-05');
  expect([datafomat(null), datafomat(undefined), datafomat(''), datafomat('--')]).toEqual(['', '', '', '']);
});
