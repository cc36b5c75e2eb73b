import type { GoodsBaseRefundCash } from '@/backend/contract/goods-base-refund-cash';
import { type Answering, Reply } from '../answer';

/** The example shop gives no rebates, so none has to be paid back. */
export const goodsBaseRefundCash = (): Answering<GoodsBaseRefundCash> => ({
  refundCash: () => new Reply(null, { info: '0' }),
});
