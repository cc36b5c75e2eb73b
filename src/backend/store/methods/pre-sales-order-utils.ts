/*
 * Takes pre-sales orders from the choice of an activity through settlement, issue and picking to
 * the refund. settlementPreSales saves the order as a document, issueOrder later turns it into a
 * sale, and pickGoods hands out goods that stayed behind. An order still unpaid can be cancelled
 * or paid by a second payment. Methods that call fetchOrders do so before reading, so that fetched
 * orders are found.
 */
import { fromJson, type JsonBack, toJson } from '@/backend/contract/json-text';
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import type { PreSalesActivity, PreSalesOrderUtils } from '@/backend/contract/pre-sales-order-utils';
import type { RepaidSale } from '@/backend/contract/stored-sales';
import type { Answering } from '../answer';
import { fetchOrders } from '../example-shop/pre-sales';
import { allUnits, checkGoods, checkTotal, goodsDocument } from '../records/goods/goods-settlement';
import { checkSameTill, openSale, secondPayment } from '../records/payments/second-payment';
import {
  activitiesOf,
  allowedActivities,
  checkActivity,
  pageOf,
  promotionsOfActivity,
} from '../records/pre-sales/activities';
import { depositsAmong, depositsWanted, issueOrder } from '../records/pre-sales/issue';
import { orderDetail, orderPage } from '../records/pre-sales/order-list';
import { payStoredOrder } from '../records/pre-sales/order-payment';
import { refundOrder, usedGiftsOf } from '../records/pre-sales/order-refund';
import { type OrderRow, unpaidSaleOfOrder } from '../records/pre-sales/orders';
import { pickedInAll, pickInfo, pickPage } from '../records/pre-sales/pick-list';
import { firstPickOf, PICKED_AT_ONCE, pickGoods } from '../records/pre-sales/picks';
import { releasedOrder } from '../records/pre-sales/released-order';
import { cancelDocument, saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

/** How goods that stay are handed out. */
const pickUpOf = ({ pickType, desShopType, desShopValue, remarks }: PreSalesOrder) => ({
  pickType: pickType ?? undefined,
  desShopType: desShopType ?? undefined,
  desShopValue,
  remarks,
});

export const preSalesOrderUtils = (shop: Shop): Answering<PreSalesOrderUtils> => {
  const { db } = shop;
  return {
    // Counts the same list that queryPreActivityList cuts into pages; both need the same filters,
    // or the pages won't fit the total.
    getAllowPreActivityTotal: (name, type) => ({ size: allowedActivities(db, name, type).length }),
    queryPreActivityList: (name, type, page, size) => ({
      preActivityList: pageOf(allowedActivities(db, name, type), page, size),
    }),
    queryPreActivityPromotionTotal: (id) => ({ size: promotionsOfActivity(db, id).length }),
    queryPreActivityPromotionList: (id, page, size) => ({
      preSalesActivityPromotion: pageOf(promotionsOfActivity(db, id), page, size),
    }),
    queryGoodsPreSalesOrderInfo: (orderId) => {
      fetchOrders(shop, orderId);
      return releasedOrder(db, orderId);
    },
    checkPreSalesOrderStatus: (orderId) => {
      fetchOrders(shop, orderId);
      const orderSalesId = unpaidSaleOfOrder(db, orderId);
      // An unpaid sale makes the flag 'fail' and its number goes along, so the caller knows which
      // sale is in the way. Without one the flag is 'success'.
      return { orderFlag: orderSalesId ? 'fail' : 'success', orderSalesId };
    },
    checkPreActivityPromotion: (activity, relations) => {
      checkActivity(db, fromJson(activity) as PreSalesActivity | null, fromJson(relations));
      return true;
    },
    settlementPreSales: (...order) => {
      const document = goodsDocument('preSales', order);
      // Stands before both ways of saving, so a wrong total is stopped whether or not the goods
      // leave at once.
      checkTotal(document);
      if (document.info.salesPickType !== PICKED_AT_ONCE) return saveDocument(shop, document);
      // Goods picked at once leave with this document, so the units of its lines are set as
      // goodsOut. The id of the first pick is derived from the sales number and has to wait until
      // the document is saved.
      const saved = saveDocument(shop, { ...document, goodsOut: allUnits(document.lines) });
      return { ...saved, prePickId: firstPickOf(saved.salesNo) };
    },

    queryPreActivityListAll: (type) => ({ preActivityListAll: activitiesOf(db, type) }),
    queryPreSalesOrderList: (condition) => {
      fetchOrders(shop);
      return orderPage(db, shop.tillCode, fromJson(condition));
    },
    queryPreSalesOrderDetailBySalesNo: (_thisTill, orderId) => orderDetail(db, orderId),

    // The last function tells issueOrder what stays as a deposit. Here nothing does; the batch
    // method works it out from the order, and preActivitySalesOrDeposit goes by the lines sent.
    preActivitySettlementSales: (requestId, orderId) => issueOrder(shop, requestId, orderId, () => []),
    preActivityBatchSalesOrDeposit: (requestId, orderId) =>
      issueOrder(shop, requestId, orderId, (order) => depositsWanted(db, order)),
    preActivitySalesOrDeposit: (requestId, sent, lines) => {
      const order = fromJson(sent);
      // A function and not a finished list, because the stored order it needs is supplied by
      // issueOrder.
      const staying = (stored: OrderRow) => depositsAmong(db, stored, fromJson(lines));
      return issueOrder(shop, requestId, order.id, staying, pickUpOf(order));
    },

    submitPreSalesDepositPick: (requestId, sent, lines, _guideId, _allPicked, restStays) => {
      const order = fromJson(sent);
      // Only when the rest stays are the pick-up details passed on. Otherwise rest is undefined,
      // and pickGoods gets no instructions for what is left.
      const rest = restStays ? pickUpOf(order) : undefined;
      return { prePickId: pickGoods(db, { requestId, orderId: order.id, lines: fromJson(lines), rest }) };
    },
    submitPreSalesOrderPick: (requestId, orderId, _guideId, lines) => ({
      pickId: pickGoods(db, { requestId, orderId, lines: fromJson(lines) }),
    }),
    queryPreSalesOrderPickList: (condition) => {
      fetchOrders(shop);
      return { preSalesOrderPickList: pickPage(db, shop.tillCode, fromJson(condition)) };
    },
    queryPreSalesOrderPickInfo: (pickId) => pickInfo(db, pickId),
    queryPreSalesOrderPickSumList: (orderId) => ({ pickGoodsList: pickedInAll(db, orderId) }),

    checkSamePosPreSalesOrder: (orderId) => {
      // Throws when the check fails, so the true below is reached only for an order that passed.
      checkSameTill(db, orderId, shop.tillCode);
      return true;
    },
    cancelPreSalesOrderNoPay: (orderId) => {
      // The order's id serves as the document number, as an order is saved like any other
      // document.
      cancelDocument(db, orderId);
      return true;
    },
    repeatSettlementPreSalesCheck: (orderId) => {
      // The sale has to be found open before its goods are checked. Its lines are stored as JSON
      // text and are parsed here, so the check runs on what was saved and not on what the caller
      // sends.
      const { linesJson } = openSale(db, orderId);
      checkGoods(db, JSON.parse(linesJson));
      return true;
    },
    repeatSettlementPreSales: (requestId, order, ...how) => {
      const { id: salesNo, ...paid } = fromJson(order);
      // The order's id has to appear as the sales number too, since a repaid sale is expected: an
      // order with id 'A1' gets id 'A1' and salesNo 'A1'. salesNo stands last and so replaces one
      // that was sent. The cast only changes the type, not the text.
      const sale = toJson({ ...paid, id: salesNo, salesNo }) as unknown as JsonBack<RepaidSale>;
      // The remaining arguments are passed on in the order they came, so their order has to match
      // what secondPayment takes.
      const payment = secondPayment(requestId, sale, ...how);
      payStoredOrder(shop, payment);
      return true;
    },

    // Only asks about the gifts, by the sales number in the refund; the refund itself is the next
    // method.
    preSaleGivenTicketUsedAfterCancel: (refund) => usedGiftsOf(db, fromJson(refund).salesNo),
    refundPreSalesOrder: (requestId, refund, combinationPay, payWay) =>
      refundOrder(shop, { requestId, refund: fromJson(refund), combinationPay, payWay }),
  };
};
