import { expect, test } from 'vitest';
import { datafomat, datafomatHis, dateFormat } from './dates';

const morning = new Date(2024, 0, 5, 9, 5, 3);

test.each([
  ['', '2024-01-05 09:05:03'],
  ['y-m-d', '2024-01-05'],
  ['y/y', '2024/y'],
  ['ymdhis', '20240105090503'],
])('the pattern "%s" gives %s', (pattern, text) => {
  expect(dateFormat(pattern, morning)).toBe(text);
});

test('stored dates are read in the till’s own time', () => {
  expect(dateFormat('y-m-d h', '2024-01-05')).toBe('2024-01-05 00');
  expect(datafomat('2024-01-05 23:59:59')).toBe('2024-01-05');
  expect(datafomatHis(new Date(2024, 0, 5, 15, 4, 5))).toBe('2024-01-05 03:04:05');
  expect([datafomat(null), datafomat(undefined), datafomat(''), datafomat('--')]).toEqual(['', '', '', '']);
});
