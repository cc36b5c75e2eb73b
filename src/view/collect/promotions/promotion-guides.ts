/** Where each line has a guide of its own, gifts are credited to whoever sold the goods for which they are given. */
import type { LineReference, PromotionRelation } from '@/backend/contract/goods-package-controller';
import { setting } from '@/core/settings';
import { typedGuide } from '../guides/guide-rules';
import type { Sale, SaleGuide, SalesGoodsLine } from '../sale-state';

type Guide = Pick<SalesGoodsLine, 'guideId' | 'guideName' | 'guideNo' | 'exField2'>;

const guideOf = ({ guideId, guideName, guideNo, exField2 }: SalesGoodsLine): Guide => ({
  guideId,
  guideName,
  guideNo,
  exField2,
});

/** Whether this line is meant: by its key in the store, or by its goods where there is no key. */
export const isMeant = ({ indexId, goodsId }: LineReference, line: SalesGoodsLine): boolean =>
  indexId ? line.indexId === indexId : line.goodsId === goodsId;

/** Who sold the goods for which the gift is given; failing him, the first guide in the cart. */
function guideFor(
  gift: SalesGoodsLine,
  lines: readonly SalesGoodsLine[],
  relations: readonly PromotionRelation[],
): Guide | undefined {
  const relation = relations.find(({ goodsId }) => goodsId === gift.goodsId);
  const covered = relation?.gpRelMap?.[relation.promotionId] ?? [];
  const source = covered.find((reference) => !isMeant(reference, gift)) ?? covered[0];
  const seller =
    source && lines.find((line) => isMeant(source, line) && line.ispromotion !== '1' && !line.ticketFlag);
  const line = seller?.guideId ? seller : lines.find(({ guideId }) => guideId);
  return line && guideOf(line);
}

/** The guide who stands in the sale's field, where equal goods may have different guides. */
function guideOfSale(guide: SaleGuide): Guide | undefined {
  if (!guide.staffNo || !setting('posIdenticalPriceGoodsSupportDifferentSalesGuid')) return undefined;
  const typed = typedGuide(guide);
  return typed && { guideId: typed.id, guideName: typed.name, guideNo: typed.no };
}

export function creditGifts({ salesGoodsList, promotions, guide }: Sale): void {
  const relations = promotions.gpRelations ?? [];
  if (!setting('shopContainer') || !setting('isAllowPromotionGoodsGuide') || relations.length === 0) return;
  const gifts = salesGoodsList.filter((line) => line.ispromotion === '1' && !line.guideId);
  if (gifts.length === 0) return;
  const typed = guideOfSale(guide);
  for (const gift of gifts) Object.assign(gift, typed ?? guideFor(gift, salesGoodsList, relations));
}
