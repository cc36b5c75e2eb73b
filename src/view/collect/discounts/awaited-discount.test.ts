// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { app } from '@/core/application';
import { answering } from '@/core/screen/message-boxes-fixture';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { holdSale } from '../held-sales/hold-sale';
import { openMemberService } from '../member/member-fixture';
import { usePromotionList } from '../promotions/promotion-list';
import { openDiscount } from './open-discount';

/** The store takes something off the tea by itself. */
const [WATER, TEA] = ['6999010100012', '6999010100036'] as const;

let shop: ReturnType<typeof openMemberService>;
beforeEach(async () => {
  shop = openMemberService();
  // Both rights carry 0.5 as their value, the operator's lowest discount.
  app.userToken = { billdiscGoodsType: '0.5', billdiscBillType: '0.5' };
  await shop.scan(TEA);
});
afterEach(() => shop.close());

test.each<[string, () => unknown]>([
  ['the next goods come', () => shop.scan(WATER)],
  ['the customer pays', () => shop.settle()],
  ['the cart is held', () => holdSale(shop.cashier)],
  ['promotions are looked for', () => usePromotionList(shop.cashier).queryPromotion()],
])('goods that made way for a discount and got none cost what they did once %s', async (_, goOn) => {
  // The same line object is read to the end, so the price has to come back on the line itself.
  const [line] = shop.sale.salesGoodsList;
  const automatic = line!.dealPrice;
  // The callback gives no discount, so the tea is left at its higher price and the sale waits.
  await answering(Promise.resolve(openDiscount(shop.sale, 'billdiscBillType', () => {})));
  expect(line!.dealPrice).toBeGreaterThan(automatic);
  shop.calls.length = 0;
  // A second discount opened meanwhile must not fetch the automatic price; the calls were emptied
  // just before, so only this step counts.
  openDiscount(shop.sale, 'billdiscGoodsType', () => {});
  expect(shop.calls).not.toContain('autoGetPromotionPrice');
  await goOn();
  expect(line!.dealPrice).toBe(automatic);
  // Only some of the ways open the pay dialog. With one tea in the cart the total equals its
  // price, and must already be the lowered one.
  if (currentPayDialog()) expect(shop.sale.totals.totalPrice).toBe(automatic);
});
