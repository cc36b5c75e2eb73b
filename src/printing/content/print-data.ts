/**
 * What a screen hands to the print entry. Which fields count depends on the kind of slip. Amounts are money units
 * unless a comment says otherwise. Fields that print just as they are given are declared with the variables alone.
 */
import type { ShopPayWay } from '@/core/application';
import type { GivenData } from './print-variables';

/** Some stores send numbers as texts. */
export type Figure = number | string;

export interface NamedGoods {
  goodsName?: string;
  goodsFullName?: string;
  goodsCode?: string;
  barCode?: string;
  salesNumber: Figure;
}

/** One coupon's share of a goods line. */
export interface CouponShare {
  ticketId?: string;
  classId?: string;
  ticketName: string;
  ticketShareMoney?: Figure;
  salesNumber: Figure;
  dealPrice: Figure;
}

/** A line of the cart or of a stored sale. */
export interface PrintGoodsLine extends NamedGoods {
  salesPrice?: Figure;
  /** Negative on a discount line. */
  dealPrice?: Figure;
  totalPrice?: Figure;
  /** What the line comes to where that isn't its units times their price. */
  amount?: Figure;
  /** 1 on a gift line of a promotion. */
  ispromotion?: Figure;
  /** "SEND" on a line given away. */
  disFlag?: string;
  manualDiscount?: string;
  inPromotion?: boolean;
  /** The line stands for a coupon. */
  ticketFlag?: boolean;
  ticketId?: string | null;
  guideNo?: string;
  guideName?: string;
  pickNumber?: Figure;
  depositingNumber?: Figure;
  /** The deduction voucher that paid for the line. */
  ticketNo?: string;
  ticketName?: string;
  /** Entries are `CouponShare`s. */
  ticketPojoList?: unknown[];
}

export interface DepositLine extends NamedGoods {
  ticketId?: string | null;
  dealPrice?: Figure;
  /** Units picked up before. */
  pickNumber?: Figure;
  /** Units picked up now. */
  pickInNumber?: Figure;
  depositNumber?: Figure;
}

export interface PickLine extends NamedGoods {
  /** Units picked up now. */
  pickingNumber?: Figure;
  /** Units picked up before. */
  pickedNumber?: Figure;
}

interface TakingsRow {
  payType: string;
  /** The name of a row that is no way of paying. */
  payName?: string;
  payMoney?: Figure;
  remarks?: string | null;
  demandMoneyShowFlag?: boolean;
}

interface SoldGiftCard {
  cardNo: string;
  cardName: string;
  amount?: Figure;
  giftAmount?: Figure;
  totalAmount?: Figure;
}

export interface SoldServiceCard {
  cardName: string;
  /** "M" holds money, "T" holds times. */
  cardPayType?: string;
  amount?: Figure;
  giftAmount?: Figure;
  /** How many such cards were sold. */
  cardNumber?: Figure;
  parValue?: Figure;
  price?: Figure;
  transactionPrice?: Figure;
  /** The entry stands for a coupon. */
  ticketId?: string | null;
}

/** A child pay way, member book or gift card that paid a part. */
export interface PaidPart {
  /** The member's book. */
  id?: string;
  key?: string;
  name?: string;
  useMoney?: Figure;
  openCardOfficeName?: string;
}

/** One pay-way key, or what each pay way has paid. */
export type PrintedWays = string | Record<string, Figure | PaidPart[] | Record<string, PaidPart> | null>;

export interface GoodsAccountBook {
  name: string;
  goodsMoney?: Figure;
  refundGoodsMoney?: Figure;
}

export interface PackageCoupon {
  name: string;
  ticketNumber?: Figure;
  info?: string;
  startTime?: string;
  endTime?: string;
}

export type PayWayName = Pick<ShopPayWay, 'type' | 'name' | 'ext2' | 'ext3'>;

/** What the texts of a slip are worked out from. */
export interface SlipData {
  salesNo?: string;
  /** Date and time as they print; the present time without one. */
  date?: string;
  printTime?: string;
  isReprint?: boolean;
  /** "reprint" when the units picked up now are already counted as picked. */
  type?: string;

  goodsList?: PrintGoodsLine[];
  sendGoodsList?: NamedGoods[];
  pickGoodsList?: PickLine[];
  goodsNumberList?: DepositLine[];
  demandList?: TakingsRow[];
  cardList?: SoldGiftCard[];
  serviceList?: SoldServiceCard[];
  ticketList?: PackageCoupon[];
  promotionList?: unknown;

  shopPayWays?: PayWayName[];
  paytype?: PrintedWays;
  totalPrice?: Figure;
  receivedPrice?: Figure;
  dibsPrice?: Figure;
  gainsLoss?: Figure;
  promotion?: Figure;
  freightPrice?: Figure | null;
  freightDiscount?: Figure | null;
  gwdTotalPrice?: Figure;
  msAcctBookGoodsMoney?: Figure;
  /** An empty record where there are no books. */
  msAcctBookList?: GoodsAccountBook[] | Record<string, GoodsAccountBook>;
  /** In fen. */
  wxPromoAmount?: Figure;
  /** The change went to the member card, `returnMemberMoney` of it. */
  isReturnMemberCard?: boolean;
  returnMemberMoney?: Figure;
  ticketTotalNumber?: number;
  giftCouponsCount?: number;
  ticketMoney?: Figure;
  goodsMoney?: Figure;
  payMoney?: Figure;
  payBalance?: Figure;
  preBalance?: Figure;
  refundMoney?: Figure;
  refundAmount?: Figure;
  salesAmount?: Figure;
  exchangeDifference?: Figure;
  /** In yuan. */
  voucherPrice?: Figure;

  user?: string;
  guider?: string;
  cashier?: string;
  refundUser?: string;

  memberId?: string | false | null;
  memberNo?: string;
  memberName?: string;
  currentMemberPoint?: Figure;
  remainPointTotal?: Figure;
  /** Points taken back by a return, and what is left. */
  point?: { memberPoint?: Figure; memberPointTotal?: Figure };
  points?: Figure;

  remark?: string;
  printRemarks?: string;
  stockUpRemarks?: string;
  url?: string;
  ticketId?: string;
  deliveryType?: string;
  preSalesActivityType?: string;
  preSalesId?: string;
  exchangeNo?: string;
}

export type PrintData = SlipData & GivenData;
