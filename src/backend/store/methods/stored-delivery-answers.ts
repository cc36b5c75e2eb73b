/*
 * Lists stored deliveries and the bills they belong to, changes single deliveries, and pays,
 * cancels or refunds the freight. Each change to a delivery goes through one helper that hands
 * changeDelivery an id and a function giving the change. Questions about a bill start from its
 * stored row, from which the deliveries and their goods are read. Both list queries fetch past
 * deliveries before they search.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { StoredDeliveries } from '@/backend/contract/take-out';
import { type Answering, Refusal } from '../answer';
import { dateTimeText } from '../clock';
import { fetchPastDeliveries } from '../example-shop/past-deliveries';
import { deliveriesOf, sentGoods } from '../records/deliveries/deliveries';
import {
  billOnItsWay,
  giveUpForNothing,
  refundFreight,
  storedBill,
} from '../records/deliveries/freight-back';
import { freightOf, takeOutList } from '../records/deliveries/stored-bills';
import {
  cancelledWaybill,
  changeDelivery,
  deliveryList,
  numberedWaybill,
  otherCourier,
  otherSender,
  sentBy,
  summedByGoods,
} from '../records/deliveries/stored-deliveries';
import { openSale, payStoredSale } from '../records/payments/second-payment';
import { freightTicketsFit } from '../records/promotions/member-tickets';
import { headerOf } from '../records/sales/sales-records';
import { cancelDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

/** What the store answers about deliveries that it has, and their bills. */
export const storedDeliveryAnswers = (shop: Shop): Answering<StoredDeliveries> => {
  const { db } = shop;
  // A delivery that is not found gives an empty list, not an error.
  const linesOf = (deliveryId: string) => sentBy(db, deliveryId)?.goodsSalesDetailList ?? [];
  // The type takes changeDelivery's parameters without the first, the database, so this helper
  // follows any change in that signature. It answers true once the change has gone through without
  // throwing.
  const changed = (
    ...change: Parameters<typeof changeDelivery> extends [unknown, ...infer Rest] ? Rest : never
  ) => {
    changeDelivery(db, ...change);
    return true;
  };
  return {
    // The gaps skip arguments that are not used. Each name is bound by its position, so removing a
    // gap would shift all those after it.
    queryGoodsSalesInfo: (
      ...[thisTill, , text, member, begin, end, , atMost, stockUpStatus, , deliveryMode]
    ) => {
      fetchPastDeliveries(db);
      // Empty text stands for a search that is not tied to this till.
      const tillCode = thisTill ? shop.tillCode : '';
      const search = { text, member, begin, end, atMost, stockUpStatus, deliveryMode, tillCode };
      return { goodssales: deliveryList(db, search) };
    },
    // Joins the lines by goods; querySendHomeDetailList gives the same lines unjoined.
    querySendHomeDetailSumList: (id) => ({ goodsSalesDetail: summedByGoods(linesOf(id)) }),
    querySendHomeDetailList: (id) => ({ goodsSalesDetail: linesOf(id) }),

    // The new status comes from the caller, so cancelling and editing the status make the same
    // change here.
    cancelSendHomeBill: (id, stockUpStatus) => changed(id, () => ({ stockUpStatus })),
    editSendHomeStockStatus: (_mode, id, stockUpStatus) => changed(id, () => ({ stockUpStatus })),
    editSendHomeStockUpRemarks: (stockUpRemarks, id) => changed(id, () => ({ stockUpRemarks })),
    // numberedWaybill is itself the change function and is passed uncalled, whereas otherCourier
    // and otherSender are called with the new fields and return one.
    setLogisticsBill: (id) => changed(id, numberedWaybill),
    cancelLogisticsNoBySendHomeId: (id) => changed(id, cancelledWaybill),
    // The id is split off because it picks the delivery; only the remaining fields become the
    // change.
    modifyLogisticsInfo(courier) {
      const { id, ...fields } = fromJson(courier);
      return changed(id, otherCourier(fields));
    },
    updateDeliveryMode(change) {
      const { sendHomeId, saveSendParams } = fromJson(change);
      return changed(sendHomeId, otherSender(saveSendParams));
    },

    queryTakeOutList: (...[, text, , billNo, member, begin, end, , atMost]) => {
      fetchPastDeliveries(db);
      return { goodsTakeOutList: takeOutList(db, billNo, { text, member, begin, end, atMost }) };
    },
    // Only the position of each delivery is used, to ask sentGoods for its goods; the position
    // comes from the same row, which is why the result is taken as present. Two deliveries with 3
    // and 2 lines give 5 lines, which are then joined by goods.
    queryGoodsTakeOutDetailList: (billNo) => {
      const row = storedBill(db, billNo);
      const lines = deliveriesOf(row).flatMap((_, place) => sentGoods(row, place)!.goodsSalesDetailList);
      return { goodsTakeOutDetailList: summedByGoods(lines), goodsSales: headerOf(row) };
    },
    // Gathers the lines as queryGoodsTakeOutDetailList does but leaves them separate, so the same
    // goods in two deliveries appear twice.
    queryTakeOutDetailRelsList: (billNo) => {
      const row = storedBill(db, billNo);
      const lines = deliveriesOf(row).flatMap((_, place) => sentGoods(row, place)!.goodsSalesDetailList);
      return { goodsSalesDetail: lines };
    },
    querySendGoodsOrderListByTakeOut: (billNo) => ({
      msSendGoodsOrderDefList: deliveriesOf(storedBill(db, billNo)),
    }),

    // Tickets that no longer fit are reported by throwing a Refusal with text for the user; false
    // is never returned.
    validateUseTicketStatus: (billNo) => {
      if (!freightTicketsFit(db, billNo)) throw new Refusal('运费券已失效，请取消提取单后重新配送');
      return true;
    },
    repeatSettlementFreightSales: (
      ...[requestId, freight, payWay, combinationPay, , tradeId, , payId, parameters]
    ) => {
      // The bill's takeOutId is its sales number, so it is renamed to salesNo for payStoredSale.
      // The other fields pass through unchanged.
      const { takeOutId: salesNo, ...paid } = fromJson(freight);
      const sale = { ...paid, salesNo };
      // parameters must hold a JSON object, since destructuring null would throw. Without
      // wxPromotionInfo the promotions are empty text.
      const { wxPromotionInfo: promotions = '' } = fromJson(parameters) as { wxPromotionInfo?: string };
      payStoredSale(shop, {
        requestId,
        sale,
        payWay,
        combinationPay,
        tradeId,
        payId,
        promotions,
        lines: [],
      });
      // Read after the payment, so a payment that throws gives no answer. salesDate is the bill's
      // own date, while date is the present time.
      const { salesDate } = storedBill(db, salesNo);
      return { date: dateTimeText(), salesNo, salesDate };
    },
    // openSale's result is not used. It stands first so that, if it throws, cancelDocument is not
    // reached.
    cancelTakeOutData: (billNo) => {
      openSale(db, billNo);
      cancelDocument(db, billNo);
      return true;
    },

    // billOnItsWay picks the bill, and freightOf gives its amounts. Freight counts as free when
    // nothing was charged: charged 0 gives '1', charged 300 gives '0'. Both are text.
    checkCancelSendHomeBill: (billNo) => {
      const { price, discount, charged } = freightOf(billOnItsWay(db, billNo));
      return {
        freeFreight: charged > 0 ? '0' : '1',
        freightPrice: price,
        freightDiscount: discount,
      };
    },
    cancelGoodsTakeOut: (billNo) => {
      giveUpForNothing(db, billNo);
      return true;
    },
    // Pays back freight only; the method of this name in returnAnswers saves a return of goods.
    refundSettlementSales: (requestId, refund, combinationPay, payWay) =>
      refundFreight(shop, { requestId, refund: fromJson(refund), combinationPay, payWay }),
  };
};
