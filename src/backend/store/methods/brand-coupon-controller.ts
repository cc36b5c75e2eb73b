/*
 * Decodes the query and lines of a sale and lets the coupon records pick what fits. couponFreeze
 * answers true once checkHeldCoupons returns, so a refusal can only come as an error.
 */
import type { BrandCouponController } from '@/backend/contract/brand-coupon-controller';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { brandCouponsFor, checkHeldCoupons } from '../records/promotions/brand-coupons';
import type { Shop } from '../records/shop/shop';

export const brandCouponController = ({ db }: Shop): Answering<BrandCouponController> => ({
  queryAllocateShoppingCoupons: (query, _sale, lines) =>
    brandCouponsFor(db, fromJson(query), fromJson(lines)),
  couponFreeze: (salesNo) => {
    checkHeldCoupons(db, salesNo);
    return true;
  },
});
