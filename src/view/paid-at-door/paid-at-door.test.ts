/*
 * Runs the payment at the door against a checkout fixture: first which ways and amount it opens
 * with, then what the stored order says once the delivery is booked. The orders are read from the
 * fixture's store before each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSalesDelivery } from '@/backend/contract/outside-orders';
import { answerTo } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { lastStoredOrder } from '@/view/collect/saving/last-order';
import { toPay } from '@/view/pay/received-money';
import { newDoorPayment, waysText } from './paid-at-door';

let till: ReturnType<typeof openCheckout>;
let orders: GoodsSalesDelivery[];
// A till of its own for each test, because the tests set faults and book a delivery.
beforeEach(() => {
  till = openCheckout();
  const answer = answerTo([GOODS, 'queryDeliveryOrder', '', '', 0, 2000]);
  orders = (answer.end === 'done' && answer.data?.goodsSalesDeliveryList) || [];
});
afterEach(() => till.close());

/** What is due, and what the store would be told. */
const opened = (salesNo: string) => {
  const pay = newDoorPayment(orders.find((order) => order.salesNo === salesNo)!);
  return pay && [toPay(pay), waysText(pay.state)];
};

test('it opens as was agreed on; what nobody can say is booked as nothing', () => {
  expect(opened('DF0001')).toEqual([599000, 'cash']);
  expect(opened('DF0002')).toEqual([538000, '{"cash":"200000","unionpay":"338000"}']);
  // A refusal counts as nothing agreed, so cash is proposed; a store that can't be reached gives
  // no payment at all and one message box.
  till.faults.deliveryOrderPay = 'refused';
  expect(opened('DF0003')).toEqual([420000, 'cash']);
  till.faults.deliveryOrderPay = 'unreachable';
  expect([opened('DF0003'), messageBoxes.length]).toEqual([null, 1]);
});

test('cash that was rounded at the door is what the sale has brought', () => {
  // The order is named here by what `deliveredOnce` sends as `homeId`, not by its `salesNo`.
  answerTo([GOODS, 'updateDeliveryOrder', 'PS0001', false, 'cash']);
  expect(lastStoredOrder()).toMatchObject({ totalPrice: 599000, gainsLoss: -300, receivedMoney: 599000 });
});
