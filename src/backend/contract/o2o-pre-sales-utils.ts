import type { DepositOrder, DepositOrderLine } from './deposit';
import type { JsonText } from './json-text';

/** An order of the online shop that its customer fetches. */
export interface O2oSalesOrder {
  salesNo: string;
  /** "0" waits to be fetched, "1" was fetched. */
  salesStatus: string;
  realPay: number;
  msNo: string;
  memberNo: string;
  msName: string;
}

export interface O2oOrderLine {
  goodsId: string;
  barCode: string;
  goodsName: string;
  salesNumber: number;
  dealPrice: number;
  salesStatus: string;
}

export interface OnlineOrder {
  goodssales: O2oSalesOrder;
  goodssalesDetail: O2oOrderLine[];
}

export interface O2OpreSalesUtils {
  /** The goods of an online order that were put aside here are for sale again. */
  refundO2oSales(order: JsonText<DepositOrder>, lines: JsonText<DepositOrderLine[]>): boolean;
  /** By the number that the customer shows. */
  queryGoodsSalesDetailByExSalesNO(pickUpNo: string, shopId: string): OnlineOrder;
}
