/** Goods that were ordered ahead, until they are fetched or paid back. Moments are milliseconds. */
import type { PreSalesActivity } from './pre-sales-order-utils';
import type { GoodsSales } from './sales-record';
import type { SalesInfo, SentTicket, SoldLine } from './settlement';
import type { GoodsSalesDetail, PaidAmount } from './stored-sales';

/** An order, or the refund of one. */
export interface PreSalesOrder extends Omit<GoodsSales, 'salesNo'> {
  id: string;
  /** Of goods that may be paid in part: the advance, and what is still due. */
  payMoney?: number;
  balance?: number;
  /** "INITAL" until it becomes a sale, "OK" from then on, "CANCEL" once it is given up. */
  salesFlag: string;
  /** The days from and until which it can become a sale. */
  salesStartDate?: number;
  salesEndDate?: number;
  /** "1": its member may not buy goods. */
  memberSalesFlag?: string | number | null;
  /** The sale that it has become, and the refund that gave it up. */
  orderSalesId?: string | null;
  orderRefundId?: string | null;
  /** "1": all goods are to stay in the shop; "2": all are fetched. */
  salesPickType?: string | number | null;
  pickType?: '0' | '1' | null;
  desShopType?: string | null;
  desShopValue?: string | null;
  discountMoney?: number;
  realFreight?: number;
}

export interface PreSalesOrderLine extends Omit<GoodsSalesDetail, 'barCode'> {
  barcode: string;
  /** What coupons took off it. */
  shareMoney?: number;
  /** Units fetched before, and those that stay in the shop as a deposit. */
  pickNumber?: number;
  depositNumber?: number;
  /** These goods may not stay. */
  depositLimitFlag?: boolean;
}

/** The same with what is handed out, and what is left in the shop, now. */
export interface HandedOutLine extends PreSalesOrderLine {
  pickingNumber: number;
  depositingNumber: number;
}

export interface PreSalesOrderDetail {
  /** @vital */
  preSalesOrder: PreSalesOrder & {
    /** Coupons have paid for it. */
    useTicketFlag?: boolean;
    /** "0": it can't become a sale now. */
    salesGoodsFlag?: string | number | null;
  };
  preSalesOrderDetail: PreSalesOrderLine[];
  preSalesActivity: PreSalesActivity | null;
  salesPayAmountList: PaidAmount[];
  refundPayAmountList: PaidAmount[];
  /** Gift cards and other coupons that came with it. */
  giftCouponsCount?: number;
  ticketTotalNumber?: number;
  /** How the rest was paid with the sale that a goods order has become, and paid back with its return. */
  goodsSalesPayAmountList?: PaidAmount[];
  returnSalesPayAmountList?: PaidAmount[];
}

/** A stored order with what its second payment changes. */
export type RepaidOrder = PreSalesOrder & Partial<SalesInfo>;

export interface DepositedGoods extends SoldLine {
  id: string;
  barCode: string;
  depositNumber: number;
}

/** An order of an activity that has become a sale. */
export interface PreActivityIssueResult {
  salesNo: string;
  salesDate: string;
  salesInfo?: GoodsSales;
  salesGoodsList?: GoodsSalesDetail[];
  sendTicketList?: SentTicket[];
  promotionSendTicketList?: SentTicket[];
  isSendTicket?: string;
  /** What stays in the shop, and until when. */
  depositDetailList?: DepositedGoods[];
  printPickDate?: string;
}

/** Goods of an order that the customer fetches. */
export interface PickedGoods extends SoldLine {
  /** The line of the order. */
  id: string;
  /** Units fetched now, and those fetched before. */
  pickingNumber: number;
  pickedNumber: number;
}

/** One pick-up of an order. */
export interface PreSalesOrderPick {
  id: string;
  preSalesId: string;
  memberId: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  createDate: string;
}

/** An order that is paid back whole. Amounts are below 0. */
export interface PreSalesRefundInfo {
  id: string;
  salesNo: string;
  memberId: string;
  memberNo?: string;
  remarks: string;
  duePay: number;
  realPay: number;
  receivedMoney: number;
  discount: number;
  gainsLoss: number;
  returnChange: 0;
  /** Points that go back. */
  salesMemberPoint?: number;
}
