/*
 * Checks the arithmetic of the cart without a screen or watchers: plain sales go into cartTotals,
 * single lines into settledFields, and the results are compared with amounts worked out by hand.
 * The two steps are tested apart. cartTotals takes its goods lines as they are and doesn't settle
 * them first, so a row for it must hold prices and units that are final already.
 */
import { expect, test } from 'vitest';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { type Exchange, newReturn, newSale, type Sale, type SalesGoodsLine } from '../sale-state';
import { cartTotals, settledFields } from './cart-totals';

/**
 * Goods made by `line` have barcode 1 and are no bags unless a row says so. The moneyscale divides
 * only totalOldPrice.
 */
const rules = { posGwdBarcode: '7,8', moneyscale: 10000 };
/**
 * Fields in `more` win over the defaults. The cast lets a row leave out what the sums don't read.
 */
const line = (dealPrice: number, salesNumber: number, more: Partial<SalesGoodsLine> = {}) =>
  ({ barCode: '1', salesPrice: dealPrice, dealPrice, salesNumber, ...more }) as SalesGoodsLine;

// The first row gives 3 × 12345 + 5000 = 42035, which is 420.35 hundreds and so 42000. Rounding
// comes once, after the sum.
test.each<[string, Partial<Sale>, { totalPrice: number; totalCount: number }]>([
  [
    'amounts below a hundredth of a yuan are rounded',
    { salesGoodsList: [line(12345, 3), line(5000, 1)] },
    { totalPrice: 42000, totalCount: 4 },
  ],
  ['halves go up', { salesGoodsList: [line(42050, 1)] }, { totalPrice: 42100, totalCount: 1 }],
  [
    'a coupon takes off its money and is no piece',
    { salesGoodsList: [line(300000, 2), line(-100000, 1)] },
    { totalPrice: 500000, totalCount: 2 },
  ],
  [
    'a return counts what comes back',
    { mode: 'return', salesGoodsList: [line(10000, 5, { salesReturnNo: 2 })] },
    { totalPrice: 20000, totalCount: 2 },
  ],
  [
    'a full return within an exchange gives what was paid',
    {
      mode: 'return',
      returned: newReturn({
        sale: { realPay: 18000 } as GoodsSales,
        scale: 'FULL',
        exchange: {} as Exchange,
      }),
      salesGoodsList: [line(10000, 2, { salesReturnNo: 2 })],
    },
    { totalPrice: 18000, totalCount: 2 },
  ],
  [
    'and what its lines cost when a part of it has come back before',
    {
      mode: 'return',
      returned: newReturn({
        sale: { realPay: 18900 } as GoodsSales,
        scale: 'FULL',
        exchange: {} as Exchange,
      }),
      salesGoodsList: [line(8400, 2, { salesReturnNo: 1, returnToltalNum: 1 })],
    },
    { totalPrice: 8400, totalCount: 1 },
  ],
  [
    'services cost their price less the discount',
    {
      mode: 'service',
      salesServiceList: [{ price: 100000, discountPrice: 20000, transactionPrice: 0, cardNumber: 2 }],
    },
    { totalPrice: 160000, totalCount: 2 },
  ],
  [
    'gift cards cost their amount',
    { mode: 'card', cardGoodsList: [{ amount: '1000000' }, { amount: '500000' }] },
    { totalPrice: 1500000, totalCount: 2 },
  ],
])('%s', (_, content, totals) => {
  expect(cartTotals({ ...newSale(), ...content }, rules)).toMatchObject(totals);
});

// One line's total isn't rounded: the coupon stays at -100, and its 3 units become 1.
test.each<[string, SalesGoodsLine, Partial<SalesGoodsLine>]>([
  ['a coupon is there once', line(-100, 3, { ticketFlag: true }), { salesNumber: 1, totalPrice: -100 }],
  [
    'a shopping bag costs nothing',
    line(3000, 2, { barCode: '8' }),
    { dealPrice: 0, printPrice: 3000, totalPrice: 0 },
  ],
  [
    'goods at their normal price have no discount by hand',
    line(3000, 1, { normalPrice: true, manualDiscount: 'DZ' }),
    { manualDiscount: '', disValue: '', totalPrice: 3000 },
  ],
])('%s', (_, given, fields) => {
  expect(settledFields(given, false, rules)).toEqual(expect.objectContaining(fields));
});
