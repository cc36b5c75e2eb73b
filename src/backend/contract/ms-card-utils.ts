/** Gift cards. */
import type { CardTopUps } from './account-changes';
import type { JsonText } from './json-text';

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

export interface MsCardUtils extends CardTopUps {
  /** The card on the reader. */
  readMsCard(purpose: CardPurpose): GiftCard;
  queryCardByCardNo(cardNo: string, purpose: CardPurpose): GiftCard;
  getMsCardDefBalance(cardNo: string): GiftCardBalance;
  /** Cards about to be sold that an unpaid card order holds already; nothing when all are free. */
  queryCardListByCardInfo(cards: JsonText<unknown[]>): { salesErrInfo: string; cardNos: string } | null;
  /** The cards that a sale used, with what was left on them. */
  getCurrentUseMsCardLog(salesNo: string): { cardNo: string; realTimeBalance: number }[];
}
