/*
 * Checks that sales which the store has saved but nobody has paid are named after a restart. The
 * helper leaves such sales behind, findLeftDocuments reads them into the shared list
 * leftDocuments, and the test compares that list before and after a like sale is paid.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openCheckout, payBy } from '@/view/collect/checkout/checkout-fixture';
import { replaceSale } from '@/view/collect/sale-state';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { findLeftDocuments, leftDocuments } from './left-documents';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Timers move on by themselves here, so payBy can be awaited without pushing the clock.
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  till = openCheckout();
});
afterEach(() => {
  till.close();
  vi.useRealTimers();
});

const refuses = '130000000000000091';
const pays = '130000000000000000';

/** Scanned, saved, and then the till dies; gives the sale's number. */
async function dieOverSale(units = 1): Promise<string> {
  till.putInCart(123400, units);
  await payBy(till.openDialog(), 'wxpay', refuses);
  const { salesNo } = till.sale.stage!.document.saved!;
  closePayDialog();
  replaceSale(till.sale);
  return salesNo;
}

const named = () => leftDocuments.map(({ no, money }) => [no, money]);

test('after a restart the till names what it had saved; once the same goods are paid, their copies say so', async () => {
  const copies = [await dieOverSale(), await dieOverSale()];
  const other = await dieOverSale(2);
  await findLeftDocuments();
  // Two units at 123400 make 246800.
  expect(named().sort()).toEqual([...copies.map((no) => [no, 123400]), [other, 246800]].sort());

  till.putInCart();
  await payBy(till.openDialog(), 'wxpay', pays);
  const saysSo = () => leftDocuments.filter(({ told }) => told.includes('同样的商品已由'));
  // The test doesn't look again itself, so it waits for the payment to refresh the list. The
  // copies match unsorted only while later sales get higher numbers.
  await vi.waitFor(() =>
    expect(
      saysSo()
        .map(({ no }) => no)
        .sort(),
    ).toEqual(copies),
  );
  expect(leftDocuments).toHaveLength(3);
});
