import type { GoodsBaseUtils } from './goods-base-utils';
import type { DepositDetail } from './goods-record';
import type { JsonBack } from './json-text';
import type { RefundType, ReturnLine } from './returns';
import type { GoodsSales } from './sales-record';
import type { GoodsSettlement, JsonOrEmpty, PayWayArgument, SettlementResult } from './settlement';
import type { GoodsSalesDetail, PaidAmount, RepaidSale } from './stored-sales';

/** A line of a sale that may be exchanged. */
export interface ExchangeableLine extends GoodsSalesDetail {
  /** Units that can still come back. */
  usedExchangeNum: number;
}

/** A bill joins a return with the sale of the goods that were taken instead. */
export interface RefundExchangeRecord {
  exchangeNo: string;
  /** @otherwise createDate */
  exchangeDate: string;
  createDate: string;
  /** The sale whose goods came back. */
  oriSalesNo: string;
  /** The return, and the new sale. */
  refundSalesId: string;
  goodsSalesId: string;
  /** @otherwise goodsSalesId */
  salesNo: string;
  /** What the old goods are worth towards the new ones. Below 0 when gift cards were worth more than they. */
  refundAmount: number;
  /** What the new goods cost. */
  salesAmount: number;
  /** Received beside the credit; below 0 when the customer got money back. */
  exchangeDifference: number;
  /** The part of the credit that pays for the new goods. */
  exchangePayMoney: number;
  memberId: string;
  memberNo: string;
  memberName: string;
  memberMobile: string;
  remainPointAmount: number;
  cashierNo: string;
  cashierName: string;
  remarks: string;
}

/** Both documents of a bill, each with its lines. */
export interface RefundExchangeDetail {
  /** Units and amounts are below 0; `salesReturnNo` counts upwards. */
  refundSalesDetailList: ReturnLine[];
  goodsSalesDetailList: GoodsSalesDetail[];
  /** How the difference was paid, or given back below 0. */
  salesPayAmountList: PaidAmount[];
  /** @vital */
  goodsSales: GoodsSales;
  /** @vital */
  goodsRefund: GoodsSales & { oriSalesNo: string };
}

export interface GoodsSalesRefundExchangeUtils {
  /** "fail": the sale is being exchanged already, and that payment wasn't finished. */
  checkGoodsSalesRefundExchangeStatus(salesNo: string): { orderFlag: string; exchangeNo?: string };
  /** By the number of the bill, or of its new sale. */
  getMemberSalesCurPoints(
    exchangeNo: string,
    memberId: string,
    isReprint: 'true' | 'false',
  ): ReturnType<GoodsBaseUtils['GetMemberCurPoints']>;
  settlementRefundExchangeSales(
    ...exchange: [
      ...GoodsSettlement,
      deposits: JsonOrEmpty<DepositDetail[]>,
      refundType: 'FULL' | 'PART' | null,
      brandCoupon: string,
    ]
  ): SettlementResult;

  /** Sales that may be exchanged, the newest first. Times are "yyyy-MM-dd HH:mm:ss"; what is empty doesn't narrow the list. */
  queryGoodsSalesList(
    thisShop: boolean,
    shopId: string,
    text: string,
    member: string,
    goods: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 2000,
  ): { goodsSalesList: GoodsSales[] };
  queryGoodsSalesDetailList(salesNo: string): { salesDetailList: ExchangeableLine[] };

  /** The newest first. The text is looked for in the numbers of the bill, its documents and the sale before them. */
  queryGoodsSalesRefundExchangeList(
    shopId: string,
    text: string,
    oriSalesNo: string,
    mobile: string,
    goods: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 2000,
    finished: 'true' | 'false',
    thisTill: 'true' | 'false',
  ): { goodsSalesList: RefundExchangeRecord[] };
  queryGoodsSalesRefundExchangeDetailList(exchangeNo: string): RefundExchangeDetail;

  /** Gives up a bill that nobody has paid. */
  cancelSettlementRefundExchangeSales(exchangeNo: string): boolean;
  /** The sale whose goods came back, with those lines. */
  selectOriGoodsSalesInfo(
    oriSalesNo: string,
    returned: JsonBack<ReturnLine[]>,
  ): { oriGoodsSales: GoodsSales; oriGoodsSalesDetailList: ReturnLine[]; refundType: RefundType | '' };
  repeatSettlementExchangeGoodsCheck(
    sale: JsonBack<RepaidSale>,
    lines: JsonBack<GoodsSalesDetail[]>,
    refund: JsonBack<GoodsSales>,
    returned: JsonBack<ReturnLine[]>,
  ): boolean;
  /** Saves how a stored exchange was paid after all: once for each request id. */
  repeatSettlementRefundExchangeSales(
    requestId: string,
    bill: JsonBack<RefundExchangeRecord>,
    sale: JsonBack<RepaidSale>,
    refund: JsonBack<GoodsSales>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    channelTradeNo: string,
    tradeId: string,
    orderTradeNo: string,
    payId: string,
    parameters: JsonOrEmpty<Record<string, unknown>>,
    changeToMemberCard: 'true' | 'false',
    lines: JsonBack<GoodsSalesDetail[]>,
    returned: JsonBack<ReturnLine[]>,
  ): { salesDate: string };
}
