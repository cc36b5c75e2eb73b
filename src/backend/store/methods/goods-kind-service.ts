import type { GoodsKindService } from '@/backend/contract/goods-kind-service';
import type { Answering } from '../answer';
import { lineDiscountOf } from '../records/discounts';
import type { Shop } from '../records/shop';

export const goodsKindService = ({ db }: Shop): Answering<GoodsKindService> => ({
  getKindByGoodsId: (goodsId) => lineDiscountOf(db, goodsId),
});
