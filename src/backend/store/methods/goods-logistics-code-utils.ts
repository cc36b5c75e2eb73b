import type { GoodsLogisticsCodeUtils } from '@/backend/contract/goods-logistics-code-utils';
import type { Answering } from '../answer';

export const goodsLogisticsCodeUtils = (): Answering<GoodsLogisticsCodeUtils> => ({
  // The labels of the example shop hold nothing but the code.
  splitSecurityCode: (_tenantId, _goodsId, code) => code,
});
