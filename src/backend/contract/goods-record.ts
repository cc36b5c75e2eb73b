/**
 * Goods as the store backend describes them, and the cart line that the till makes of them and sends back.
 * Amounts are whole money units, quantities whole units. A field that is absent reads as empty, 0 or false;
 * fields that only the backend knows pass through untouched.
 */

import type { TicketShare } from './member-ticket';

/** Member prices by level: "memberPrice3", "specialMsPrice2". */
type LevelPrices = {
  [level: `memberPrice${number}` | `specialMsPrice${number}`]: number | undefined;
};

/** A price for holders of the paid membership; an empty grade or shop stands for all of them. */
export interface SuperMemberPrice {
  superMemberId?: string;
  officeId?: string;
  superSalesPrice?: number;
}

/** One hit of the goods query. */
export interface GoodsBaseRecord extends LevelPrices {
  goodsId: string;
  /** @otherwise goodsId */
  id: string;
  /** The goods number. */
  no: string;
  barCode: string;
  /** "boxbarcode" and "casebarcode" hold `salesNumber` units. */
  barCodeType?: string;
  salesNumber?: number;
  goodsName: string;
  goodsFullName?: string;
  articleNo?: string;
  brandId?: string;
  brandName?: string;
  kindId?: string;
  kindName?: string;
  /** What one piece is called, and its size. */
  unit?: string;
  spec?: string;
  /** Stock on hand. */
  quantity: number;
  kindCode?: string;
  /** 2 exempts the goods from stock messages; some stores send it as a text. */
  manageMode?: number | string;

  salesPrice: number;
  /** @otherwise salesPrice */
  memberPrice: number;
  specialMsPrice?: number;
  specialMsPriceFlag?: boolean;
  superSalesPrice?: number;
  msSuperMemberGradeGoodsList?: SuperMemberPrice[];
  /** Prices of an automatic discount by buyer: "unlimited", "nonMember", "super" or a member level. */
  memberLevelPriceMap?: Record<string, number>;
  autoDiscount?: boolean;
  autoDisPromId?: string;
  notRestorePrice?: boolean;

  /** "1" on a gift line of a promotion. */
  ispromotion?: string;
  /** The line stands for a coupon. */
  ticketFlag?: boolean;
  ticketId?: string;
  ticketNo?: string;
  /** The class of that coupon. */
  classId?: string;
  /** Units returned by earlier returns. */
  returnToltalNum?: number;

  /** "nomust" frees the goods from the till's invoicing rule, "Y" allows giving them away. */
  exField1?: string;
  /** The counter of the line's guide. */
  exField2?: string;
  /** "tax" or "notax". */
  exField3?: string;
  /** "N": nobody may discount them. */
  allowDiscount?: string;
  /** 3 for goods that a partner sells in the shop. */
  mainWay?: number | string;

  /** The code on the single piece, when the scan carried it. */
  securityCode?: string;
  selfLogisticsCode?: string;
  /** "1" or "2": each piece needs a code. */
  securityCodeFlag?: string;
  seriesNumber?: string;
  inputCode?: string;
  newSeriesNumber?: string;
  newSecurityCode?: string;
  useSrmFlag?: string;
  specialBottomCode?: string;
  checkBottomCode?: string;
  checkRegularExpression?: string;
}

/** Goods that can be sold: those without a price would cost nothing. */
export interface PricedGoods extends GoodsBaseRecord {
  /** @vital */
  salesPrice: number;
}

/** The serial or anti-counterfeit code of one piece of a cart line. */
export interface SecurityCodeRow {
  goodsId: string;
  goodsName?: string;
  dealPrice?: number;
  salesPrice?: number;
  /** "1": the piece needs a serial number and a code; "2": a code alone. */
  securityCodeFlag?: string;
  /** The same for goods that are fetched, whichever deposit they are from. */
  isNeedInputSerialNumber?: string;
  seriesNumber?: string;
  /** The code as kept; of goods that the supplier's system knows, the serial number that it found. */
  securityCode?: string;
  /** The code as it was cut out of what was scanned. */
  inputCode?: string;
  /** "1": the supplier's system knows the goods' codes. */
  useSrmFlag?: string;
  tenantId?: string;
  /** One code that any number of pieces may carry. */
  specialBottomCode?: string;
  checkBottomCode?: string;
  checkRegularExpression?: string;
  /** The sale in which the piece was sold, while the code of a returned piece is cut out. */
  salesId?: string;
  businessType?: string;
  /** What the supplier's system knows the piece by. */
  newSeriesNumber?: string;
  newSecurityCode?: string;
}

/** What one pay way pays for one line of the cart, or for the freight. */
export interface GoodsSalesPayDetail {
  payWay: string;
  goodsId: string;
  payMoney: number;
  /** The line. */
  info2?: string;
  /** The pay way, or the brand of a coupon. */
  info3?: string;
  /** The member's book, or the coupon. */
  info4?: string;
}

