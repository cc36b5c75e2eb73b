import type { PreSalesOrderUtils } from '@/backend/contract/pre-sales-order-utils';
import type { Answering } from '../answer';
import { goodsDocument } from '../records/goods-settlement';
import { soldLines, unpaidSaleOf } from '../records/sales-records';
import { saveDocument } from '../records/settlement';
import type { Shop } from '../records/shop';

/** The customer takes the goods of his order at once. */
const PICKED_AT_ONCE = '2';

/** A pick-up bears the number of its order behind this letter. */
const PICK_UP = 'T';

export const preSalesOrderUtils = (shop: Shop): Answering<PreSalesOrderUtils> => ({
  checkPreSalesOrderStatus: (orderId) => {
    const orderSalesId = unpaidSaleOf(shop.db, 'preSalesOrder.id', orderId);
    return { orderFlag: orderSalesId ? 'fail' : 'success', orderSalesId };
  },
  // No activity of the example shop bars a promotion.
  checkPreActivityPromotion: () => true,
  settlementPreSales: (...order) => {
    const document = goodsDocument('preSales', order);
    const saved = saveDocument(shop, document);
    return document.info.salesPickType === PICKED_AT_ONCE
      ? { ...saved, prePickId: PICK_UP + saved.salesNo }
      : saved;
  },
  queryPreSalesOrderPickInfo: (pickId) => {
    const lines = soldLines(shop.db, pickId.slice(PICK_UP.length));
    const pickGoodsList = lines.map((line) => ({
      ...line,
      pickingNumber: line.salesNumber,
      pickedNumber: 0,
    }));
    return pickGoodsList.length > 0 ? { pickGoodsList } : null;
  },
});
