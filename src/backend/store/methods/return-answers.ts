import type { GoodsBaseUtils } from '@/backend/contract/goods-base-utils';
import { type Answering, Refusal } from '../answer';
import type { Shop } from '../records/shop';

type Returns = Pick<
  GoodsBaseUtils,
  | 'getSysClipboardText'
  | 'validReturnSalesOrder'
  | 'queryReturnGoodsSalesDetailBySalesNo'
  | 'queryGoodsSalesPayForRefund'
  | 'queryGoodsSalesPayConfig'
  | 'calculatePromotionAcctBook'
  | 'calculateGoodsPoints4Refund'
  | 'calculateChangeMoneyNew'
  | 'returnDisableAccountBook'
  | 'refundSettlementSales'
  | 'calculateAllRefundGoods'
>;

const notYet = (): never => {
  throw new Refusal('门店暂不支持退货');
};

/** What the store answers about goods that come back. */
export const returnAnswers = (_shop: Shop): Answering<Returns> => ({
  getSysClipboardText: () => '',
  validReturnSalesOrder: notYet,
  queryReturnGoodsSalesDetailBySalesNo: notYet,
  queryGoodsSalesPayForRefund: notYet,
  queryGoodsSalesPayConfig: notYet,
  calculatePromotionAcctBook: notYet,
  calculateGoodsPoints4Refund: notYet,
  calculateChangeMoneyNew: notYet,
  returnDisableAccountBook: notYet,
  refundSettlementSales: notYet,
  calculateAllRefundGoods: notYet,
});