/** The shares of one line by its id. */
export interface LineShares {
  id: string;
  goodsSalesPayDetailList: GoodsSalesPayDetail[];
}

/** The freight among the shares of the lines. */
export const FREIGHT_LINE = 'logistics_goods';

/** One line of the cart. */
export interface SalesGoodsLine extends GoodsBaseRecord {
  /** The store's own key of the line, by which its answers name it. */
  indexId?: string;
  salesNumber: number;
  /** Price of one unit as charged. */
  dealPrice: number;
  /** @otherwise dealPrice * salesNumber */
  totalPrice: number;
  /** Retail and member price to which the line returns when a promotion or coupon is released. */
  oriSalesPrice?: number;
  oriSMmberPrice?: number;
  /** The last price found for the member's level. */
  oriSLevelMmberPrice?: number;
  /** What members pay whose level has no price; `memberPrice` is what the last of them paid. */
  plainMemberPrice?: number;
  /** What a shopping bag would cost; its deal price is 0. */
  printPrice?: number;
  oriDealPrice?: number;
  disValue?: number | '';
  /** "DZ": single-line discount; "ZZ": discount on the whole bill; "SEND": gift given by one click. */
  manualDiscount?: string;
  disFlag?: string;
  remarks?: string;
  /** The chosen one of the shop's remarks, by its key. */
  exField5?: string;
  /** Who granted the discount, and the account that bears it. */
  discountUserId?: string;
  discountAccountId?: string;
  /** Of returned goods: what they cost in their sale. */
  zOriDealPrice?: number;

  /** The sum agreed on at the payment: what the line cost before, what one unit gives of it, why, who granted it and what bears it. */
  amountInZDis?: number;
  exField16?: number;
  exField17?: string;
  zDiscountUserId?: string;
  zDiscountAccountId?: string;
  /** Somebody of another shop let a discount through by SMS. */
  discussRemark?: string;
  smsAuth?: boolean;

  smgGoodsPrice?: boolean;
  /** The scan-to-buy orders on this line, each as "id_count,". */
  smgInfoStr?: string;
  smgInfoNumber?: number;
  goodsPackageId?: string;
  goodsPackageName?: string;

  guideId?: string;
  guideNo?: string;
  guideName?: string;
  /** Marked to receive a counter guide. */
  guideChecked?: boolean;
  recommendedGuideId?: string;
  recommendedGuideNo?: string;
  recommendedGuideName?: string;
  recommendedGuideOfficeId?: string;

  hideModal?: boolean;
  chooseFlag?: boolean;
  currentNumber?: number;
  /** Selected in the cart. */
  checked?: boolean;
  /** Its quantity is being typed. */
  showinput?: boolean;
  goodsIndex?: number;

  /** Units taken back now. */
  salesReturnNo?: number;
  pickReturnNo?: number;
  depositReturnNo?: number;
  /** Of a line whose goods were left in the shop: units still there, units fetched, and of both what comes back. */
  depositPojo?: {
    depositNumber?: number;
    pickNumber?: number;
    depositReturnNo?: number;
    pickReturnNo?: number;
  };
  goodsSalesDetailSecurityList?: SecurityCodeRow[];
  securityItemFlag?: boolean;

  activityFlag?: string;
  activityDto?: unknown;

  inPromotion?: boolean;
  inPromotionId?: string;
  /** "1": the price is shared with other promotions. */
  promotionShare?: string;
  sharePromMoney?: number;
  autoPackageDis?: unknown;
  proNormalPriceFlag?: unknown;
  normalPrice?: boolean;
  recoveryFlag?: boolean;

  inTicketFlag?: boolean;
  ticketUseTimes?: number;
  inTicketDisFlag?: boolean;
  shareTicketMoney?: number;
  /** The coupons of which the line has a share. */
  ticketPojoList?: TicketShare[];
  ticketNormalPrice?: number;

  pickNumber?: number;
  depositNumber?: number;
  deliveryMode?: string;
  goodsSalesPayDetailList?: GoodsSalesPayDetail[];
  /** Set on goods that points may pay for. */
  pointDeductionCfg?: unknown;
}

/** Goods of the sale that stay in the shop for later pick-up. */
export interface DepositDetail {
  goodsId: string;
  barCode: string;
  /** The same once more, as the store's deposits name it. */
  barcode?: string;
  goodsName: string;
  kindCode?: string;
  kindId?: string;
  dealPrice?: number;
  /** Units of the goods on all cart lines. */
  salesNumber: number;
  depositNumber: number;
  pickNumber?: number;
  quantity?: number;
  manageMode?: number | string;
}
