/** Stored sales and returns: listed, looked into, and brought to an end when their payment wasn't. */
import type { SalesGoodsLine } from './goods-record';
import type { JsonBack } from './json-text';
import type { GuideRecord } from './login-control';
import type { SendGoodsOrder } from './ms-send-home-utils';
import type { GoodsSales, UnfinishedPayLine } from './sales-record';
import type { JsonOrEmpty, PayWayArgument, SalesInfo, SentTicket } from './settlement';

/** A line as it was sold. */
export interface GoodsSalesDetail extends SalesGoodsLine {
  /** What coupons took off the line: a decimal text, empty without any. */
  exField14?: string;
}

/** How much one way paid. */
export interface PaidAmount {
  payWay: string;
  payName: string;
  payMoney: number;
}

/** A stored sale with its lines. */
export interface StoredSaleDetail {
  /** @vital */
  goodssales: GoodsSales;
  goodssalesDetail: GoodsSalesDetail[];
  salesPayAmountList?: PaidAmount[];
  /** The pre-sale order whose rest this sale is. */
  preSalesOrder?: {
    id?: string;
    payMoney?: number;
    goodsPickedList?: { goodsId: string; pickNumber: number }[];
  } | null;
  /** Goods that are still to be brought to the customer. */
  salesHomeInfo?: SendGoodsOrder | null;
  /** Gift cards and coupons that were given with the sale. */
  giftCouponsCount?: number;
  ticketTotalNumber?: number;
}

export interface StoredReturnDetail {
  goodsSalesDetailList: GoodsSalesDetail[];
  salesPayAmountList: PaidAmount[];
  /** False where the return can't be taken back. */
  isSendGiftCoupons?: boolean;
}

/** The header of a stored sale, with what its second payment changes. */
export type RepaidSale = GoodsSales &
  Partial<SalesInfo> & {
    /** "Y": the customer pays a part himself later. */
    selfPayFlag?: 'Y' | 'N';
  };

/** A stored document with the payment that it has got after all. */
export type LaterPayment<Document> = [
  requestId: string,
  document: JsonBack<Document>,
  payWay: PayWayArgument,
  combinationPay: boolean,
  channelTradeNo: string,
  tradeId: string,
  orderTradeNo: string,
  payId: string,
  parameters: JsonOrEmpty<Record<string, unknown>>,
  changeToMemberCard: string,
  lines: JsonBack<GoodsSalesDetail[]>,
];

/** "host": this till. */
export type SoldWhere = 'host' | 'shop';
/** Line by line, or summed by first-level or second-level kinds. */
export type SoldBy = 'sales' | 'one' | 'two';

/** One row of what was sold: a line of a sale, or a kind of goods. */
export interface SoldGoods {
  salesNo?: string;
  salesDate?: string;
  goodsName?: string;
  barCode?: string;
  dealPrice?: number;
  cashierName?: string;
  guideName?: string;
  msName?: string;
  kindName?: string;
  salesNumber: number;
  totalPrice: number;
}

export type Person = Pick<GuideRecord, 'id' | 'no' | 'name'>;

export interface StoredSales {
  /** The newest first. Dates are "yyyy-MM-dd"; what is empty doesn't narrow the list. */
  queryGoodsSalesInfoList(
    thisTill: boolean,
    shopId: string,
    text: string,
    member: string,
    goods: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 2000,
    guideId: string,
    always: true,
    finished: 'true' | 'false',
  ): { goodssales: GoodsSales[] };
  queryGoodsSalesDetailBySalesNo(
    thisTill: boolean,
    salesNo: string,
    shopId: string,
    nothing: '',
    ofSelfPay?: true,
  ): StoredSaleDetail;
  /** The same of a return. */
  querySalesDetails(thisTill: boolean, returnNo: string): StoredReturnDetail;
  /** The coupons that a sale gave. */
  queryTicketBySalesNO(salesNo: string): SentTicket[];

  /** How a document is to be paid, finished or not. */
  queryGoodsSalesAllGoodsSalesPay(documentNo: string): UnfinishedPayLine[];
  /** How the money of a return goes back, and how services are paid. */
  queryAllGoodsSalesPay(documentNo: string): UnfinishedPayLine[];

  /** Refused for a sale that another till has to finish. */
  checkSamePosSales(salesNo: string, purpose: 'repeat' | 'cancel'): boolean;
  /** Refused once the takings of the sale's shift are handed over. */
  checkRepeatSettCycle(cycleId: string): boolean;
  repeatSettlementSalesGoodsCheck(sale: JsonBack<RepaidSale>, lines: JsonBack<GoodsSalesDetail[]>): boolean;
  /** Refused when nothing is left to pay. */
  queryGoodsSalesPayStatus(salesNo: string): boolean;
  /** Saves how a stored sale was paid after all: once for each request id. */
  repeatSettlementSales(...payment: LaterPayment<RepaidSale>): boolean;
  /** Gives up a document that nobody has paid. */
  cancelSettlementSalesNoPay(salesNo: string): boolean;
  /** Refused for a return that isn't waiting for its refund. */
  checkGoodsSalesDetailNum(returnNo: string): boolean;
  /** Takes back a return whose money hasn't gone back. */
  cancelRefundSettlementSalesNoPay(returnNo: string): boolean;

  /** Who is logged in, and the people by whom sales can be searched. */
  getCurrentGuide(
    ofThisShop: 'true' | 'false',
    whom: 'ALL' | '1',
  ): { currentUser: Person; cashierList: Person[]; guideList: Person[] };
  /** Times are "yyyy-MM-dd HH:mm:ss"; what is empty doesn't narrow the list. */
  getSalesDetailInfo(
    begin: string,
    end: string,
    cashierId: string | null,
    guideId: string | null,
    salesNo: string,
    member: string,
    goods: string,
    where: SoldWhere,
    by: SoldBy,
  ): SoldGoods[];
}
