/*
 * Answers `initD` with fixed values: both flags are the string 'false', not booleans.
 */
import type { GoodsBaseUtils } from '@/backend/contract/goods-base-utils';
import type { Answering } from './answer';

export const goodsBaseUtils = (): Answering<GoodsBaseUtils> => ({
  initD: () => ({ deposit: 'false', exchangeGoods: 'false', grpChannelRelationList: [] }),
});
