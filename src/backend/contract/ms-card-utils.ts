/** Gift cards. */

export interface GiftCard {
  cardNo: string;
  id: string;
  /** What it was worth, and what was given on top. */
  amount: number;
  giftAmount: number;
  balance: number;
}

export interface MsCardUtils {
  /** The card on the reader. */
  readMsCard(purpose: 'pay'): GiftCard;
  queryCardByCardNo(cardNo: string, purpose: 'pay'): GiftCard;
  /** The cards that a sale used, with what was left on them. */
  getCurrentUseMsCardLog(salesNo: string): { cardNo: string; realTimeBalance: number }[];
}
