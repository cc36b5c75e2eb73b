import type { GoodsSettlement, SettlementResult } from './settlement';

export interface PhonePreSalesUtils {
  submitPhonePreSales(...order: GoodsSettlement): SettlementResult;
  phoneSalesPickUp(...pickUp: GoodsSettlement): SettlementResult;
}
