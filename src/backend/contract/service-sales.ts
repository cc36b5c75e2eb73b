/** Stored sales of services, and how those that were left unpaid come to an end. */
import type { JsonBack } from './json-text';
import type { ServiceLine } from './service-line';
import type { JsonOrEmpty, PayWayArgument, SalesInfo } from './settlement';

export interface ServiceSalesRecord {
  serviceSalesNo: string;
  createDate: string;
  salesDate: string;
  /** Empty without a member. */
  memberId: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  guideNo?: string;
  guideName?: string;
  remarks?: string;
  /** What cash rounding added to the services, or took from them. */
  gainsLoss?: number;
  /** "CANCEL" for one that was given up. */
  salesFlag?: string;
  /** "1" and "60" for one that waits for its payment. */
  delFlag?: string;
  status?: string;
}

/**
 * One or several cards of a kind, or a coupon; `transactionPrice` is what the whole line has cost. What was received is
 * spread over the lines; what went back stands on the last.
 */
export interface ServiceSalesDetailLine extends ServiceLine {
  /** "pointExchange" for what points have bought. */
  type?: string;
  receivedMoney?: number;
  /** Below 0 for change that went back. */
  returnChange?: number;
  /** Coupons of one class share a line on slips. */
  classId?: string;
}

/** The sale with all that its second payment changes. */
export type RepaidServiceSale = ServiceSalesRecord &
  Pick<
    SalesInfo,
    | 'realPay'
    | 'gainsLoss'
    | 'receivedMoney'
    | 'returnChange'
    | 'returnMemberCard'
    | 'returnMemberMoney'
    | 'salesMemberPoint'
    | 'receivePaymentDefList'
    | 'offOnlinePayOtherInfoList'
  > & {
    salesNo: string;
    /** What its lines have cost. */
    totalPay: number;
    /** A coupon has paid for one of them. */
    useTicketFlag?: true;
  };

export interface ServiceSales {
  /** By a part of the sale's number and of its member; "0" asks for unpaid ones, "1" for paid ones. */
  queryServiceList(
    sale: string,
    member: string,
    begin: string,
    end: string,
    payStatus: '' | '0' | '1',
    from: 0,
    atMost: 2000,
  ): { serviceList: ServiceSalesRecord[] };
  queryServiceDetails(serviceSalesNo: string): ServiceSalesDetailLine[];
  /** Refused once the takings of the sale's shift are handed over. */
  checkRepeatSettCycle(serviceSalesNo: string): boolean;
  cancelSettlementServiceNoPay(serviceSalesNo: string): boolean;
  /** Saves how a stored sale was paid after all: once for each request id. */
  repeatSettlementService(
    requestId: string,
    sale: JsonBack<RepaidServiceSale>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    channelTradeNo: string,
    tradeId: string,
    orderTradeNo: string,
    payId: string,
    parameters: JsonOrEmpty<Record<string, unknown>>,
    changeToMemberCard: string,
  ): boolean;
}
