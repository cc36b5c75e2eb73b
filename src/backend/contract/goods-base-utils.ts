/** What the cashier screen needs to know when it opens. */
export interface CashierStartData {
  /** "true" when goods may be left on deposit. */
  deposit: string;
  /** "true" when goods may be exchanged. */
  exchangeGoods: string;
  grpChannelRelationList: { grpChannel: string; relationKey: string }[];
}

export interface GoodsBaseUtils {
  initD(kind: '1'): CashierStartData;
}
