/** What a cashier has made of a cart before its customer pays: a discount, a promotion, a coupon, and a sum agreed on. */

import { app } from '@/core/application';
import type { Answer } from '@/core/calls/backend';
import { cartTotals, settledFields } from '@/view/collect/cart/cart-totals';
import { agreeOn, beginBargaining } from '@/view/collect/checkout/bargain-rounding';
import type { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { useCoupon } from '@/view/collect/coupons/coupon-use';
import { grantDiscount } from '@/view/collect/discounts/grant-discount';
import { openDiscount } from '@/view/collect/discounts/open-discount';
import { acceptPromotions } from '@/view/collect/promotions/accepted-promotions';
import { newDraft, queried, toggled } from '@/view/collect/promotions/promotion-draft';
import type { Sale } from '@/view/collect/sale-state';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';

type Shop = ReturnType<typeof openCheckout>;

const rules = { posGwdBarcode: '', moneyscale: 10000 };

/** A discount by hand, ten yuan off from a hundred on, and a coupon worth twenty. */
export function putFullCart({ sale, putInCart }: Shop): void {
  putInCart(420000, 3);
  sale.salesGoodsList[0]!.checked = true;
  Object.assign(app, { userToken: { ...app.userToken, billdiscGoodsType: '0.5' }, sortedMapDict: {} });
  openDiscount(sale, 'billdiscGoodsType', (discount) => {
    const refusal = grantDiscount(sale, discount, 411400, { chosen: '', typed: '' });
    if (refusal !== null) throw new Error(refusal);
  });
  if (!sale.salesGoodsList[0]!.manualDiscount) throw new Error('no discount');
  countCart(sale);
  const { list, ...draft } = done(queried(newDraft(sale)));
  const tenOff = list.find(({ id }) => id === 'p01')!;
  const chosen = toggled({ ...draft, list }, tenOff).draft;
  acceptPromotions(sale, chosen, done(chosen.business.submit(chosen)), []);
  countCart(sale);
  const refusal = useCoupon(sale, '20260101000000000006');
  if (refusal !== null) throw new Error(refusal);
  countCart(sale);
}

function done<T>(answer: Answer<T>): T {
  if (answer.end !== 'done' || !answer.data) throw new Error(JSON.stringify(answer));
  return answer.data;
}

/** The cashier screen does so by itself. */
function countCart(sale: Sale): void {
  for (const line of sale.salesGoodsList) Object.assign(line, settledFields(line, false, rules));
  sale.totals = cartTotals(sale, rules);
}

export const AGREED = 930000;

/** Each new payment begins with this sum; one that was sent has it. */
export function agreeOnSum({ sale }: Shop): void {
  const pay = currentPayDialog();
  if (!pay || pay.holder.sent || pay.state.bargain) return;
  const refusal = agreeOn(sale, pay, beginBargaining(sale, pay, null)!, AGREED, '');
  if (refusal !== null) throw new Error(refusal);
}
