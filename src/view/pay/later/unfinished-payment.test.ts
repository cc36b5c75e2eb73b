/*
 * Checks the figures that a found payment's booking gives for a member's book, which depend on the
 * kind of document.
 */
import { expect, test } from 'vitest';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { foundBooking, headOf } from './unfinished-payment';

/** 80 yuan of his own and 20 that were given to him have paid; by now he holds more. */
const line: UnfinishedPayLine = {
  id: 'P1',
  payWay: 'memberpay',
  payName: '会员卡',
  payMoney: 1000000,
  info1: '',
  info2: '',
  info4: 'book-1',
  exField1: '',
  createDate: '',
  exField3: '-800000',
  exField4: '200000',
  balance: 5000000,
  giftBalance: 0,
};

// A service takes exField3 and exField4 without their sign, so '-800000' becomes 800000; a sale
// takes balance and giftBalance as the line has them.
test.each([
  ['service', { realBalance: 800000, giftBalance: 200000, giftRefundMoney: 200000 }],
  ['sale', { realBalance: 5000000, giftBalance: 0 }],
] as const)('a found payment of a %s is booked with what the store wants of the book', (kind, told) => {
  // For a sale headOf leaves bookOf undefined, so foundBooking falls back to its default.
  const { ways } = foundBooking([line], headOf(kind, 'D1'));
  expect(JSON.parse(ways)).toEqual({
    memberpay: [{ id: 'book-1', key: 'memberpay', name: '会员卡', useMoney: 1000000, ...told }],
  });
});
