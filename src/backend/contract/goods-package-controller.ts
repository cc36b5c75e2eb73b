import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';

/** A line of the cart: by its `indexId`, or where that is missing by its goods. */
export interface LineReference {
  indexId?: string;
  goodsId?: string;
}

/** Which lines of the cart a promotion or package covers. What else it holds is the store's own. */
export interface PromotionRelation {
  goodsId?: string;
  promotionId: string;
  gpRelMap?: Record<string, LineReference[]>;
  [more: string]: unknown;
}

/** Coupons of one class that the sale will give. */
export interface GiftedCoupon {
  sendedNum: number;
  money?: number;
  /** "1": worth what the sale comes to. */
  moneyMode?: string;
  /** Its class. */
  name?: string;
  /** The amount before the cashier lowered it. */
  oriMoney?: number;
}

/** By class. */
export type GiftedCoupons = Record<string, GiftedCoupon>;

export interface GoodsPackageController {
  /** The coupons that a package earns its buyer, beside those of the packages asked about before. */
  goodsPackageSendTicket(
    lines: JsonText<SalesGoodsLine[]>,
    packageId: string,
    relations: JsonText<PromotionRelation[]>,
    coupons: JsonText<GiftedCoupons>,
  ): {
    goodsSalesList: SalesGoodsLine[];
    goodsPromotionRelation: PromotionRelation[];
    tickClassMap: GiftedCoupons;
  };
}
