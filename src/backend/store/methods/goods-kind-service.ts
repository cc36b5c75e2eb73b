/*
 * Tells the line discount of a goods item by handing its id and the shop's database to
 * lineDiscountOf.
 */
import type { GoodsKindService } from '@/backend/contract/goods-kind-service';
import type { Answering } from '../answer';
import { lineDiscountOf } from '../records/promotions/discounts';
import type { Shop } from '../records/shop/shop';

export const goodsKindService = ({ db }: Shop): Answering<GoodsKindService> => ({
  getKindByGoodsId: (goodsId) => lineDiscountOf(db, goodsId),
});
