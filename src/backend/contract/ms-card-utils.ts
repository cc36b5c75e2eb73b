/** Gift cards. */
import type { CardTopUps } from './account-changes';
import type { JsonText } from './json-text';
import type { PaidAmount } from './stored-sales';

/** A card has two numbers: by either it is found. */
export interface GiftCard {
  cardNo: string;
  cardCert: string;
  cardName: string;
  id: string;
  /** What it costs, what is given on top, and what it is worth with that. */
  amount: number;
  giftAmount: number;
  totalAmount: number;
  balance: number;
}

/** A card is sold once, and pays only afterwards. */
export type CardPurpose = 'pay' | 'buy';

/** What a customer is told who asks what is left on his card. */
export interface GiftCardBalance {
  cardNo: string;
  cardName: string;
  amount: number;
  balance: number;
  /** When it last paid for something. */
  logCreateDate?: string;
}

/** A sale of gift cards. */
export interface GiftCardSalesOrder {
  salesNo: string;
  salesDate?: string;
  realPay: number;
  duePay: number;
  receivedMoney: number;
  /** Above 0 for change that went onto the member's card, below 0 for what went back to the customer. */
  returnChange?: number;
  gainsLoss?: number;
  memberId?: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  guideNo?: string | null;
  guideName?: string | null;
  remarks?: string | null;
}

export interface GiftCardSalesLine {
  msCardNo: string;
  msCardName: string;
  realBalance: number;
  giftBalance: number;
  balance: number;
}

export interface MsCardUtils extends CardTopUps {
  /** Of this till or the whole shop; "true" asks for paid ones. */
  queryMsCardSalesInfoList(
    thisTill: boolean,
    shopId: string,
    card: string,
    cardNumbers: string | null,
    member: string,
    begin: string | null,
    end: string | null,
    from: 0,
    atMost: 2000,
    isPaid: 'true' | 'false',
  ): { cardSalesList?: GiftCardSalesOrder[] | null };
  queryMsCardSalesDetails(salesNo: string): {
    cardSalesDetailList?: GiftCardSalesLine[] | null;
    salesPayAmountList?: PaidAmount[] | null;
  };
  /** Gives up an unpaid sale: its cards can be sold again. */
  cancelSettlementCard(salesNo: string): unknown;
  /** The card on the reader. */
  readMsCard(purpose: CardPurpose): GiftCard;
  queryCardByCardNo(cardNo: string, purpose: CardPurpose): GiftCard;
  getMsCardDefBalance(cardNo: string): GiftCardBalance;
  /** Cards about to be sold that an unpaid card order holds already; nothing when all are free. */
  queryCardListByCardInfo(cards: JsonText<unknown[]>): { salesErrInfo: string; cardNos: string } | null;
  /** The cards that a sale used, with what was left on them. */
  getCurrentUseMsCardLog(salesNo: string): { cardNo: string; realTimeBalance: number }[];
}
