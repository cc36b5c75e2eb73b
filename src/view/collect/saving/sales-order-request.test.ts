/*
 * Checks what the request says of money still open, of change, and of where goods were sold, for
 * pre-sales and for orders by phone. The cases go through `sent`, which builds a real request from
 * a new sale and a payment of 40000, and reads the header back from its JSON.
 */
import { expect, test } from 'vitest';
import type { SalesInfo } from '@/backend/contract/settlement';
import { app, newApplication } from '@/core/application';
import { newPayDialogState } from '@/view/pay/pay-dialog-state';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { setParameters } from '../checkout/checkout-fixture';
import { newSale, type SellingMode } from '../sale-state';
import { salesOrderRequest } from './sales-order-request';

const marks = { isShopMode: false, isO2oMode: false, isSalesPointMode: false, isSalesRebateMode: false };

test.each<[string, SellingMode, number, Partial<SalesInfo>]>([
  [
    'what stays open of goods ordered ahead isn’t missing',
    'pre_goods',
    100,
    { payMoney: 100, returnChange: 0 },
  ],
  ['who pays more for them gets change', 'pre_goods', 50000, { payMoney: 50000, returnChange: -10000 }],
  ['an early-access order is paid whole', 'pre_activity', 100, { returnChange: 39900 }],
])('%s', (_case, mode, receivedMoney, expected) => {
  const { type, payMoney, returnChange } = sent(mode, receivedMoney);
  // With 100 paid of 40000, 39900 is open: goods ordered ahead send 0 for it, an early-access
  // order sends it whole. With 50000 paid, the 10000 too much goes out as -10000 in spite of the
  // pre-sale.
  expect([type, { payMoney, returnChange }]).toEqual(['preSales', { payMoney: undefined, ...expected }]);
});

/** In a telesales shop too. */
test.each<[SellingMode, string | undefined]>([
  ['goods', undefined],
  ['pre_goods', 'O2O'],
  ['service', undefined],
])('by phone %s say where they were sold: %s', (mode, exField11) => {
  Object.assign(app, newApplication(), { currentUser: { shopType: '7' } });
  setParameters({ posSalesDoneMode: 'true' });
  // By phone asksClosing is false for plain goods but stays true for a pre-sale, which says O2O
  // because isShopMode is false. A service gets no goodsMarks at all.
  expect(sent(mode, 100).exField11).toBe(exField11);
});

function sent(mode: SellingMode, receivedMoney: number): SalesInfo & { type?: string } {
  const payment = {
    entered: { ...newPayDialogState(1), requestId: 'r' },
    lines: [],
    member: null,
    paytype: 'cash',
    freight: 0,
    freightDiscount: 0,
    total: 40000,
    gainsLoss: 0,
    stillDue: 40000,
    receivedMoney,
    returnMemberMoney: 0,
    points: 0,
  } as Partial<ReadyPayment> as ReadyPayment;
  const { type, salesInfoJson } = salesOrderRequest({ ...newSale(), mode }, payment, marks);
  return { type, ...JSON.parse(salesInfoJson!) };
}
