import type { GoodsBaseUtils } from './goods-base-utils';
import type { DepositDetail } from './goods-record';
import type { GoodsSettlement, JsonOrEmpty, SettlementResult } from './settlement';

export interface GoodsSalesRefundExchangeUtils {
  /** "fail": the sale is being exchanged already, and that payment wasn't finished. */
  checkGoodsSalesRefundExchangeStatus(salesNo: string): { orderFlag: string; exchangeNo?: string };
  getMemberSalesCurPoints(
    exchangeNo: string,
    memberId: string,
    isReprint: 'true' | 'false',
  ): ReturnType<GoodsBaseUtils['GetMemberCurPoints']>;
  settlementRefundExchangeSales(
    ...exchange: [
      ...GoodsSettlement,
      deposits: JsonOrEmpty<DepositDetail[]>,
      refundType: 'FULL' | 'PART' | null,
      brandCoupon: string,
    ]
  ): SettlementResult;
}
