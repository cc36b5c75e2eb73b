import type { GoodsBaseUtils } from './goods-base-utils';

export interface GoodsSalesRefundExchangeUtils {
  getMemberSalesCurPoints(
    exchangeNo: string,
    memberId: string,
    isReprint: 'true' | 'false',
  ): ReturnType<GoodsBaseUtils['GetMemberCurPoints']>;
}
