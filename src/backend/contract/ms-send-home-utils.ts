import type { JsonText } from './json-text';
import type { PayWayArgument, SalesInfo, SettlementResult, SoldLine } from './settlement';

/** Goods of a sale on their way to the customer. */
export interface SendGoodsOrder {
  id: string;
  /** "shop" or "logistics". */
  deliveryMode?: string;
  sendTiemTotal?: string;
  receivePersonName?: string;
  receivePersonMoblie?: string;
  wholeAdress?: string;
  logisticsBill?: string;
  logisticsCompanyName?: string;
  /** How the courier is called. */
  exField2?: string;
  /** "2" for a courier who comes within the hour. */
  exField5?: string;
  remarks?: string;
}

export interface MsSendHomeUtils {
  settlementFreightSales(
    requestId: string,
    salesInfo: JsonText<SalesInfo>,
    lines: JsonText<SoldLine[]>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    changeToMemberCard: string,
  ): SettlementResult;
  /** Nothing when the sale's goods aren't sent home. */
  querySendGoodsOrderInfo(
    salesNo: string,
  ): { msSendGoodsOrderDef: SendGoodsOrder; goodsSalesDetailList: SoldLine[] } | null;
}
