import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';

export interface DepositSalesUtils {
  /** Whether units of the line may stay in the shop: empty data means that they may not. */
  checkSingleDeposit(line: JsonText<Partial<SalesGoodsLine>>, chosenByHand: 'true' | 'false'): unknown;
}
