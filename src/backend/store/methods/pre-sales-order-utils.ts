import { fromJson } from '@/backend/contract/json-text';
import type { PreSalesActivity, PreSalesOrderUtils } from '@/backend/contract/pre-sales-order-utils';
import type { Answering } from '../answer';
import { allUnits, checkTotal, goodsDocument } from '../records/goods/goods-settlement';
import {
  allowedActivities,
  checkActivity,
  pageOf,
  promotionsOfActivity,
} from '../records/sales/pre-sale-activities';
import { releasedOrder, unpaidSaleOfOrder } from '../records/sales/pre-sale-orders';
import { soldLines } from '../records/sales/sales-records';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

/** The customer takes the goods of his order at once. */
const PICKED_AT_ONCE = '2';

/** A pick-up bears the number of its order behind this letter. */
const PICK_UP = 'T';

export const preSalesOrderUtils = (shop: Shop): Answering<PreSalesOrderUtils> => ({
  getAllowPreActivityTotal: (name, type) => ({ size: allowedActivities(shop.db, name, type).length }),
  queryPreActivityList: (name, type, page, size) => ({
    preActivityList: pageOf(allowedActivities(shop.db, name, type), page, size),
  }),
  queryPreActivityPromotionTotal: (id) => ({ size: promotionsOfActivity(shop.db, id).length }),
  queryPreActivityPromotionList: (id, page, size) => ({
    preSalesActivityPromotion: pageOf(promotionsOfActivity(shop.db, id), page, size),
  }),
  queryGoodsPreSalesOrderInfo: (orderId) => releasedOrder(shop.db, orderId),
  checkPreSalesOrderStatus: (orderId) => {
    const orderSalesId = unpaidSaleOfOrder(shop.db, orderId);
    return { orderFlag: orderSalesId ? 'fail' : 'success', orderSalesId };
  },
  checkPreActivityPromotion: (activity, relations) => {
    checkActivity(shop.db, fromJson(activity) as PreSalesActivity | null, fromJson(relations));
    return true;
  },
  settlementPreSales: (...order) => {
    const document = goodsDocument('preSales', order);
    checkTotal(document);
    if (document.info.salesPickType !== PICKED_AT_ONCE) return saveDocument(shop, document);
    const saved = saveDocument(shop, { ...document, goodsOut: allUnits(document.lines) });
    return { ...saved, prePickId: PICK_UP + saved.salesNo };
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
