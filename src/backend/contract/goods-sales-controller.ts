import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { JsonOrEmpty } from './settlement';

/** What an automatic discount changes on a line; an empty record leaves it as it is. */
export interface AutoDiscountGoods {
  dealPrice?: number;
  autoDiscount?: boolean;
  autoDisPromId?: string;
  promotionShare?: string;
  memberLevelPriceMap?: Record<string, number>;
}

export interface GoodsSalesController {
  autoGetPromotionPrice(
    line: JsonText<Partial<SalesGoodsLine>>,
    memberId: string,
    superMemberId: string | null,
    departId: string | null,
    preSalesActivity: JsonOrEmpty<unknown>,
    preSalesOrderId: string,
  ): { autoDiscountGoods: AutoDiscountGoods };
}
