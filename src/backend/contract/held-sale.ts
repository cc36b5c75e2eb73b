/** Sales that wait for their customer to come back. */
import type { GiftedCoupons, PromotionRelation } from './goods-package-controller';
import type { SalesGoodsLine, SecurityCodeRow } from './goods-record';
import type { TicketRelations } from './member-ticket';
import type { ChosenGifts, GiftGoodsEntry, PromotionAcctBookGift } from './promotion';

export type HeldSaleKind = 'sales' | 'pre_goods' | 'pre_activity';

export interface HeldSaleHeader {
  /** Empty for a cart that was not held before. */
  id: string;
  salesNo: string;
  memberId: string;
  guideId: string;
  usedPointAmount?: number | string | null;
  /** The whole order is left in the shop. */
  showCurrentDeposit?: boolean;
  realPay: number;
  receivedMoney?: number | string;
  returnChange?: number;
  superMemberId?: string | null;
  superInstanceId?: string | null;
  goodsSalesDetailSecurityList?: Record<string, SecurityCodeRow[]>;
  /** Stored value that the promotions give. */
  promotionAcctBookList?: unknown[] | null;
  /** The member's level. */
  exField6?: string;
  /** "customer" marks a customer-relation discount. */
  adjust?: string;
}

/** Each field narrows the list; an empty one doesn't. */
export interface HeldSaleFilter {
  /** Part of the member's mobile, card number or name. */
  member?: string;
  /** "yyyy-MM-dd" */
  date?: string;
}

/** A row of the list of held sales. */
export interface HeldSaleRow extends HeldSaleHeader {
  /** The operator who held it. */
  cashierId: string;
  memberName: string;
  memberMobile: string;
  /** Units in the cart. */
  totalNumber: number;
  createDate: string;
}

export interface HeldSalePage {
  total: number;
  goodssales: HeldSaleRow[];
}

/** Not every store knows the stock of what was held. */
export type HeldLine = Omit<SalesGoodsLine, 'quantity'> & { quantity?: number };

/** A held sale as it comes back into the cart. */
export interface HeldSale {
  /** @vital */
  goodssales: HeldSaleRow;
  goodssalesDetail: HeldLine[];
  gpRelations?: PromotionRelation[] | null;
  gTicketRelations?: TicketRelations;
  preSalesActivity?: { activityType?: string };
  salesGoodsDetailExtendListData?: Record<string, SecurityCodeRow[]>;
  showPromotionAcctBookList?: PromotionAcctBookGift[];
  mapPromotionGift?: ChosenGifts<GiftGoodsEntry>;
  /** What its packages earn, and all coupons that it will give. */
  combinationPackageRelations?: PromotionRelation[];
  combinationTicketPackageMap?: GiftedCoupons;
  tickClassMap?: GiftedCoupons;
  ticketCheckedNot?: boolean;
  promotionTicketPackageCouponExpired?: boolean;
  promotionTicketPackageExpired?: boolean;
  promotionExpired?: boolean;
  checkUsePromLimit?: boolean;
  promotion_member_consume_cnt?: boolean;
  promotion_member_consume_cnt_num?: boolean;
  promotion_brand_new_cust?: boolean;
}
