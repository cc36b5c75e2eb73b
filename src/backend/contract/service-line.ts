import type { TicketShare } from './member-ticket';

/** A service as the store offers it. Amounts are whole money units. */
export interface ServiceRecord {
  id: string;
  cardName: string;
  /** "box" for goods that are used up piece by piece. */
  type?: string;
  /** Its category: some of a member's books pay only for some. */
  cardTypeNo?: string;
  /** "M" holds money, "T" holds times: those bought and those given on top. */
  cardPayType?: string;
  amount?: number;
  giftAmount?: number;
  price: number;
  /** "true": members of whom only the mobile is known can't buy it. */
  limitMemberPurchase?: string;
}

/** What an automatic member price puts on a service, with what may be sold at it. */
export interface ServiceDiscount {
  /** Off the price of one. */
  discountPrice: number;
  autoDiscount: boolean;
  /** How many one member may buy at once, and how many the shop has left. */
  memberLimitNum?: number;
  officeLimitBalanceNum?: number;
}

/** One service of a service sale. */
export interface ServiceLine extends Partial<ServiceRecord>, Partial<Omit<ServiceDiscount, 'discountPrice'>> {
  price: number;
  discountPrice: number;
  transactionPrice: number;
  cardNumber: number;
  /** The line stands for a coupon. */
  ticketId?: string;
  ticketFlag?: boolean;
  /** A coupon took something off it. */
  inTicketFlag?: boolean;
  /** What coupons took off the line, and which. */
  shareTicketMoney?: number;
  ticketPojoList?: TicketShare[];
  ticketUseTimes?: number;
  inTicketDisFlag?: boolean;
  /** A promotion set its price. */
  inPromotion?: boolean;
  inPromotionId?: string;
  normalPrice?: boolean;
  promotionShare?: string;
  sharePromMoney?: number;
  /** "1": a promotion gives it. */
  ispromotion?: string;
  /** Such a gift can stay as a sold service. */
  recoveryFlag?: boolean;
  /** A discount by hand, as on goods. */
  disFlag?: string;
  /** Its quantity is being typed. */
  showinput?: boolean;
  checked?: boolean;
  guideId?: string;
  /** Of a box: whether its views show the required and the optional goods, and how these are handed out. */
  isShowRequiredPage?: boolean;
  isShowOptionalPage?: boolean;
  requiredOutWay?: string;
  optionalOutWay?: string;
}
