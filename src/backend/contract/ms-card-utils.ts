/** Gift cards. */
import type { JsonText } from './json-text';

export interface GiftCard {
  cardNo: string;
  id: string;
  /** What it was worth, and what was given on top. */
  amount: number;
  giftAmount: number;
  balance: number;
}

/** What a customer is told who asks what is left on his card. */
export interface GiftCardBalance {
  cardNo: string;
  cardName: string;
  amount: number;
  balance: number;
  /** When it last paid for something. */
  logCreateDate?: string;
}

export interface MsCardUtils {
  /** The card on the reader. */
  readMsCard(purpose: 'pay'): GiftCard;
  queryCardByCardNo(cardNo: string, purpose: 'pay'): GiftCard;
  getMsCardDefBalance(cardNo: string): GiftCardBalance;
  /** Cards about to be sold that an unpaid card order holds already; nothing when all are free. */
  queryCardListByCardInfo(cards: JsonText<unknown[]>): { salesErrInfo: string; cardNos: string } | null;
  /** The cards that a sale used, with what was left on them. */
  getCurrentUseMsCardLog(salesNo: string): { cardNo: string; realTimeBalance: number }[];
}
