/*
 * Pins the conversions between units and yuan, in both directions, on the edges where they could
 * slip: halves, signs, blanks and texts that are no number.
 */
import { expect, test } from 'vitest';
import { convertToDBData, convertToWebData, isUnsignedFigure, typedFigure } from './money';

// Halves go away from zero: 10050 gives (10050 + 50) / 100 = 101, so "1.01". For -20, (-20 - 50) /
// 100 is cut to 0, which carries no minus sign.
test.each([
  [123456, '12.35'],
  [-5000, '-0.50'],
  [125, '0.01'],
  [10050, '1.01'],
  [-20, '0.00'],
  [0, '0'],
  ['0', '0.00'],
  [null, '0.00'],
  ['', ''],
  [undefined, ''],
  ['赠品', '赠品'],
  [90_071_992_547_409_91, '900719925474.10'],
])('%s units are shown as "%s"', (units, shown) => {
  expect(convertToWebData(units)).toBe(shown);
});

// An exponent may have two digits at most, so 1e999999999 comes back as text and no giant power of
// ten is computed.
test.each([
  ['12.34', '123400'],
  ['-1.5', '-15000'],
  ['0.00005', '1'],
  ['-0.00005', '-1'],
  ['1.00005', '10001'],
  [' 12 ', '120000'],
  ['12.', '120000'],
  ['.5', '5000'],
  [1e-7, '0'],
  ['', '0'],
  [null, '0'],
  ['.', '.'],
  ['1.2.3', '1.2.3'],
  ['1e999999999', '1e999999999'],
])('the typed figure "%s" is %s units', (typed, units) => {
  expect(convertToDBData(typed)).toBe(units);
});

test('percentages keep two digits', () => {
  expect(convertToWebData(8000, 'percent')).toBe('80.00');
  expect(convertToDBData('80', 'percent')).toBe('8000');
});

test.each([
  ['12.345', 2, '12.35'],
  ['1.005', 2, '1.01'],
  ['1.2', 2, '1.2'],
  ['1.23', 1, '1.23'],
  ['1.234', 1, '1.2'],
  ['1.234x', 2, '1.234x'],
])('a field for money shows "%s" with %i decimals as "%s"', (typed, decimals, shown) => {
  expect(typedFigure(typed, decimals)).toBe(shown);
});

test('an unsigned figure may still be in the middle of typing', () => {
  expect(['', '12.', '.5', '12.5'].every(isUnsignedFigure)).toBe(true);
  expect(['-1', '1 2', '1.2.3', '1a'].some(isUnsignedFigure)).toBe(false);
});
