import { fromJson } from '@/backend/contract/json-text';
import type { MsSendHomeUtils } from '@/backend/contract/ms-send-home-utils';
import type { Answering } from '../answer';
import { deliveryOfSale, soldLines } from '../records/sales-records';
import { saveDocument } from '../records/settlement';
import type { Shop } from '../records/shop';

export const msSendHomeUtils = (shop: Shop): Answering<MsSendHomeUtils> => ({
  settlementFreightSales: (requestId, salesInfo, lines, payWay, combinationPay) =>
    saveDocument(shop, {
      kind: 'freight',
      requestId,
      payWay,
      combinationPay,
      info: fromJson(salesInfo),
      lines: fromJson(lines),
      goodsOut: [],
    }),
  querySendGoodsOrderInfo: (salesNo) => {
    const order = deliveryOfSale(shop.db, salesNo);
    return order && { msSendGoodsOrderDef: order, goodsSalesDetailList: soldLines(shop.db, salesNo) };
  },
});
