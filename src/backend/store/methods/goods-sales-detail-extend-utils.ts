import type { GoodsSalesDetailExtendUtils } from '@/backend/contract/goods-sales-detail-extend-utils';
import type { Answering } from '../answer';

/** No maker has registered codes with the example shop, so every code is as good as another. */
export const goodsSalesDetailExtendUtils = (): Answering<GoodsSalesDetailExtendUtils> => ({
  checkValidBottomCode: () => ({}),
  checkSalesRepeatBottomCode: () => true,
  checkSalesValidBottomCode: () => true,
});
