import type { GoodsBaseRecord, SecurityCodeRow } from './goods-record';
import type { JsonBack, JsonText } from './json-text';
import type { GoodsSales } from './sales-record';

type CodedFields = Pick<
  GoodsBaseRecord,
  | 'securityCodeFlag'
  | 'useSrmFlag'
  | 'seriesNumber'
  | 'securityCode'
  | 'newSeriesNumber'
  | 'newSecurityCode'
  | 'specialBottomCode'
  | 'checkBottomCode'
  | 'checkRegularExpression'
>;

/** Goods that are given in place of sold ones. */
export interface Substitute extends CodedFields {
  newGoodsId: string;
  name: string;
  barCode?: string;
  /** Units of the sold line for which they are given. */
  exNum: number;
}

/** A line of a sale whose goods may be exchanged for others, without money. */
export interface LineToExchange extends CodedFields {
  /** Names the line within its sale. */
  tempCode: string;
  goodsId: string;
  goodsName: string;
  barCode?: string;
  salesNumber?: number;
  dealPrice?: number;
  salesPrice?: number;
  /** "deposit": the goods are still in the shop, and have no codes. */
  type?: string;
  allowExchangeNum: number;
  /** The codes with which they were sold, and those that have come back since. */
  goodsSalesDetailSecurityList?: SecurityCodeRow[];
  refundSecurityList?: (SecurityCodeRow & { orderType?: string })[];
}

/** As the till sends it: with its substitutes, their codes, and what follows from their units. */
export interface ExchangedLine extends LineToExchange {
  goodsSalesExchangeDetailList: Substitute[];
  goodsBaseSecurityList: Record<string, SecurityCodeRow[]>;
  nowAllowExchangeNum: number;
  currentExchangeAmount: number;
  currentExchangeNum: number;
}

export interface ExchangeHeader {
  salesNo: string;
  /** Codes of the pieces that come back; left out where the shop doesn't look at them. */
  goodsSalesDetailSecurityList?: Record<string, SecurityCodeRow[]>;
}

export interface GoodsExchangeOrder {
  exchageNo: string;
  /** The sale whose goods came back. */
  salesNo?: string;
  guidId?: string;
  memberId?: string;
  exchangeDate?: string;
  exNum?: number;
}

export interface GoodsExchangeOrderLine {
  exchangeNo?: string;
  goodsName: string;
  barCode?: string;
  newGoodsName?: string;
  newBarCode?: string;
  exNum?: number;
}

/** What the slip says of an exchange. */
export interface ExchangeToPrint {
  goodsSaleList: {
    goodsName: string;
    goodsCode?: string;
    barCode?: string;
    salesNumber: number;
    dealPrice?: number;
  }[];
  salesNo: string;
  salesDate: string;
  exNum: number;
}

export interface GoodsExchangeUtils {
  /** The day of the earliest sale that may be exchanged, "yyyy-MM-dd"; empty where nothing limits it. */
  getNowMinTime(): { minTime: string };
  queryGoodsSalesExchangeInfo(
    thisTill: boolean,
    shopId: string,
    text: string | null,
    member: string | null,
    begin: string,
    end: string,
  ): { goodssales: GoodsSales[]; tips?: string };
  queryExchangeGoodsSalesDetailBySalesNo(
    salesNo: string,
    shopId: string,
  ): { exchangeDetailList: LineToExchange[]; depositFlag?: unknown; goodssales?: GoodsSales };

  /** What may be given in place of the goods, narrowed by a barcode; pages count from 1. */
  getAllowExchangeGoodsCountByLocal(goodsId: string, text: string): { size: number };
  getAllowExchangeGoodsListByLocal(
    goodsId: string,
    text: string,
    page: number,
    size: number,
  ): { goodsBaseList: GoodsBaseRecord[] };
  /** Gives all substitutes of the line, with one more unit of these goods. */
  addExchangeGoodsByBarCode(
    barCode: string,
    line: JsonBack<ExchangedLine>,
  ): { goodsSalesExchangeDetailList: Substitute[] };
  checkExchangeDate(lines: JsonBack<ExchangedLine[]>): boolean;
  submitExchangeDate(
    header: JsonText<ExchangeHeader>,
    lines: JsonBack<ExchangedLine[]>,
    guideId: string,
    memberId: string | null,
  ): { exchangeNo: string };

  getPrintMsg(lines: JsonBack<ExchangedLine[]>, exchangeNo: string): ExchangeToPrint;
  getRePrintMsg(lines: JsonBack<GoodsExchangeOrderLine[]>): ExchangeToPrint & { exchangeNo: string };
  searchExchangeGoodsOrder(
    shopId: string,
    mobile: string,
    salesNo: string,
    exchangeNo: string,
    begin: string,
    end: string,
    from: number,
    atMost: number,
  ): { goodsSalesExchangeList: GoodsExchangeOrder[] };
  searchExchangeGoodsDetail(
    nothing: null,
    exchangeNo: string,
  ): { exchangeDetailList: GoodsExchangeOrderLine[] };
}
