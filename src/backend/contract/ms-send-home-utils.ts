import type { JsonBack, JsonText } from './json-text';
import type { Member } from './member';
import type { GoodsSales } from './sales-record';
import type {
  ConvertedSales,
  DeliveredLine,
  DeliveryDay,
  SaveSendParams,
  StoredDelivery,
  TakeOutFreightQuote,
  TurnedSale,
} from './send-home';
import type { FreightSalesInfo, PayWayArgument, SettlementResult, SoldLine } from './settlement';
import type { StoredDeliveries } from './take-out';

/** Goods of a sale on their way to the customer. */
export interface SendGoodsOrder {
  id: string;
  /** "shop", "logistics", "wms" or "lwms". */
  deliveryMode?: string;
  /** When they come, as slips show it. */
  sendTiemTotal?: string;
  receivePersonName?: string;
  receivePersonMoblie?: string;
  memberId?: string;
  wholeAdress?: string;
  province?: string;
  city?: string;
  /** The district. */
  area?: string;
  detailAddress?: string;
  /** The day, its time, and both as they were promised. */
  isTaday?: DeliveryDay;
  sendTimeSlot?: string;
  expectationSendTime?: string;
  weight?: string;
  logisticsBill?: string;
  logisticsCompany?: string;
  logisticsCompanyName?: string;
  /** How the courier is called. */
  exField2?: string;
  /** "2" for a courier who comes within the hour. */
  exField5?: string;
  /** "0" waiting, "1" done, "2" being done, "3" given up. */
  stockUpStatus?: string;
  createDate?: string;
  remarks?: string;
  /** What was noted while the goods were packed. */
  stockUpRemarks?: string;
}

interface SentGoods {
  /** @vital */
  msSendGoodsOrderDef: SendGoodsOrder;
  goodsSalesDetailList: SoldLine[];
}

export interface MsSendHomeUtils extends StoredDeliveries {
  /** What it costs to bring so many units; refused where nobody can. */
  queryTakeOutFreight(
    amount: number,
    delivery: JsonText<SaveSendParams>,
    units: number,
    hourly: boolean,
  ): TakeOutFreightQuote;
  /** What the warehouse has of these goods for a shop; the empty text is the till's own. */
  queryOfficeStockList(
    shopId: string,
    lines: JsonBack<DeliveredLine[]>,
  ): { goodsStockNumberList: { goodsId: string; valStockNumber: number }[] };
  queryMemberByid(memberId: string): Member | null;

  /** A finished sale is sent home, whole or with its lines' units by sender; "edit" changes how. */
  turnSendHomeBill(
    sale: JsonBack<TurnedSale>,
    lines: JsonBack<DeliveredLine[]> | '',
    type: 'add' | 'edit',
  ): boolean;
  cancelSendHomeData(salesNo: string): boolean;
  queryMsSendGoodsOrderInfo(salesNo: string): StoredDelivery;

  /** Finished sales of which something can still be delivered. Days are "yyyy-MM-dd". */
  queryGoodsSalesSendHomeList(
    shopId: string,
    text: string,
    member: string,
    goods: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 100,
  ): { goodssales: GoodsSales[] };
  queryGoodsSalesSendHomeDetailList(
    shopId: string,
    saleId: string,
    begin: string,
  ): { goodsSalesDetail: DeliveredLine[] };
  /** The lines of several sales, each with the units that can still be delivered. */
  queryGoodsSalesSendHomeDetailInfo(
    shopId: string,
    sales: JsonBack<GoodsSales[]>,
    begin: string,
  ): { goodsSalesDetail: DeliveredLine[] };
  /** Refused when the sales can't become this delivery. */
  checkSendHomeGoodsContainsAllSales(
    sales: JsonBack<GoodsSales[]>,
    lines: JsonBack<DeliveredLine[]>,
    freight: JsonText<number>,
    delivery: JsonText<SaveSendParams>,
    severalSenders: boolean,
  ): boolean;
  /** Saved at every call: it has no request id. */
  newTurnSendHomeBill(sales: JsonBack<ConvertedSales>, lines: JsonBack<DeliveredLine[]>): { salesNo: string };
  /** The same with a freight that the customer pays. */
  settlementFreightSales(
    requestId: string,
    salesInfo: JsonBack<FreightSalesInfo>,
    lines: JsonBack<DeliveredLine[]>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    changeToMemberCard: string,
  ): SettlementResult;

  /** How much of a refund to the member's card is his own money, and not a gift. For orders and freights. */
  calculateChangeMoney(documentNo: string, payWay: 'memberpay', amount: string): { realMoney: number };

  /** Nothing when the sale's goods aren't sent home. */
  querySendGoodsOrderInfo(salesNo: string): SentGoods | null;
  /** The delivery of several sales, by its own bill. */
  querySendGoodsOrderInfoByTakeOut(billNo: string): SentGoods | null;
  /** What one sender brings, by the number of his delivery. */
  querySendGoodsOrderInfoBySendDefId(deliveryId: string): SentGoods | null;
}
