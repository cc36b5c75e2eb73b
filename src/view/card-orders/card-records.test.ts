import { afterEach, expect, test, vi } from 'vitest';
import type { PrintData } from '@/printing/content/print-data';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { type CardOrder, printCardOrder } from './card-records';

const slips: PrintData[] = [];
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => slips.push(data) }));

let shop: ReturnType<typeof openCheckout>;
afterEach(() => shop.close());

test('an order whose payment the store doesn’t have gets its receipt, and none while the store is busy', () => {
  shop = openCheckout({ queryGoodsSalesPay: () => [] });
  const order = { order: { salesNo: 'LK1', receivedMoney: 0, duePay: 0 }, cards: [], pays: [] };
  const print = () => printCardOrder(order as unknown as CardOrder, true);
  expect([print(), slips]).toMatchObject([true, [{ salesNo: 'LK1', paytype: {} }]]);
  shop.faults.queryGoodsSalesPay = 'refused';
  expect([print(), slips.length]).toEqual([false, 1]);
});
