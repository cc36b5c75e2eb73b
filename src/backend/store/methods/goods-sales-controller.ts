import type { GoodsSalesController } from '@/backend/contract/goods-sales-controller';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { type Db, first } from '../database';
import { memberById } from '../records/members';
import type { Shop } from '../records/shop';

/** The buyer's own price; what holds for everybody goes before it. */
function priceFor(db: Db, memberId: string, prices: Record<string, number>): number | undefined {
  const buyer = memberId ? String(memberById(db, memberId).levelId) : 'nonMember';
  return prices.unlimited ?? prices[buyer];
}

export const goodsSalesController = ({ db }: Shop): Answering<GoodsSalesController> => ({
  autoGetPromotionPrice: (line, memberId) => {
    const discount = first<{ id: string; pricesJson: string }>(
      db,
      'select id, pricesJson from autoDiscount where goodsId = ?',
      fromJson(line).goodsId ?? '',
    );
    if (!discount) return { autoDiscountGoods: {} };
    const memberLevelPriceMap: Record<string, number> = JSON.parse(discount.pricesJson);
    const dealPrice = priceFor(db, memberId, memberLevelPriceMap);
    return {
      autoDiscountGoods: {
        ...(dealPrice === undefined ? {} : { dealPrice }),
        autoDiscount: true,
        autoDisPromId: discount.id,
        promotionShare: '0',
        memberLevelPriceMap,
      },
    };
  },
});
