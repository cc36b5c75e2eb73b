/** Deliveries as the shop's lists have them: what each sender brings, and the bill of all with its freight. */
import type { JsonText } from './json-text';
import type { SendGoodsOrder } from './ms-send-home-utils';
import type { GoodsSales } from './sales-record';
import type { CourierFields, SaveSendParams } from './send-home';
import type { PayWayArgument, SalesInfo, SettlementResult } from './settlement';
import type { GoodsSalesDetail } from './stored-sales';

/** What one sender brings. */
export interface SendHomeBill {
  sendHomeId: string;
  /** The sale that it belongs to. */
  salesNo: string;
  /** The bill on which its freight stands. */
  takeOutId: string;
  createDate?: string;
  /** Empty for a customer whom nobody knows. */
  memberId: string;
  memberNo: string;
  msName: string;
  msMobile: string;
  deliveryMode: string;
  /** As in `SendGoodsOrder`. */
  stockUpStatus?: string;
  logisticsBill?: string;
  logisticsCompanyId?: string;
  receivePersonName: string;
  receivePersonMoblie: string;
  wholeAdress: string;
  remarks?: string;
  stockUpRemarks?: string;
}

/** A delivery as its customer pays for it. */
export interface GoodsTakeOut {
  id: string;
  /** "cancel" once it was given up. */
  status: string;
  /** "0" while its freight is unpaid. */
  payStatus?: string;
  createDate: string;
  memberId: string;
  memberNo: string;
  memberName: string;
  memberMobile: string;
  /** What it costs, what coupons take off that, and what was charged after cash rounding. */
  dueFreight: number;
  discountMoney: number;
  realFreight: number;
  gainsLoss?: number;
  /** What the customer got into his hand, and what went onto his card. */
  returnChange?: number;
  transferMoney?: number;
  salesMemberPoint?: number;
  remarks?: string;
  receivePersonName: string;
  receivePersonMoblie: string;
  wholeAdress: string;
}

/** A freight that is paid after all. */
export type RepaidFreight = Omit<SalesInfo, 'guideId'> & { takeOutId: string };

/** A freight that goes back, with its amounts below 0. */
export interface FreightRefundInfo {
  takeOutId: string;
  salesNo: string;
  memberId: string;
  memberNo: string;
  salesMemberPoint?: number;
  remarks: string;
  duePay: number;
  discount: number;
  receivedMoney: number;
  realPay: number;
  gainsLoss: number;
  msAcctBookList: [];
  msAcctBookGoodsMoney: 0;
  promotionAcctBookList: [];
}

/** Who gets a delivery from now on. */
export interface ReceiverChange {
  /** The delivery's own number. */
  id: string;
  receivePersonName: string;
  receivePersonMoblie: string;
  province: string;
  city: string;
  /** The district. */
  area: string;
  detailAddress: string;
  wholeAddress: string;
}

/** The part of `MsSendHomeUtils` that looks after stored deliveries. Numbers are those of a delivery or of a bill. */
export interface StoredDeliveries {
  /** Times are "yyyy-MM-dd HH:mm:ss"; what is empty or null doesn't narrow the list. */
  queryGoodsSalesInfo(
    thisTill: boolean,
    shopId: string,
    text: string,
    member: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 2000,
    stockUpStatus: string | null,
    sendStatus: null,
    deliveryMode: string | null,
  ): { goodssales: SendHomeBill[] };
  /** What a delivery brings, summed by goods or line by line. */
  querySendHomeDetailSumList(deliveryId: string): { goodsSalesDetail: GoodsSalesDetail[] };
  querySendHomeDetailList(deliveryId: string): { goodsSalesDetail: GoodsSalesDetail[] };

  /** "3": its goods aren't packed any more. */
  cancelSendHomeBill(deliveryId: string, status: '3'): boolean;
  /** "1": its goods are packed. */
  editSendHomeStockStatus(deliveryMode: string, deliveryId: string, status: '1'): boolean;
  editSendHomeStockUpRemarks(remarks: string, deliveryId: string): boolean;
  /** The courier's own system numbers the waybill. */
  setLogisticsBill(deliveryId: string): boolean;
  cancelLogisticsNoBySendHomeId(deliveryId: string): boolean;
  modifyLogisticsInfo(courier: JsonText<CourierFields & { id: string }>): boolean;
  updateDeliveryMode(
    change: JsonText<{ sendHomeId: string; saveSendParams: SaveSendParams; prepareGoods: string }>,
  ): boolean;

  /** Days are "yyyy-MM-dd"; what is empty or null doesn't narrow the list. */
  queryTakeOutList(
    shopId: string,
    text: string,
    status: null,
    billNo: string,
    member: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 100,
  ): { goodsTakeOutList: GoodsTakeOut[] };
  queryGoodsTakeOutDetailList(billNo: string): {
    goodsTakeOutDetailList: GoodsSalesDetail[];
    /** The sale behind it, which says when the goods come. */
    goodsSales?: GoodsSales | null;
  };
  /** The lines of the sales whose goods it brings. */
  queryTakeOutDetailRelsList(billNo: string): { goodsSalesDetail: GoodsSalesDetail[] };
  querySendGoodsOrderListByTakeOut(billNo: string): { msSendGoodsOrderDefList: SendGoodsOrder[] };

  /** Refused when the coupons of an unpaid bill can't cover its freight any more. */
  validateUseTicketStatus(billNo: string, memberId: string): boolean;
  /** Saves how a stored bill was paid after all: once for each request id. */
  repeatSettlementFreightSales(
    requestId: string,
    freight: JsonText<RepaidFreight>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    channelTradeNo: string,
    tradeId: string,
    orderTradeNo: string,
    payId: string,
    parameters: JsonText<Record<string, unknown>>,
    changeToMemberCard: string,
  ): { date: string; salesNo: string; salesDate: string } | null;
  /** Gives up a bill that nobody has paid. */
  cancelTakeOutData(billNo: string): boolean;

  /** Refused where the delivery can't be given up; "1" for a freight that cost nothing. */
  checkCancelSendHomeBill(billNo: string): {
    freeFreight: string;
    freightPrice: number;
    freightDiscount: number;
  };
  /** Gives up a delivery that has cost nothing. */
  cancelGoodsTakeOut(billNo: string): boolean;
  /** Gives up a delivery and pays its freight back: once for each request id. */
  refundSettlementSales(
    requestId: string,
    refund: JsonText<FreightRefundInfo>,
    combinationPay: boolean,
    payWay: PayWayArgument,
  ): SettlementResult;
}
