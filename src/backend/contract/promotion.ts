/**
 * Promotions that the cashier chooses for a cart: what the store offers, asks for, and makes of the choice. Amounts
 * are whole money units. Fields that only the store knows pass through untouched.
 */
import type { GiftedCoupons, PromotionRelation } from './goods-package-controller';

/** What promotions and coupons are told about the sale beside its lines. */
export interface SaleInfo {
  salesdepartId: string;
  memberId: string | null;
  cashierId: string;
  remainPointAmount: number | null;
  /** Points spent on a promotion of this sale. */
  usedPointAmount?: number;
  /** "yyyy-MM-dd HH:mm:ss" */
  salesDate: string;
  superMemberId: string | null;
  superInstanceId: string | null;
  authenticLevelId: string | null;
  developGuiderId: string | null;
  belongGuiderId: string | null;
  /** The pre-sale order that the sale completes. */
  preSalesId: string | null;
  /** The whole order is left in the shop. */
  showCurrentDeposit: boolean;
  totalPrice: number;
}

/** One promotion offered for the cart. */
export interface PromotionEntry {
  id: string;
  name: string;
  /** What the customer has to buy, and what he gets. */
  remarks?: string;
  /** Chosen; false or empty when it isn't. */
  realChecked?: boolean | '';
  /** It can't be chosen now, beside what is chosen already. */
  disabled?: boolean;
  /** "16" takes points. "17" with a goods of its own lets no other gift be searched for. */
  promotionType?: string;
  detailGoodsId?: string;
  dNum?: number;
  [more: string]: unknown;
}

/** What the cashier still has to do before a promotion that he chose counts. */
export const PROMOTION_STEPS = { paperCoupon: 1, coupons: 2, gifts: 3, points: 4, services: 11 } as const;

/** What choosing a promotion, or letting it go, makes of cart and list. */
export interface PromotionSelectResult<Line, Gift> {
  goodsSalesList?: Line[];
  promotionSelectList: PromotionEntry[];
  /** One of `PROMOTION_STEPS`; any other number asks for nothing. */
  typeFlag: number | string;
  /** How many gifts may be chosen, and those that the rule sets. */
  giftsNum?: number;
  ruleGifts?: Gift[];
  /** What one point takes off, in yuan. */
  pointRatio?: number;
  ruleGiftFlag?: unknown;
  ticketFlag?: unknown;
  limitErrorMsg?: string;
  errorMsg?: string;
}

/** A goods that a promotion gives. */
export interface GiftGoodsEntry {
  goodsId: string;
  barCode: string;
  goodsName: string;
  /** Stock on hand. */
  quantity: number;
  dealPrice: number;
  /** Units chosen. */
  salesNumber: number;
  /** Set by the rule: it stays in the list without a unit. */
  ruleGiftFlag?: boolean;
  [more: string]: unknown;
}

/** A service that a promotion gives. */
export interface GiftServiceEntry {
  id: string;
  cardName: string;
  /** Units chosen. */
  cardNumber: number;
  transactionPrice: number;
  /** "T" for an e-coupon, which is never offered. */
  cardSalesType?: string;
  [more: string]: unknown;
}

/** The gifts chosen, by promotion. */
export type ChosenGifts<Gift> = Record<string, Gift[]>;

/** A gift of which the shop has too few. */
export interface AutoDepositGift {
  goodsId: string;
  goodsName: string;
  barCode: string;
  /** Stock on hand. */
  quantity: number;
  giftNumber: number;
  /** Units that would have to stay in the shop until there are more. */
  giftDepositNumber: number;
  salesNumber?: number;
  depositNumber?: number;
}

/** Stored value that the sale gives its member, as it is shown. */
export interface PromotionAcctBookGift {
  /** The book to which it goes, and its kind. */
  name: string;
  entityType?: string;
  giftAmount: number;
  memberId?: string | null;
}

/** What the chosen promotions make of the sale. */
export interface PromotionResult<Line> {
  goodsSalesList: Line[];
  goodsPromotionRelation?: PromotionRelation[] | null;
  tickClassMap?: GiftedCoupons | null;
  mapAuto?: AutoDepositGift[] | null;
  /** Stored value that can't be given here: its books can't be opened, or not used, in this shop. */
  tipsMap?: { openList?: { name: string }[]; useList?: { name: string }[] } | null;
  ticketTips?: string;
  promotionAcctBookList?: unknown[] | null;
  showPromotionAcctBookList?: PromotionAcctBookGift[] | null;
}
