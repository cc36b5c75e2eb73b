/**
 * Money that goes onto a member's account or a gift card, and off it: what the store is told, and what it answers.
 * Amounts are money units, and below 0 where money goes back.
 */
import type { JsonText } from './json-text';
import type { Member } from './member';
import type { MemberBook, PayingBook } from './ms-member-utils';
import type { ChildPayEntry, StaticCodeReceipt } from './pay-parts';

/** How the change is paid. */
export interface SalesPay {
  /** The pay-way key, or the ways of a combination as JSON text. */
  payWay: string;
  payMoney: number;
  /** "recharge". */
  info1: string;
  /** Whose account it is; nobody's for a gift card. */
  info3: string | null;
}

interface ChangedBook {
  memberId: string;
  guideId: string | null;
  remarks: string | null;
  /** The book's configuration; empty for the member's card. */
  acctBookId: string;
  /** "id,count;" for each gifted coupon, "id," for each one that goes back. */
  giftTicketId?: string;
  combinationPay: boolean;
  ticketInfoList: JsonText<ChildPayEntry[]>;
}

interface ToppedUpBook {
  /** A card that this change binds. */
  rfCardNo: string | null;
  rfCardSeq: string | null;
  receivePaymentDefList: StaticCodeReceipt[];
}

interface OpenedBook extends ChangedBook {
  /** "0" or nothing for a top-up, else the kind of refund: 1 of the last top-up, 2 of all that the book holds. */
  payType: string | number;
  balance: number;
  giftBalance: number;
  payWay: string;
  /** The member's own book; empty for his card. */
  acctDefId: string;
  acctBookName: string;
}

/** What the repayment of a credit order adds: the money handed over, the change, the book, the sale and the order. */
export interface RepaidOrder {
  realPayMoney: number;
  changeMoney: number;
  acctBookDefId: string;
  acctRepaymentBillId: string;
  acctRepaymentOrderId: string;
}

/** A top-up or repayment that a phone is to pay for, as it is opened before the payment. */
export interface MsMemberOnlineRecharge extends OpenedBook, ToppedUpBook, Partial<RepaidOrder> {
  payType: string;
  /** Of a repayment. */
  id?: string;
  rechargeAmount?: number;
}

/** A refund over the provider, as it is opened before the money goes back. */
export interface MsMemberOnlineRefund extends OpenedBook {
  /** The top-up that is taken back, and its payment. */
  oriLogId: string;
  oriSalesNo: string;
  oriPayId: string;
  oriTrxid: string;
}

/** The numbers by which an opened top-up, repayment or refund is known. */
export interface OpenedAccountChange {
  /** The number that the provider is told, and its pay line. */
  payId: string;
  onlineSalesPayId: string;
  /** In yuan, and by which way; missing where one way pays everything. */
  onlineSalesPayMoney?: number | null;
  onlineSalesPayType?: string | null;
  /** The store's record of the payment. */
  onlinePayId: string;
  /** Pay line to pay way. */
  paySeqWay?: Record<string, string> | null;
}

/** A change of a book, once its money is there, or has gone back. */
export interface MsMemberRecharge extends ChangedBook, Partial<ToppedUpBook>, Partial<RepaidOrder> {
  /** "7" for money that comes in, "A" for money that goes back. */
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
  /** Its payment was only found later, and it is posted after all. */
  repeatPay?: true;
  /** Of money that goes back: the top-up that is taken back, the kind of refund, and what is paid out. */
  refundLogId?: string;
  refundType?: string | number;
  rechargeAmountMod?: number;
}

export interface PostedRecharge {
  msMember?: Member | null;
  bookDef?: MemberBook | null;
  paySeq: string;
  /** "Y": coupons came with it, which the member is told of by this number. */
  isSendTicket?: string;
  rechargeSeq?: string;
}

export interface MsCardRecharge {
  cardNo: string;
  beforeBalance: number;
  afterBalance: number;
  /** "50". */
  operType: string;
  rechargeAmount: number;
  giftAmount: number;
  payType: string;
  /** The number of its payment. */
  paySeq: string;
  guideId: string | null;
  remarks: string | null;
}

/** A book of stored value or credit that the member has, or may open: then it has no id yet. */
export interface MsAcctBookDef extends Omit<PayingBook, 'id'> {
  id?: string | null;
  acctConfigId: string | number;
  /** "MEMBER" for the book of his card. */
  type?: string;
  status?: string;
}

/** What a top-up of this amount earns. */
export interface MsRewardRule {
  /** "M" money, "T" coupons. */
  rewardType: string;
  baseValue: number;
  /** Money in money units, or the coupon's id. */
  rewardValue: number | string;
  ticketName?: string | null;
  rewardNum?: number;
  /** How many can still be given; null for any number. */
  canSendTiketNum?: number | null;
}

/** One payment of a top-up. */
export interface OriginalRechargePay {
  payWay: string;
  useMoney: number;
  /** Which kind of coupon. */
  key?: string;
}

