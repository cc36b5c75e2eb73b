/**
 * How a finished sale goes to the store backend and what comes back. Amounts are whole money units.
 */
import type { GoodsSalesPayDetail, SecurityCodeRow } from './goods-record';
import type { JsonText } from './json-text';
import type { GoodsAcctBook } from './ms-acct-book-utils';
import type { OtherPayInfo, StaticCodeReceipt } from './pay-parts';
import type { ReturnHeader, ReturnLine } from './returns';
import type { GoodsSales } from './sales-record';
import type { DeliveryInfo, FreightFields, SaveSendParams } from './send-home';

/** The header of a sale, of a pre-sale order, of a gift-card or service sale. */
export interface SalesInfo extends Partial<FreightFields> {
  /** Empty texts without a member. */
  memberId: string;
  memberNo: string;
  msMobile: string;
  /** The sale's guide; none when each line has its own. */
  guideId: string | null;
  superMemberId?: string | null;
  superInstanceId?: string | null;
  belongGuiderId?: string | null;
  developGuiderId?: string | null;

  /** What the customer owes after rounding, without freight. */
  realPay: number;
  receivedMoney: number;
  /** Positive while money is missing, negative when change is due. */
  returnChange: number;
  /** What cash rounding added to the amount due, or took from it. */
  gainsLoss: number;
  /** The sum of the lines before rounding. */
  duePay: number;
  discount: number;
  /** The points that pay; the pay map has their worth under "pointpay". */
  salesMemberPoint?: number;
  usedPointAmount?: number | string;
  /** Change goes to the member card. */
  returnMemberCard?: boolean;
  returnMemberMoney?: number;

  remarks?: string;
  pickType?: string | null;
  /** Where deposited goods may be fetched: "0" here, "1" in shops of some types, "2" in one shop, "3" in groups. */
  desShopType?: string | null;
  /** The types, the shop or the groups, by id between commas. */
  desShopValue?: string | null;
  delivery?: boolean;
  superMemberChecked?: boolean | null;
  /** The code from his app by which the member has proved himself. */
  superMemberCode?: string;
  /** Books that pay for certain goods, and what they pay together: a part of `realPay` that no pay way brings. */
  msAcctBookList?: GoodsAcctBook[];
  msAcctBookGoodsMoney?: number;
  goodsSalesDetailSecurityList?: Record<string, SecurityCodeRow[]>;
  prepareGoods?: unknown;
  /** The receipts behind "static_code_pay"; they may miss its amount by up to a yuan. */
  receivePaymentDefList?: StaticCodeReceipt[];
  promotionAcctBookList?: unknown[];
  /** The payments behind pay ways that ask for a reference. */
  offOnlinePayOtherInfoList?: OtherPayInfo[];

  sendHomeFlag?: boolean;
  saveSendParams?: Partial<SaveSendParams>;
  /** Several senders share the goods, and what each delivers by. */
  coordinationSalesSendFlag?: boolean;
  salesDeliveryModeList?: DeliveryInfo[];
  freightPayDetailList?: GoodsSalesPayDetail[];

  /** The released pre-sale order, with what was paid for it before. */
  preSalesOrder?: { id?: string; payMoney?: number } | null;
  /** The return of an exchange, headed as any other: the earlier sale, with what goes back as amounts below 0. */
  oriExchangeGoodsSales?: ReturnHeader | null;
  /** All lines of that sale, with the units that come back. */
  oriExchangeGoodsSalesDetailList?: ReturnLine[];
  /** What the old goods pay of the new ones. */
  exchangePayMoney?: number;
  /** Of the new goods "1" all stay in the shop, "2" a part, "0" none. */
  exchangeDepositType?: '0' | '1' | '2';
  /** Points that the return takes back. */
  currentRefundPointAmount?: number;
  /** The way by which the customer gets back what he had paid too much before. */
  refundPayWay?: string;
  /** The shop for which a telesales till sells. */
  salesDepartId?: string;
  /** The order by phone that is fetched. */
  salesNo?: string;
  salesPickType?: string;
  /** Received now for a pre-sale. */
  payMoney?: number;

  /** "1" no points, "2" no rebate, "10" neither. */
  exField4?: string;
  /** "exchange" for a cart with the exchange mark. */
  exField10?: string;
  /** "POS" for a sale closed in the shop, "O2O" for one closed online. */
  exField11?: string;
}

/** The header of a freight that is paid for goods sold before. */
export interface FreightSalesInfo extends Omit<SalesInfo, 'guideId'> {
  adjust: null;
  /** The sales whose goods are delivered. */
  goodsSalesList: GoodsSales[];
}

/** A line of what is sold, as far as the store needs it; the rest is kept with the sale. */
export interface SoldLine {
  goodsId: string;
  goodsName: string;
  salesNumber: number;
  salesPrice: number;
  dealPrice: number;
  /** @otherwise dealPrice * salesNumber */
  totalPrice: number;
}

/** A pay-way key, or for several ways the JSON text of a `SettlementPayMap`. */
export type PayWayArgument = string;

/** A coupon that the sale granted. */
export interface SentTicket {
  /** "1" when a slip is to be printed. */
  print: string;
  name: string;
  no: string;
  money: number;
  info: string;
  startTime?: string;
  endTime?: string;
  /** "giftCoupons" for a gift card. */
  classifyMode?: string;
}

/** The saved document. */
export interface SettlementResult {
  salesNo: string;
  salesDate: string;
  /** Pay id to pay-way key, one for each pay line. */
  paySeqWay: Record<string, string>;
  /** With any value in it, the sale waits for its online payment. */
  couponFreeze?: unknown;
  sendTicketList?: SentTicket[];
  promotionSendTicketList?: SentTicket[];
  promotionList?: unknown[];
  /** "Y" when the sale granted coupons that are to be announced by SMS. */
  isSendTicket?: string;
  /** The pick-up document of an early-access sale. */
  prePickId?: string;
  /** Business date of a freight payment. */
  date?: string;
}

/** A list or record as JSON text; the empty text stands for none. */
export type JsonOrEmpty<T> = JsonText<T> | '';

/** What most goods settlements take, in this order. */
export type GoodsSettlement = [
  requestId: string,
  salesInfo: JsonText<SalesInfo>,
  lines: JsonText<SoldLine[]>,
  promotionRelations: JsonText<unknown>,
  couponRelations: JsonText<unknown>,
  payWay: PayWayArgument,
  combinationPay: boolean,
  heldSaleId: string,
  changeToMemberCard: string,
];
