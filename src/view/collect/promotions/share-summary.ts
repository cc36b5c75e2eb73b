/** How promotions and coupons are spread over the cart, for whoever looks for a fault: nothing here changes the sale. */
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import { promotionRelations, type Sale, type SalesGoodsLine } from '../sale-state';
import { isMeant } from './promotion-guides';

function summary(line: SalesGoodsLine) {
  const { id, barCode, dealPrice, goodsName, indexId, salesNumber, totalPrice } = line;
  const { sharePromMoney = 0, shareTicketMoney = 0 } = line;
  return {
    id,
    barCode,
    dealPrice,
    goodsName,
    indexId,
    salesNumber,
    sharePromMoney,
    shareTicketMoney,
    totalPrice,
    totalPriceAfterShare: totalPrice - sharePromMoney - shareTicketMoney,
  };
}

const mkGoodsShareInfo = ({ salesGoodsList }: Sale) => salesGoodsList.map(summary);

/** Each relation with the lines that it means. */
const mkGpRelationsData = (sale: Sale) =>
  promotionRelations(sale).map((relation: PromotionRelation) => ({
    ...relation,
    relGoods: Object.fromEntries(
      Object.entries(relation.gpRelMap ?? {}).map(([promotionId, references]) => [
        promotionId,
        references.flatMap((reference) =>
          sale.salesGoodsList.filter((line) => isMeant(reference, line)).map(summary),
        ),
      ]),
    ),
  }));

export const debugData = (sale: Sale): Record<string, unknown> => ({
  促销关系: mkGpRelationsData(sale),
  用券关系: sale.coupons.goodsTicketRelationList,
  商品详情_立减分摊: mkGoodsShareInfo(sale),
});
