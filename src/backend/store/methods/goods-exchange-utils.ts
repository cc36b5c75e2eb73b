import dayjs from 'dayjs';
import type { GoodsExchangeUtils } from '@/backend/contract/goods-exchange-utils';
import type { Answering } from '../answer';

/** Older sales can't be exchanged. */
const MONTHS = 12;

export const goodsExchangeUtils = (): Answering<GoodsExchangeUtils> => ({
  getNowMinTime: () => ({ minTime: dayjs().subtract(MONTHS, 'month').format('YYYY-MM-DD') }),
});
