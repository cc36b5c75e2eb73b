import type { GoodsShiftCycleUtils } from '@/backend/contract/goods-shift-cycle-utils';
import type { Answering } from '../answer';
import { dateTimeText } from '../clock';

export const goodsShiftCycleUtils = (): Answering<GoodsShiftCycleUtils> => ({
  // One shift for each day.
  initCurrentGoodsShiftCycle: () => ({ id: dateTimeText().slice(0, 10).replaceAll('-', '') }),
});
