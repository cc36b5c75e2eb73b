/*
 * Saves an exchange as a single document and tells a member's points for it, with the shared
 * helpers for settlement doing the work.
 */
import type { GoodsSalesRefundExchangeUtils } from '@/backend/contract/goods-sales-refund-exchange-utils';
import type { Answering } from './answer';
import { allUnits, goodsDocument } from './goods-settlement';
import { pointsAfter } from './sales-records';
import { saveDocument } from './settlement';
import type { Shop } from './shop';

export const goodsSalesRefundExchangeUtils = (shop: Shop): Answering<GoodsSalesRefundExchangeUtils> => ({
  getMemberSalesCurPoints: (exchangeNo, memberId) => pointsAfter(shop.db, exchangeNo, memberId),
  settlementRefundExchangeSales: (...exchange) => {
    const document = goodsDocument('exchange', exchange);
    const returned = document.info.oriExchangeGoodsSalesDetailList ?? [];
    // New goods leave the shelf and returned ones count as negative units, so one list moves both:
    // two apples for two bottles of milk give 2 and -2.
    return saveDocument(shop, {
      ...document,
      goodsOut: [
        ...allUnits(document.lines),
        ...returned.map(({ goodsId, salesReturnNo = 0 }) => ({ goodsId, units: -salesReturnNo })),
      ],
    });
  },
});
