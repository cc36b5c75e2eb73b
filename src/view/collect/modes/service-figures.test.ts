/*
 * Checks the figures of services on plain records, with no checkout opened. Each record goes
 * through settledService first, since serviceTotals multiplies nothing out of a half-filled line:
 * it needs the quantity and transactionPrice set there.
 */
import { expect, test } from 'vitest';
import type { ServiceLine, ServiceRecord } from '@/backend/contract/service-line';
import { costByCategory } from '@/services/goods/service-cost';
import { holdsPromotion, serviceTotals, settledService } from './service-figures';

const YUAN = 10000;
const massage = { id: 'a', cardName: '抚触', cardTypeNo: '2', price: 580 * YUAN };

const gift = { ...massage, price: 68 * YUAN, ispromotion: '1', transactionPrice: 0 };
/**
 * Its own price would be 580 - 60 = 520, but inPromotion keeps the 500 given here, so two cost
 * 1000.
 */
const promoted = {
  ...massage,
  inPromotion: true,
  discountPrice: 60 * YUAN,
  transactionPrice: 500 * YUAN,
  cardNumber: 2,
};
const coupon = { ticketId: 'T1', price: -10 * YUAN, cardNumber: 3 };

// The 0.4 is less than half of one money unit: 5800000 - 0.4 rounds back to 5800000. The last row
// is 580 + 1000 + 0 - 10 = 1570, with 1 + 2 + 1 = 4 services, as a negative price isn't counted.
test.each<[string, (ServiceRecord | Partial<ServiceLine>)[], number, number]>([
  ['a service as the store lists it', [massage], 580, 1],
  ['at the member’s price, three times', [{ ...massage, discountPrice: 60 * YUAN, cardNumber: 3 }], 1560, 3],
  ['a discount that isn’t whole', [{ ...massage, discountPrice: 0.4 }], 580, 1],
  ['a quantity below one', [{ ...massage, cardNumber: 0 }], 580, 1],
  ['a gift, whatever it would cost', [massage, gift], 580, 2],
  ['a promotion’s price, not what is left of its own', [promoted], 1000, 2],
  ['a coupon, which counts once and is no service', [massage, coupon], 570, 1],
  ['all of them together', [massage, promoted, gift, coupon], 1570, 4],
])('the list costs what it holds: %s', (_case, services, yuan, count) => {
  const lines = services.map((line) => settledService(line as ServiceRecord));
  expect(serviceTotals(lines)).toEqual({ totalPrice: yuan * YUAN, totalCount: count });
  // Settled once more, after another change, nothing moves.
  expect(lines.map(settledService)).toEqual(lines);
});

// Category 2 gets 580 + 2 × 500 = 1580, category 1 gets 2 × 25 = 50; the coupon has no cardTypeNo
// and changes neither.
test('books pay by category; a promotion is found on any line', () => {
  const laundry = { id: 'b', cardName: '洗衣', cardTypeNo: '1', price: 25 * YUAN, cardNumber: 2 };
  const lines = [massage, laundry, promoted, coupon].map((line) => settledService(line as ServiceRecord));
  expect(costByCategory(lines)).toEqual({ '1': 50 * YUAN, '2': 1580 * YUAN });
  expect([holdsPromotion(lines), holdsPromotion(lines.slice(0, 2))]).toEqual([true, false]);
});
