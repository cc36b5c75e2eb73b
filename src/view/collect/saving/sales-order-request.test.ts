import { expect, test } from 'vitest';
import type { SalesInfo } from '@/backend/contract/settlement';
import { newPayDialogState } from '@/view/pay/pay-dialog-state';
import type { ReadyPayment } from '@/view/pay/pay-screen';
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
  const { payMoney, returnChange }: SalesInfo = JSON.parse(salesInfoJson!);
  expect([type, { payMoney, returnChange }]).toEqual(['preSales', { payMoney: undefined, ...expected }]);
});
