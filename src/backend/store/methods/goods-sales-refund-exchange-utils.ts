import type { GoodsSalesRefundExchangeUtils } from '@/backend/contract/goods-sales-refund-exchange-utils';
import type { Answering } from '../answer';
import { allUnits, goodsDocument } from '../records/goods-settlement';
import { pointsAfter, unpaidSaleOf } from '../records/sales-records';
import { saveDocument } from '../records/settlement';
import type { Shop } from '../records/shop';

export const goodsSalesRefundExchangeUtils = (shop: Shop): Answering<GoodsSalesRefundExchangeUtils> => ({
  checkGoodsSalesRefundExchangeStatus: (salesNo) => {
    const exchangeNo = unpaidSaleOf(shop.db, 'oriExchangeGoodsSales.salesNo', salesNo);
    return { orderFlag: exchangeNo ? 'fail' : 'success', exchangeNo };
  },
  getMemberSalesCurPoints: (exchangeNo, memberId) => pointsAfter(shop.db, exchangeNo, memberId),
  settlementRefundExchangeSales: (...exchange) => {
    const document = goodsDocument('exchange', exchange);
    const returned = document.info.oriExchangeGoodsSalesDetailList ?? [];
    return saveDocument(shop, {
      ...document,
      goodsOut: [
        ...allUnits(document.lines),
        ...returned.map(({ goodsId, salesReturnNo = 0 }) => ({ goodsId, units: -salesReturnNo })),
      ],
    });
  },
});
