import type { SalePoints } from './goods-base-utils';

export interface GoodsSalesRefundExchangeUtils {
  getMemberSalesCurPoints(exchangeNo: string, memberId: string, isReprint: 'true' | 'false'): SalePoints;
}
