import type { DepositDetail, SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { GoodsSettlement, JsonOrEmpty, SettlementResult } from './settlement';

/** Shops in one of which deposited goods may be fetched. */
export interface PickShopGroup {
  id: string;
  name: string;
}

export interface DepositSalesUtils {
  /** Current stock of the goods in the cart. */
  refreshStock(lines: JsonText<SalesGoodsLine[]>): { goodsId: string; quantity: number }[];
  /** The days for which goods may stay in the shop. */
  queryLimitByOfficeId(shopId: string): { maxTimeLimit: number };
  /** The groups to choose from, those chosen by default marked, and all that stored deposits may name. */
  queryPickShopGroupList(shopId: string): {
    groupList: (PickShopGroup & { defaultSelect: boolean })[];
    groupHistoryList: PickShopGroup[];
  };
  /** Whether units of a line may be left in the shop. Nothing when refused; `info` tells why. */
  checkSingleDeposit(
    lineOrDeposit: JsonText<Partial<SalesGoodsLine> | DepositDetail>,
    byHand: string,
  ): boolean | null;
  /** Nothing when refused; `info` tells why. */
  checkSingleDepositLimit(
    deposits: JsonText<DepositDetail[]>,
    lines: JsonText<SalesGoodsLine[]>,
  ): boolean | null;
  /** A text refuses. */
  mediumUnitLimit(depositsOrLines: JsonText<DepositDetail[] | SalesGoodsLine[]>, kind: '1' | '2'): string;
  submitDepositSales(
    ...sale: [...GoodsSettlement, deposits: JsonOrEmpty<DepositDetail[]>, brandCoupon: string]
  ): SettlementResult;
}
