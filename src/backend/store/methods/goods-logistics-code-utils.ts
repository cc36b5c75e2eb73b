/*
 * Looks for a goods item's security code within a given text through codeWithin; the tenant id
 * plays no part.
 */
import type { GoodsLogisticsCodeUtils } from '@/backend/contract/goods-logistics-code-utils';
import type { Answering } from '../answer';
import { codeWithin } from '../records/goods/security-codes';
import type { Shop } from '../records/shop/shop';

export const goodsLogisticsCodeUtils = ({ db }: Shop): Answering<GoodsLogisticsCodeUtils> => ({
  splitSecurityCode: (_tenantId, goodsId, text) => codeWithin(db, goodsId, text),
});
