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
  settlementPreSales(...order: [...GoodsSettlement, activity: JsonOrEmpty<unknown>]): SettlementResult;
  queryPreSalesOrderPickInfo(pickId: string): { pickGoodsList: PickedGoods[] } | null;
}
