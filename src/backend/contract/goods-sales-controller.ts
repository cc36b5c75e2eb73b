import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';

export interface GoodsSalesController {
  /**
   * The automatic price of a line for its buyer; what the answer holds replaces the line's own. Members and
   * pre-sale are empty texts when there is none.
   */
  autoGetPromotionPrice(
    line: JsonText<Partial<SalesGoodsLine>>,
    memberId: string,
    superMemberId: string,
    shopId: string,
    preSalesActivity: JsonText<unknown> | '',
    preSalesOrderId: string,
  ): { autoDiscountGoods: Partial<SalesGoodsLine> };
}
