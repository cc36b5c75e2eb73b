import type { GoodsSettlement, JsonOrEmpty, SettlementResult } from './settlement';

export interface PreSalesOrderUtils {
  settlementPreSales(...order: [...GoodsSettlement, activity: JsonOrEmpty<unknown>]): SettlementResult;
}
