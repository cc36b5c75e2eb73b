/** Money that goes onto a member's account: what the store is told, and what it answers. Amounts are money units. */
import type { JsonText } from './json-text';
import type { Member } from './member';
import type { MemberBook } from './ms-member-utils';
import type { ChildPayEntry, StaticCodeReceipt } from './pay-parts';

/** How the change is paid. */
export interface SalesPay {
  /** The pay-way key, or the ways of a combination as JSON text. */
  payWay: string;
  payMoney: number;
  /** "recharge". */
  info1: string;
  /** Whose account it is. */
  info3: string;
}

interface ChangedBook {
  memberId: string;
  guideId: string | null;
  remarks: string | null;
  /** The book's configuration; empty for the member's card. */
  acctBookId: string;
  /** Of each gifted coupon its id, a comma, how many, and a semicolon. */
  giftTicketId?: string;
  /** A card that this change binds. */
  rfCardNo: string | null;
  rfCardSeq: string | null;
  combinationPay: boolean;
  ticketInfoList: JsonText<ChildPayEntry[]>;
  receivePaymentDefList: StaticCodeReceipt[];
}

/** A change that a phone is to pay for, before it does. */
export interface MsMemberOnlineRecharge extends ChangedBook {
  /** "0" for a top-up. */
  payType: string;
  balance: number;
  giftBalance: number;
  payWay: string;
  /** The member's own book; empty for his card. */
  acctDefId: string;
  acctBookName: string;
}

/** What such a change is known by. */
export interface OpenedAccountChange {
  /** The number that the provider is told, and its pay line. */
  payId: string;
  onlineSalesPayId: string;
  /** In yuan, and by which way; missing where one way pays everything. */
  onlineSalesPayMoney?: number;
  onlineSalesPayType?: string;
  /** The store's record of the payment. */
  onlinePayId: string;
  /** Pay line to pay way. */
  paySeqWay?: Record<string, string>;
}

/** A change of a book, once its money is there. */
export interface MsMemberRecharge extends ChangedBook {
  /** "7" for money that comes in. */
  operType: string;
  memberNo: string;
  /** The member's own book; empty for his card. */
  id: string;
  beforeBalance: number;
  afterBalance: number;
  rechargeAmount: number;
  giftAmount?: number;
  payType: string;
  /** The numbers of its payment by phone. */
  paySeq: string | null;
  onlinePayId: string | null;
  /** Of a credit order that is repaid: what was handed over, the change, the book, the sale and the order. */
  realPayMoney?: number;
  changeMoney?: number;
  acctBookDefId?: string;
  acctRepaymentBillId?: string;
  acctRepaymentOrderId?: string;
}

export interface PostedRecharge {
  msMember: Member;
  bookDef: MemberBook;
  paySeq: string;
  /** "Y": coupons came with it, told of by this number. */
  isSendTicket?: string;
  rechargeSeq?: string;
}
