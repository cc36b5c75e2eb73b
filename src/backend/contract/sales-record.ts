/** Saved sales, as the till reads them back. */

export interface GoodsSales {
  /** @otherwise salesNo */
  id: string;
  salesNo: string;
  salesDate: string;
  /** @otherwise salesDate */
  createDate: string;
  /** 1 for a sale, 2 for a return; as number or text. */
  salesType: string | number;
  /** On a return: the sale whose goods came back. */
  oriSalesNo?: string;
  /** 0 while it isn't paid, or its refund isn't finished; as number or text. */
  payStatus?: string | number;
  /** The shop that sold. */
  salesdepartId?: string;
  /** The shift in which it was sold. */
  cycleId?: string;
  /** The number that another system gave it. */
  externalSaleNo?: string;
  /** "DEPOSIT" or "PHONE" for these kinds of sale. */
  salesChannelId: string;
  /** "Y" for goods that are sent home. */
  isSendHomeFlag: string;
  sendTiemTotal?: string;
  /** "N": the goods are still on their way to the customer; "Y": they have arrived. */
  salesReturnFlag?: string;
  /** "wms" or "logistics" for goods that a carrier brings. */
  deliveryMode?: string;
  delivery?: boolean;
  /** The bill of a delivery from the shop. */
  takeOutId?: string;
  takeOutCreateDate?: string;
  memberId: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  /** His points after the sale. */
  remainPointAmount?: number;
  guideId: string | null;
  guideNo?: string | null;
  guideName?: string | null;
  cashierId: string;
  cashierNo: string;
  cashierName: string;
  realPay: number;
  /** @otherwise realPay */
  receivedMoney: number;
  returnChange: number;
  gainsLoss: number;
  /** @otherwise realPay */
  duePay: number;
  /** What the member's goods cards pay: a part of `realPay` that no pay way brings. */
  msAcctBookGoodsMoney?: number;
  /** Of goods that are sent home. */
  sendHomeFlag?: boolean;
  freightPrice?: number;
  freightDiscount?: number;
  discount: number;
  remarks: string;
  receivePersonName?: string;
  receivePersonMoblie?: string;
  wholeAdress?: string;
  /** "SMG" for goods that the customer scanned himself. */
  exField5?: string;
  /**
   * "selfPayGoodsSales" for an order that its customer pays himself; "1" once he has. "preGoodsSales" for the rest of a
   * pre-sale order.
   */
  exField18?: string;
  exField19?: string;
  /** The points that paid. */
  salesMemberPoint?: number;
  /** The sale used coupons. */
  useTicketFlag?: boolean;
  /** "1" when the sale gave coupons. */
  sendTicketFlag?: string;
  /** Gift cards that were earned by the goods that come back now. */
  useGiftCouponsCount?: number;
  useGiftCouponsMoney?: number;
  useGiftCouponsIds?: string[];
  /** Units sold, and how many of them stay in the shop. */
  salesNumber?: number;
  depositNumber?: number;
  /** Goods of the sale are still left in the shop. */
  hasDepoist?: boolean;
  /** The sale's share of a rebate. */
  realRebateDiscountAmount?: number;
  remainingCashShareMoney?: number;
}

/** One way in which a sale was paid. */
export interface GoodsSalesPay {
  /** The pay id. A return takes nothing from a line without one and without money. */
  id?: string;
  payWay: string;
  payMoney: number;
  payName: string;
  /** "recharge" marks change that went to the member card. */
  info1: string;
  /** The provider's number of an online payment, and that of its channel. */
  info2?: string;
  payNo?: string;
  /** The points that paid, or the number of a coupon. */
  info3?: string;
  /** The member book, gift card or child way that paid. */
  info4: string;
  /** Promotions of the payment channel: "id|scope|amount," each. */
  exField1: string;
  openCardOfficeName?: string;
  salesId?: string;
  memberId?: string;
  createDate?: string;
  /** What was paid in, and what was given, of the money of a card or book. */
  exField3?: string;
  exField4?: string;
  /** What the member's card or book holds now: paid in, and given. */
  balance?: number;
  giftBalance?: number;
  /** JSON text of the gift cards that paid, where one line stands for all. */
  exField6?: string;
  /** Under these the provider knows a payment that was made for another document. */
  salesPayId?: string;
  exField8?: string;
  exField9?: string;
  /** A freight that its customer was to pay himself, and has. */
  selfPayHasPaid?: boolean;
  /** "3": the sale's credit is paid off. The first line says so for all. */
  creditRepaymentStatus?: string;
}

/** The same line with what it takes to finish its payment later. */
export interface UnfinishedPayLine extends GoodsSalesPay {
  /** The pay id, under which the payment provider knows it. */
  id: string;
  /** The provider's number, once the payment is booked. */
  info2: string;
  createDate: string;
  /** "1": nothing of it is open any more. */
  payStatus?: string;
}
