/** Paid goods that stay in the shop: left by their customers, and handed out later. */
import type { GoodsBaseRecord, SalesGoodsLine, SecurityCodeRow } from './goods-record';
import type { GoodsSales } from './sales-record';
import type { GoodsSalesDetail } from './stored-sales';

/** How and where goods are handed out: as `StoredPickUp` of the till has it. */
interface HandedOut {
  /** "0" fetched in a shop, "1" delivered home. */
  pickType?: '0' | '1' | null;
  /** "0" in this shop, "1" in shops of some types, "2" in one shop, "3" in groups of shops. */
  desShopType?: string | null;
  /** The types, the shop or the groups, by id between commas. */
  desShopValue?: string | null;
}

/** A paid sale of which goods may be left here. */
export interface SaleForDeposit extends GoodsSales {
  /** Where its member lives. */
  address?: string;
}

/** A line of such a sale, with the units that can't be left here any more. */
export interface LineForDeposit extends GoodsSalesDetail {
  hasDepositNum?: number;
  /** Brought home to the customer. */
  sendNumber?: number;
  /** Fetched before, with the order ahead that the sale completes. */
  pickNumber?: number;
  /** Units that are left now. */
  depositNumber?: number;
  /** The codes with which the goods were sold, and those that have come back since; "deposit": left in the shop. */
  goodsSalesDetailSecurityList?: SecurityCodeRow[];
  refundSecurityList?: (SecurityCodeRow & { orderType?: string })[];
}

export interface SaleForDepositDetail {
  /** @vital */
  goodssales: GoodsSales & HandedOut;
  goodssalesDetail: LineForDeposit[];
  /** Units that are left now. */
  goodsCount: number;
}

type CodesByGoods = Record<string, SecurityCodeRow[]>;

/** The sale as it was found, with what the cashier has chosen. */
export interface SentDeposit extends SaleForDeposit, HandedOut {
  checked: true;
  /** Codes were entered. */
  businessType?: 'DEPOSIT';
  isPreSalesOrder: boolean;
  goodsSalesDetailSecurityList: CodesByGoods | null;
}

/** Goods as slips name them. */
type SlipGoods = Pick<
  SalesGoodsLine,
  'goodsId' | 'no' | 'barCode' | 'articleNo' | 'goodsName' | 'goodsFullName' | 'ticketId' | 'dealPrice'
>;

export interface MadeDeposit {
  salesNo: string;
  salesDate: string;
  /** The day before which the goods are to be fetched. */
  printPickDate?: string;
  salesDepositDetailList?: (SlipGoods & { salesNumber: number; depositNumber: number })[];
}

/** Goods that wait, from one deposit. */
export interface DepositOrder extends HandedOut {
  salesNo: string;
  salesDate: string;
  /** "1": ordered in the online shop, and put aside here. */
  salesType: string;
  realPay: number;
  memberId: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  /** "0": frozen. */
  memberStatus?: string;
  /** "0" waits, "3" was fetched in part, "1" whole. */
  salesStatus: string;
  /** Until when it may be fetched; empty where nothing limits it. */
  exField9?: string;
  depositShopName?: string;
  remarks?: string;
}

export interface DepositOrderLine extends GoodsSalesDetail {
  /** Fetched before, and in a pick-up that nobody has finished. */
  pickNumber?: number;
  pickingNumber?: number;
}

/** A pick-up of one line. */
export interface DepositOrderPick {
  salesDetailId: string;
  pickNumber: number;
  createDate: string;
}

export interface DepositOrderDetail {
  /** @vital */
  goodssales: DepositOrder;
  goodssalesDetail: DepositOrderLine[];
  goodssalesPick: DepositOrderPick[];
}

export interface SentPickUp extends DepositOrder {
  guideId?: string;
  goodsSalesDetailSecurityList: CodesByGoods | null;
  verifyBottonCodeFlag?: boolean;
}

export type SentPickLine = DepositOrderLine & { pickNumber: number; pickInNumber: number };

/** How much of some goods can be fetched from one deposit. */
export interface DepositShare {
  depositDate: string;
  waitPickNum: number;
  dealPrice?: number;
  /** Fetched now. */
  pickInNumber?: number;
}

/** One goods of a member, over all his deposits. */
export interface DepositGoodsRow extends Partial<GoodsBaseRecord> {
  goodsId: string;
  goodsName: string;
  /** Units that he may fetch here, that may be fetched anywhere, and that are his at all. */
  officePickNum: number;
  waitPickNum: number;
  banlanceNum: number;
  /** Of these: in pick-ups that nobody has finished, and past their day. */
  pickingNum?: number;
  expireNum?: number;
  depositInfoList?: DepositShare[];
  /** "1" or "2": each piece needs a code when it is fetched. */
  isNeedInputSerialNumber?: string;
}

/** Goods that are fetched, with the units that are left then, and as they were before (`…Init`). */
export interface SentGoodsRow extends DepositGoodsRow {
  pickNumber: number;
  pickInNumber: number;
  officePickNumInit: number;
  waitPickNumInit: number;
  banlanceNumInit: number;
}

/** What left the shop together. */
export interface DepositPickUp {
  takeOutId: string;
  pickDate: string;
}

export interface MemberDeposits {
  memberId: string;
  name: string;
  mobile: string;
  /** Encrypted, as the member's record has it. */
  password?: string;
  goodsList: DepositGoodsRow[];
}

/** A deposit that holds the goods. */
export interface DepositOfGoods {
  salesNo: string;
  depositDate: string;
  /** Until when; empty where nothing limits it. */
  exField9?: string;
  officePickNum: number;
  waitPickNum: number;
}

export interface DepositPickLogRow {
  takeOutId: string;
  pickDate: string;
  memberNo?: string;
  memberName?: string;
  memberMobile?: string;
  guideNo?: string;
  /** Units of all goods. */
  pickNumber?: number;
}

export interface DepositPickLogLine {
  takeOutId: string;
  goodsName: string;
  barCode: string;
  salesNumber: number;
  pickNumber: number;
  banlanceNumber: number;
}

export interface DepositPickPrintDetail {
  billGoodsList: (SlipGoods & { salesNumber: number; pickNumber: number; banlanceNumber: number })[];
  billData: {
    takeOutId: string;
    pickDate: string;
    mobile: string;
    memberNo: string;
    memberName: string;
    guideNo?: string;
    remarks?: string;
  }[];
}
