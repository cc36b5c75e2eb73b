/*
 * Pins down how a cleaned scan is sorted into its kind, and how a code torn apart by a box is
 * joined again.
 */
import { expect, test } from 'vitest';
import { cleanCode } from '@/services/goods/codes';
import { codeKind, joinedCode } from './scanned-code';

// Twelve digits after a real date make a coupon, eleven don't; 29 February counts in 2024, not in
// 2023.
test.each([
  ['２０２４０１０１ABC123456789012', 'coupon'],
  ['20240101' + '12345678901', 'goods'],
  ['20240229' + '123456789012', 'coupon'],
  ['20230229' + '123456789012', 'goods'],
  ['21240101' + '123456789012', 'goods'],
  ['ＳＭＧ12', 'scanToBuyOrder'],
  ['SMG', 'goods'],
  ['smg12', 'goods'],
  ['PAK7', 'package'],
  ['6901 234 5678', 'goods'],
  ['  ', 'empty'],
])('%s is taken for: %s', (text, kind) => {
  expect(codeKind(cleanCode(text))).toBe(kind);
});

// In the last row "1184" doesn't begin the scan, so "3*" is dropped with it.
test.each([
  ['a whole scan', '6901234567892', '6901234567892', '6901234567892'],
  ['typed by hand, the last keys fast', '6901234', '34', '6901234'],
  ['the end went to a box', '69012', '6901234567892', '6901234567892'],
  ['the beginning went to a box', '567892', '6901234567892', '6901234567892'],
  ['after a quantity', '3*69012', '6901234567892', '3*6901234567892'],
  ['an old code still stands there', '3*1184', '6901234567892', '6901234567892'],
])('a code is put together: %s', (_, field, scanned, code) => {
  expect(joinedCode(field, scanned)).toBe(code);
});
