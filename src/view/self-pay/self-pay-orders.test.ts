/*
 * Varies one order to check amountsOf: freight counts only for a sale that is sent home (500 +
 * 60), and a return with selfPayStatus '1' lacks nothing, so its whole 300 counts as paid.
 */
import { expect, test } from 'vitest';
import type { SelfPayOrder } from '@/backend/contract/outside-orders';
import { amountsOf } from './self-pay-orders';

const order = { salesType: '1', realPay: 500, receivedMoney: 300, freightRealPrice: 60, selfPayDuePay: 200 };

test.each([
  ['a sale', {}, [500, 300, 200]],
  ['one that is brought', { sendHomeFlag: true }, [560, 360, 200]],
  ['a return', { salesType: '2', selfPayStatus: '1' }, [300, 300, 0]],
])('what an order comes to, was paid and still lacks: %s', (_, changes, expected) => {
  const { whole, paid, due } = amountsOf({ ...order, ...changes } as SelfPayOrder);
  expect([whole, paid, due]).toEqual(expected);
});
