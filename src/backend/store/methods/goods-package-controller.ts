/*
 * Adds a goods package to a cart and tells which coupons come with it, as one answer made from
 * three steps.
 */
import type { GoodsPackageController } from '@/backend/contract/goods-package-controller';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { couponsFor, withPackage } from '../records/goods/packages';
import type { Shop } from '../records/shop/shop';

export const goodsPackageController = ({ db }: Shop): Answering<GoodsPackageController> => ({
  // The relations tell all coupons, those of earlier packages too.
  goodsPackageSendTicket: (lines, packageId, relations) => {
    const goodsSalesList = fromJson(lines);
    // Must run before couponsFor, which reads the relations returned here and not those that were
    // sent.
    const goodsPromotionRelation = withPackage(db, goodsSalesList, packageId, fromJson(relations));
    return {
      goodsSalesList,
      goodsPromotionRelation,
      tickClassMap: couponsFor(db, goodsPromotionRelation),
    };
  },
});
