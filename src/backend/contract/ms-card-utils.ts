/** A gift card that a sale has used. */
export interface UsedGiftCard {
  cardNo: string;
  /** What is left on it after the sale, in money units. */
  realTimeBalance: number;
}

export interface MsCardUtils {
  getCurrentUseMsCardLog(salesNo: string): UsedGiftCard[];
}