/** What can go back of a book: its last top-up, or all. */
export interface BookRefundQuote {
  createDate?: string;
  rechargeMoney?: number;
  giftMoney?: number;
  /** Coupons that go back with it. */
  giftTicket?: { id: string }[] | null;
  /** The ways by which it was paid, between commas. */
  refundMoneyType?: string | null;
  rechargeRefundList?: OriginalRechargePay[] | null;
  payseq?: string | null;
  refundLogId?: string | null;
  oldtrxid?: string | null;
  oldPayid?: string | null;
  oldchnltrxid?: string | null;
}

/** Which coupons of a top-up were used since. Amounts are yuan. */
export interface RechargeCouponUse {
  ticketCount: number;
  ticketMoney?: number;
  deductionCount?: number;
  discountCount?: number;
  giftCount?: number;
  giftCouponsAmount?: number;
}

/** One change of a member's book, as the store keeps it. */
export interface MemberCardLog {
  id?: string;
  /** "7" for a top-up, "3" for a payment, … */
  operType: string;
  acctType?: string;
  acctBookName?: string | null;
  useRechargeBalance?: number;
  useGiftBalance?: number;
  afterBalance?: number;
  useCredit?: number;
  afterCredit?: number;
  paySeq?: string | null;
  remarks?: string | null;
  createDate: string;
}

export type MsCardLog = MsCardRecharge & { createDate: string };

/** A top-up or refund over the provider that the store has opened and nobody has finished. */
export interface MemberOnlinePayEntry
  extends OpenedBook,
    Partial<Omit<ToppedUpBook, 'receivePaymentDefList'>> {
  id: string;
  /** The number that the provider was told, and its pay line. */
  salesNo: string;
  payId: string;
  createDate: string;
  oriLogId?: string | null;
  oriTrxid?: string | null;
  guideNo?: string | null;
  guideName?: string | null;
  rechargeAmount?: number;
  giftAmount?: number;
}

/** What the store is asked and told of members' accounts. */
export interface AccountQuestions {
  /** The member as the screens of his account need him. */
  queryMsMemberById(memberId: string): Member;
  /** The books that he has, and those that he may open. */
  getMsMemberAcctBook(memberId: string): { useMsAcctBookDeflist: MsAcctBookDef[] };
  /** By the book's configuration. */
  getMsRewardRuleConfig(acctConfigId: string, memberId: string): MsRewardRule[];
  /** What a top-up of the member's card by any amount earns. */
  rechargePromotion(requestId: string, member: JsonText<Member>, money: JsonText<number>): number;
  /** Puts money into a member's book, once for each request id. */
  rechargeForMember(requestId: string, change: JsonText<MsMemberRecharge>): PostedRecharge;
  /** Takes money out of a member's book, once for each request id. */
  refundForMember(requestId: string, change: JsonText<MsMemberRecharge>): PostedRecharge;
  /** "true" for the member's card; "1" for its last top-up, "2" for all. */
  getMsRefundInfo(
    isMemberCard: string,
    bookId: string,
    memberId: string,
    refundType: string,
  ): BookRefundQuote;
  selectGoodsTicketList(memberId: string, rechargeId: string): RechargeCouponUse;
  queryMemberCardLog(memberId: string): MemberCardLog[];
  /** Top-ups and refunds over the provider that nobody has finished. */
  selectMsMemberOnlinePayRefund(
    thisTill: boolean,
    shopId: string,
    memberText: string,
    begin: string,
    end: string,
    from: number,
    atMost: number,
  ): { memberOnlineData: MemberOnlinePayEntry[] };
  queryMsMemberAndAcctBookDefByCondition(
    memberId: string,
    acctBookId: string,
    acctDefId: string,
  ): {
    /** @vital */
    msMember: Member;
    msAcctBook: MsAcctBookDef | null;
  };
  /** Deletes an unfinished top-up or refund. */
  cancelMemberPayRefund(onlinePayId: string): unknown;
  /** Notes why a top-up or refund isn't finished. */
  addMemberPayRefundRemarks(onlinePayId: string, text: string): unknown;
}

/** Changes that a phone is to pay for, before it does. */
export interface AccountOpenings {
  /**
   * Opens a top-up or repayment that a phone is to pay for. An answer that is a bare number names the payment and its
   * pay line. There is no request id: each call opens another one.
   */
  saveCombinationRechargeAndOnline(
    payment: JsonText<SalesPay>,
    change: JsonText<MsMemberOnlineRecharge>,
  ): OpenedAccountChange | string;
  /** The same for money that is to go back over the provider. */
  saveCombinationRefundAndOnline(
    payment: JsonText<SalesPay>,
    change: JsonText<MsMemberOnlineRefund>,
  ): OpenedAccountChange | string;
  /** The payment for a gift card's top-up. Gives its number; each call opens another one. */
  saveSalesPay(payment: JsonText<SalesPay>): string;
}

/** What a gift card holds. */
interface CardBalance {
  /** @vital */
  balance: number;
}

/** Money onto gift cards. */
export interface CardTopUps {
  /** A card that is to be topped up. */
  readMsCardByNo(cardNo: string): CardBalance;
  /** Puts money onto a card, once for each request id. Gives its new balance. */
  rechargeMsCard(requestId: string, change: JsonText<MsCardRecharge>): CardBalance;
  /** Gives up the payment of a top-up that wasn't made, by its number. */
  returnPayStatusForCard(paySeq: string): unknown;
  queryMsCardLog(cardNo: string): MsCardLog[];
}
