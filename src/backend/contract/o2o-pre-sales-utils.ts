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
  /** By the number that the customer shows. */
  queryGoodsSalesDetailByExSalesNO(pickUpNo: string, shopId: string): OnlineOrder;
}
