/** The coupons that a member earns with packages. */

import { toJson } from '@/backend/contract';
import { PACKAGES } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { withOwnIds } from '@/view/pay/payable';
import { takeStoreLines } from '../cart/store-lines';
import { newPackageGifts, type Sale, sellsGoods } from '../sale-state';

/**
 * The coupons that the packages in the cart earn, worked out anew: after one has come or gone, after a release, and for
 * another member or way of selling. Each answer builds on the one before. False: the store hasn't told them all.
 */
export function goodsPackageSendTicketListFun(sale: Sale): boolean {
  sale.packageGifts = newPackageGifts();
  if (!app.msMember || !sellsGoods(sale) || sale.mode === 'return') return true;
  const packages = new Set(sale.salesGoodsList.flatMap(({ goodsPackageId }) => goodsPackageId || []));
  for (const packageId of packages) {
    const refused = takeGifts(sale, packageId);
    if (refused === null) continue;
    warn(`${refused}：未能核对包商品赠券`);
    return false;
  }
  return true;
}

function takeGifts(sale: Sale, packageId: string): string | null {
  const { combinationPackageRelations, combinationTicketPackageMap } = sale.packageGifts;
  const answer = answerTo([
    PACKAGES,
    'goodsPackageSendTicket',
    toJson(withOwnIds(sale.salesGoodsList)),
    packageId,
    toJson(combinationPackageRelations),
    toJson(combinationTicketPackageMap),
  ]);
  if (answer.end !== 'done' || !answer.data) return refusalIn(answer) ?? '没有查找到数据';
  const { goodsSalesList, goodsPromotionRelation, tickClassMap } = answer.data;
  // Of a package that earns nothing the store may have nothing to say.
  if (goodsSalesList.length > 0) takeStoreLines(sale, goodsSalesList);
  if (goodsPromotionRelation.length > 0)
    sale.packageGifts = {
      combinationPackageRelations: goodsPromotionRelation,
      combinationTicketPackageMap: tickClassMap,
    };
  return null;
}
