/** Goods that come back: what the store tells of the earlier sale, and the return as it is sent. */
import type { SalesGoodsLine, SecurityCodeRow } from './goods-record';
import type { GoodsAcctBook } from './ms-acct-book-utils';
import type { SaleInfo } from './promotion';
import type { GoodsSales, GoodsSalesPay } from './sales-record';

/** What of an earlier sale comes back; "none" for goods without a sale. */
export type ReturnChoice = 'some' | 'all' | 'none';
export type RefundType = 'PART' | 'FULL' | 'NOSALES';
/** Money back, or other goods for it. */
export type ReturnPurpose = 'refund' | 'goodsExchange';

/** A line of the earlier sale. */
export interface ReturnableLine extends SalesGoodsLine {
  salesNo?: string;
  /** The price as sold. */
  zOriDealPrice?: number;
  /** The shop of the line's guide. */
  guideOfficeId?: string;
  /** Gift cards were given for the line. */
  isSendGiftCoupons?: boolean;
  /** By this the rebate's answer names the line. */
  exField19?: string;
  /** The line's share of the rebate. */
  realRebateDiscountAmount?: number;
  remainingCashShareMoney?: number;
}

/** The same, or goods without a sale, with the units that come back now. */
export interface ReturnLine extends ReturnableLine {
  salesReturnNo: number;
}

/** Why a sale can't be returned: beside the text, where the cashier can go on. */
export interface ReturnRefusal {
  /** "202311231537": goods for points; "202402211506": an earlier return of the sale isn't finished. */
  errorCode: string;
  /** The sale to look at, whether it is this till's ("false" when not), and its member. */
  salesId?: string;
  currentPos?: string;
  msMobile?: string;
}

/** What became of the coupons that a sale gave. Money is in yuan. */
export interface UsedGiftedCoupons {
  ticketsNum?: number;
  ticketsMoney?: number;
  normalTicketUsedFlag?: boolean;
  deductionCount?: number;
  discountCount?: number;
  giftCount?: number;
  giftCouponsAmount?: number;
  ticketNos?: string;
}

export interface SaleToReturn {
  /** @vital */
  goodssales: GoodsSales;
  goodssalesDetail: ReturnableLine[];
  goodssalesPay: GoodsSalesPay[];
  /** Goods of the sale are still left in the shop. */
  isDepoistOrderReturnFlag?: boolean;
  /** By line the gift cards that it earned, each with its worth. */
  giftCouponsMap?: Record<string, Record<string, number>>;
  /** "1": the sale won a prize. */
  gameLotteryFlag?: string;
}

/** The shop's rule for where money goes back to. */
export interface RefundPayRule {
  /**
   * "1": every way that can take its money back must.
   * @vital
   */
  goodsSalesPayConfig: { backtrackMode: string };
  goodsSalesPayConfigDetailList: RefundPayRuleEntry[];
}

export interface RefundPayRuleEntry {
  payWay: string;
  /** The ways that may take its money, between commas, and the first choice. */
  useReturnPayWay: string;
  defaultReturnPayWay: string;
}

/** Stored value that a promotion gave and a return takes back. */
export interface PromotionAcctBook {
  /** "1": the member card. */
  acctBookId: string;
  name: string;
  giftAmount: number;
}

export interface PromotionAcctBooks {
  promotionAcctBookList: PromotionAcctBook[];
  showPromotionAcctBookList: PromotionAcctBook[];
  /** Set when a book holds too little. */
  showTips?: string;
}

export interface PointsTakenBack {
  remainPointAmount: number;
  refundPointAmount: number;
}

/** A book that can't be used any more. */
export interface DisabledAcctBook {
  id: string;
  name: string;
  /** "储值账本" or "信用账本" */
  acctTypeName: string;
}

/** What of a rebate has to be paid back in cash. */
export interface RebateOfReturn {
  /** "0": nothing. */
  posCashRefundMode: string;
  cashMoney: number;
  msAcctBookDef: { balance: number; giftBalance: number };
  salesInfo: RebateShare;
  salesDetais: (RebateShare & { exField19: string })[];
}

export interface RebateShare {
  realRebateDiscountAmount?: number;
  remainingCashShareMoney?: number;
}

/** The header of a return: the earlier sale's, or that of the cart, with what goes back as amounts below 0. */
export interface ReturnHeader extends Omit<Partial<GoodsSales>, keyof SaleInfo>, Partial<SaleInfo> {
  duePay: number;
  realPay: number;
  receivedMoney: number;
  discount: number;
  gainsLoss: number;
  /** The reason that was chosen. */
  exField3?: string;
  msAcctBookList?: GoodsAcctBook[];
  msAcctBookGoodsMoney?: number;
  promotionAcctBookList?: PromotionAcctBook[];
  goodsSalesDetailSecurityList?: Record<string, SecurityCodeRow[]>;
  currentRefundPointAmount?: number;
}
