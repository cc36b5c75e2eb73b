/*
 * Prints gift card orders against the shop of the checkout fixture, with a printer that only
 * collects the data of each slip.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { PrintData } from '@/printing/content/print-data';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { type CardOrder, printCardOrder } from './card-records';

/**
 * Both tests add to this list and nothing empties it, so the second test looks at the last slip.
 */
const slips: PrintData[] = [];
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => slips.push(data) }));

let shop: ReturnType<typeof openCheckout>;
afterEach(() => shop.close());

test('an order whose payment the store doesn’t have gets its receipt, and none while the store is busy', () => {
  shop = openCheckout({ queryGoodsSalesPay: () => [] });
  const order = { order: { salesNo: 'LK1', receivedMoney: 0, duePay: 0 }, cards: [], pays: [] };
  const print = () => printCardOrder(order as unknown as CardOrder, true);
  expect([print(), slips]).toMatchObject([true, [{ salesNo: 'LK1', paytype: {} }]]);
  // Now the question itself fails, so printCardOrder stops before the printer and the one slip
  // from above stays alone.
  shop.faults.queryGoodsSalesPay = 'refused';
  expect([print(), slips.length]).toEqual([false, 1]);
});

test('a store that adds up goods only finds nothing due for cards: their receipt says what they cost', () => {
  shop = openCheckout();
  const order = { salesNo: 'LK2', receivedMoney: 1_500_000, duePay: 0, realPay: 1_000_000 };
  // duePay is 0, so realPay counts: 1,500,000 received less 1,000,000 leaves 500,000 as change.
  printCardOrder({ order, cards: [], pays: [] } as unknown as CardOrder, true);
  expect(slips.at(-1)).toMatchObject({ totalPrice: 1_000_000, receivedPrice: 1_500_000, dibsPrice: 500_000 });
});
