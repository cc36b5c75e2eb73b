import type { DepositOrder, DepositOrderLine } from './deposit';
import type { JsonBack } from './json-text';
import type { O2oOrderDetail, O2oOrderLine, O2oRefund, O2oSalesOrder } from './outside-orders';

/** What the store says of a pick-up. */
export type PickedOnline = Partial<
  Pick<
    O2oSalesOrder,
    'logisticsType' | 'logisticsNo' | 'logisticsName' | 'deliveryType' | 'selfDeliveryOperator'
  >
> & { salesNo?: string; salesDate?: string };

/** Orders of the online mall. */
export interface O2OpreSalesUtils {
  initD(always: '1'): { getGoodsNeedCode: string };
  queryWebGoodsSalesInfo(
    text: string,
    shopId: string,
    status: string,
    pickType: string,
    pickShopType: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 100,
  ): { goodssales: O2oSalesOrder[] };
  /** By the number that the customer shows. */
  queryGoodsSalesDetailByExSalesNO(pickUpNo: string, shopId: string): O2oOrderDetail;
  /** Refused where no courier has to be chosen. */
  checkSubmitPreSales(id: string): boolean;
  /** "1": it goes out by courier. */
  queryPreDeliverInfo(externalSaleNo: string): string;
  submitPreSales(
    waybill: string,
    courier: string,
    requestId: string,
    order: JsonBack<O2oSalesOrder>,
    lines: JsonBack<O2oOrderLine[]>,
    guideId: string | null,
  ): PickedOnline;
  pickUpGoods(
    waybill: string,
    courier: string,
    shopId: string,
    externalSaleNo: string,
    guideId: string | null,
  ): boolean;
  /** Gives back a deposit, or what comes back of an order. Goods that were only put aside are for sale again. */
  refundO2oSales(
    ...refund:
      | [deposit: JsonBack<DepositOrder>, lines: JsonBack<DepositOrderLine[]>]
      | [
          requestId: string,
          order: JsonBack<O2oSalesOrder>,
          lines: JsonBack<O2oOrderLine[]>,
          guideId: string | null,
        ]
  ): O2oRefund;
  /** The reason stands in the remarks. */
  refuseO2oRefund(order: JsonBack<O2oSalesOrder>): boolean;
  modifyRemarks(order: JsonBack<O2oSalesOrder>): boolean;
}
