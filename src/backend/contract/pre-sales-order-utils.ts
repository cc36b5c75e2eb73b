import type { PromotionRelation } from './goods-package-controller';
import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { GoodsSettlement, JsonOrEmpty, SettlementResult, SoldLine } from './settlement';

/** Goods of a pre-sale order that the customer fetches. */
export interface PickedGoods extends SoldLine {
  /** Units fetched now, and those fetched before. */
  pickingNumber: number;
  pickedNumber: number;
}

export interface PreSalesOrderUtils {
  /** "fail": the order has become a sale whose payment wasn't finished. */
  checkPreSalesOrderStatus(orderId: string): { orderFlag: string; orderSalesId?: string };
  /** Whether the activity allows these promotions, or a sale without any; an error refuses. */
  checkPreActivityPromotion(
    activity: JsonText<unknown>,
    relations: JsonText<PromotionRelation[]>,
    cart: JsonText<SalesGoodsLine[]>,
  ): unknown;
  settlementPreSales(...order: [...GoodsSettlement, activity: JsonOrEmpty<unknown>]): SettlementResult;
  queryPreSalesOrderPickInfo(pickId: string): { pickGoodsList: PickedGoods[] } | null;
}
