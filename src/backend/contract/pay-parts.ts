/** What a document is paid with beside plain amounts: each record is one card, book, receipt or outside payment. */

/** One way within a pay way that has several, such as one kind of voucher. */
export interface ChildPayEntry {
  key: string;
  name: string;
  useMoney: number;
  /** The brand's coupon that pays. */
  idValue?: string;
  couponCode?: string;
}

/** A gift or pick-up card that pays. */
export interface PayCardEntry {
  /** The card's number, under both names. */
  no: string;
  cardNo: string;
  id: string;
  faceValue: number;
  giftMoney: number;
  balanceMoney: number;
  useMoney: number;
}

/** A member's card, or one of his books, that pays. */
export interface MemberPayEntry {
  /** The book; empty for the member card. */
  id: string;
  key: 'memberpay' | 'membercredit' | '';
  name: string;
  /** The most that it may pay on this document; of a credit book its balance. */
  maxMoney: number;
  useMoney: number;
  /** Paid in and given to him together. */
  balance: number;
  realBalance?: number;
  giftBalance?: number;
  openCardOfficeName: string;
  /** What the book may pay for; none on the member card and on credit books. */
  entityType?: string;
  goodsList?: string;
  useEndtime?: string;
  /** By this the list of cards matches its entries: the book, or 0 for the member card. */
  index: string | number;
  singleLimitType?: string | null;
  singleLimitValue?: number | null;
  singleFullMoney?: number | null;
  /** Why the book can't pay this document. */
  singleFullMoneyText?: string;
  entityLimitRate?: number | null;
  entityLimitFullMoney?: number | null;
  /** In an exchange: what was given with the goods taken back, which can't pay again. */
  refundExchangeBalance?: number;
  /** "credit" for a credit book. */
  acctType?: string;
  creditLimit?: number;
  availableCredit?: number;
  usedCredit?: number;
  checked?: boolean;
}

/**
 * Several pay ways as the store books them: an amount as the text of whole units, or the list of what pays. Gift
 * cards stand under "card_pay", books under "memberpay" and "membercredit", child pays under their parent.
 */
export type SettlementPayMap = Record<string, string | ChildPayEntry[] | PayCardEntry[] | MemberPayEntry[]>;

/** What a customer paid to the shop's fixed QR code, and what of it no sale has used yet. */
export interface StaticCodeReceipt {
  id: string;
  /** The number that the payment channel gave it, as it stands on the customer's phone. */
  channelOrderNo: string;
  receiveMoney: number;
  surplusSettlementMoney: number;
  receiveTime: string;
  /** What this document takes of it, and leaves. */
  useMoney?: number;
  afterMoney?: number;
}

/** Payments that were made outside, each with the text by which the other side knows it. */
export interface OtherPayInfo {
  /** The pay way. */
  type: string;
  payList: { payMoney: number; payInformation: string | null }[];
}
