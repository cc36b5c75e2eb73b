import { afterEach, beforeEach, expect, test } from 'vitest';
import { answering } from '@/core/screen/message-boxes-fixture';
import { newView } from '@/view/collect/cashier';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { beginReturn } from '@/view/collect/returns/return-mode';
import { settleReturn } from '@/view/collect/returns/sale-return';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { setPicked } from './return-lines';

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  shop = openCheckout();
});
afterEach(() => {
  closeRefund();
  shop.close();
});

/** Goods for 20 and 10 yuan, of which a coupon has paid 5. */
test.each([
  [[1, 1], 25],
  [[1, 0], 20],
])('of a sale with a coupon %s come back', async (units, yuan) => {
  const { sale } = shop;
  await answering(beginReturn(sale, 'some', 'TH0018'));
  for (const [place, count] of units.entries()) setPicked(sale.salesGoodsList[place]!, count);
  await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  const open = currentRefund()!;
  expect(open.state.total).toBe(yuan * 10_000);
  await answering(settle(open));
  expect([currentRefund(), sale.lastOrder]).toMatchObject([
    null,
    { name: '退款（cash）', money: yuan * 10_000 },
  ]);
});
