import type { JsonBack } from './json-text';
import type { O2oOrderDetail, O2oOrderLine, O2oRefund, O2oSalesOrder } from './outside-orders';
import type { GoodsSettlement, SettlementResult } from './settlement';

/** Orders by phone: taken for a shop, which hands them out and takes their money. */
export interface PhonePreSalesUtils {
  submitPhonePreSales(...order: GoodsSettlement): SettlementResult;
  phoneSalesPickUp(...pickUp: GoodsSettlement): SettlementResult;
  queryPhoneGoodsSalesInfo(
    text: string,
    shopId: string,
    status: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 100,
  ): { goodssales: O2oSalesOrder[] };
  queryGoodsSalesDetailByPhoneSalesNO(orderNo: string, shopId: string): O2oOrderDetail;
  /** It is cancelled only where `success` beside the data is true. */
  cancelPhoneSales(orderNo: string): boolean;
  /** Hands over an order that was paid before. */
  pickUpGoods(shopId: string, saleNo: string): boolean;
  refundO2oSales(
    requestId: string,
    order: JsonBack<O2oSalesOrder>,
    lines: JsonBack<O2oOrderLine[]>,
  ): O2oRefund;
  refuseO2oRefund(order: JsonBack<O2oSalesOrder>): boolean;
}
