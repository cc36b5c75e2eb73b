/** Orders that didn't start at the till: of the online mall, or taken by phone. */
import type { JsonBack } from './json-text';
import type { GoodsSales } from './sales-record';
import type { PayWayArgument } from './settlement';
import type { GoodsSalesDetail } from './stored-sales';

/** "0" waits, "1" was handed over, "2" is stocked up, "3" was fetched in part; of phone orders "3" is cancelled. */
export type PickStatus = '0' | '1' | '2' | '3';

export interface O2oSalesOrder {
  id: string;
  salesNo: string;
  salesDate: string;
  /** The mall's number, which its customer shows; of a phone order the sale that settles it, empty until then. */
  externalSaleNo: string;
  salesdepartId: string;
  salesStatus: PickStatus | '';
  /** "1": its customer wants his money back. */
  refundStatus?: string;
  /** "1": its lines can come back. */
  salesType: string;
  salesSource?: string;
  /** "N": the customer fetches it. */
  isShopDeliver?: string;
  /** "Inv": who hands it out has to be named. */
  exField7?: string;
  realPay: number;
  receivedMoney: number;
  gainsLoss?: number;
  memberId?: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  remainPointAmount?: number;
  guideId?: string | null;
  guideNo?: string | null;
  guideName?: string | null;
  pickGuideId?: string | null;
  /** The pick-up as the store has booked it. */
  pickSalesNo?: string;
  pickDate?: string;
  /** "self" by the shop's own people, "logistics" by courier; empty while nobody brings it. */
  deliveryType?: string | null;
  deliveryTypeName?: string;
  selfDeliveryOperator?: string | null;
  selfDeliveryOperatorInfo?: string | null;
  logisticsType?: string | null;
  logisticsName?: string | null;
  logisticsNo?: string | null;
  /** Receiver and courier: "label:value" between commas. */
  logisticsInfo?: string | null;
  remarks?: string | null;
}

export interface O2oOrderLine extends GoodsSalesDetail {
  salesStatus?: string;
  /** Units that are handed over, and those that come back now. */
  otoSalesNumber?: number;
  salesReturnNo?: number;
}

export interface O2oOrderDetail {
  /** @vital */
  goodssales: O2oSalesOrder;
  goodssalesDetail: O2oOrderLine[];
}

/** "READY": the goods were only put aside, and are for sale again; otherwise units came back. */
export interface O2oRefund {
  /** @vital */
  salesFlag: string;
}

/** A sale that its customer pays by himself after it was closed. */
export interface SelfPayOrder extends GoodsSales {
  /** "0" due, "1" paid, "2" cancelled. */
  selfPayStatus?: string;
  selfPayDuePay?: number;
  selfPayRealPay?: number;
  selfPayDate?: string;
  selfPayRefundDate?: string;
  /** False while the back office hasn't got the sale yet. */
  selfPayCanPay?: boolean;
  /** "0" or "2" by WeChat, any other by Alipay. */
  selfPayChannel?: string;
  /** Of what he pays, the goods and the freight. */
  selfGoodsFee?: number;
  selfFreightFee?: number;
  freightRealPrice?: number;
  /** Until when he can pay. */
  selfTimeOut?: string;
}

/** JPEG pictures in Base64; empty where there is none. */
export interface SelfPayQrcode {
  payQrCodeMinApp?: string;
  payQrCodeCashier?: string;
  /** "true": the mini program takes the payment. */
  qomselfpayo2oflag?: string;
}

/** Goods on their way to a customer who pays when they come. */
export interface GoodsSalesDelivery extends GoodsSales {
  /** "Sending": nobody has told that he has them. */
  deliveryStatus: string;
  homeId: string;
}

/** A way by which an order is to be paid at the door. */
export interface DeliveryPayLine {
  payType: string;
  payMoney: number;
}

/** What the store is asked about orders from outside, besides the classes that they have for themselves. */
export interface OutsideOrders {
  /** The customer fetches an online order whole. */
  sumbitOTO(
    requestId: string,
    order: JsonBack<O2oSalesOrder>,
    lines: JsonBack<O2oOrderLine[]>,
    nothing: null,
  ): boolean;
  querySelfPayOrderList(
    state: string,
    thisTill: boolean,
    shopId: string,
    text: string | null,
    member: string,
    goods: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 2000,
    guideNo: string,
  ): { goodssales: SelfPayOrder[] };
  getSelfPayQrcode(id: string): SelfPayQrcode;
  queryDeliveryOrder(
    begin: string,
    end: string,
    from: 0,
    atMost: 2000,
  ): { goodsSalesDeliveryList: GoodsSalesDelivery[] };
  deliveryOrderPay(homeId: string): DeliveryPayLine[];
  /** Delivered and paid: by one way alone, or by several with their amounts. The store says what it has booked. */
  updateDeliveryOrder(homeId: string, combinationPay: boolean, payWay: PayWayArgument): boolean;
}
