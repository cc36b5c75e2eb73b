import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { SaleInfo } from './promotion';

/** What a member's coupons of one brand type are asked for. */
export interface BrandCouponQuery {
  memberId: string;
  brandType: string;
  /** What is paid beside them: goods taken back, points, cash rounding. */
  exchangePayMoney: number;
  salesPointAmount: number;
  gainsLoss: number;
}

/** A member's shopping coupon of a brand, worked out for the cart that it was asked for. */
export interface BrandCoupon {
  idValue: string;
  couponCode: string;
  couponName: string;
  couponType: string;
  /** What it pays for this sale. */
  couponAmount: number;
  /** How that is shared over the lines, which are named by their \`indexId\`. */
  allocationDetails?: { identification: string; goodsId?: string; allocatedDiscountAmount: number }[];
}

/** A coupon that pays, as it goes to the store with the sale. */
export interface ChosenBrandCoupon extends BrandCoupon {
  /** The brand type under which it was chosen. */
  key: string;
  payWay: 'brand_coupon';
}

export interface BrandCouponController {
  queryAllocateShoppingCoupons(
    query: JsonText<BrandCouponQuery>,
    sale: JsonText<SaleInfo>,
    lines: JsonText<SalesGoodsLine[]>,
  ): BrandCoupon[];
  /** Makes sure of the coupons that are to pay for a stored sale. */
  couponFreeze(salesNo: string): boolean;
}
