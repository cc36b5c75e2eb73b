/** Saved sales, as the till reads them back. */

export interface GoodsSales {
  salesNo: string;
  salesDate: string;
  createDate: string;
  /** "2" for a return. */
  salesType: string;
  /** "DEPOSIT" or "PHONE" for these kinds of sale. */
  salesChannelId: string;
  /** "Y" for goods that are sent home. */
  isSendHomeFlag: string;
  sendTiemTotal?: string;
  memberId: string;
  guideId: string | null;
  cashierId: string;
  cashierNo: string;
  cashierName: string;
  realPay: number;
  receivedMoney: number;
  returnChange: number;
  gainsLoss: number;
  duePay: number;
  discount: number;
  remarks: string;
  receivePersonName?: string;
  receivePersonMoblie?: string;
  wholeAdress?: string;
}

/** One way in which a sale was paid. */
export interface GoodsSalesPay {
  payWay: string;
  payMoney: number;
  payName: string;
  /** "recharge" marks change that went to the member card. */
  info1: string;
  /** The member book or gift card that paid. */
  info4: string;
  /** Promotions of the payment channel: "id|scope|amount," each. */
  exField1: string;
  openCardOfficeName?: string;
}

/** The same line with what it takes to finish its payment later. */
export interface UnfinishedPayLine extends GoodsSalesPay {
  /** The pay id, under which the payment provider knows it. */
  id: string;
  /** The provider's number, once the payment is booked. */
  info2: string;
  createDate: string;
}
