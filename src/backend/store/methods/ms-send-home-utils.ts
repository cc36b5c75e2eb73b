/*
 * Answers calls about sending sold goods home: freight, warehouse stock, deliverable sales, and
 * turning sales into deliveries or cancelling these. Several sales at once can be checked first
 * and then converted into a bill, or their freight can be settled as a document of its own. The
 * separate check and the freight document both rely on checkConversion, so the same conditions
 * hold for both. Answers about stored deliveries are spread in at the end.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { MsSendHomeUtils } from '@/backend/contract/ms-send-home-utils';
import type { Answering } from '../answer';
import { fetchSalesSince } from '../example-shop/past-shifts';
import {
  cancelDelivery,
  deliveryOfSale,
  sentGoods,
  storedDelivery,
  turnSale,
} from '../records/deliveries/deliveries';
import { checkFreightPaid, freightFor } from '../records/deliveries/freight';
import { billRow } from '../records/deliveries/stored-bills';
import { sentBy } from '../records/deliveries/stored-deliveries';
import {
  checkConversion,
  convertSales,
  deliverableLines,
  deliverableSales,
} from '../records/deliveries/take-out-bills';
import { unitsOnBills } from '../records/deliveries/units-on-bills';
import { warehouseStock } from '../records/goods/catalogue';
import { memberById } from '../records/members/members';
import { paidInPart } from '../records/returns/return-payments';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';
import { storedDeliveryAnswers } from './stored-delivery-answers';

export const msSendHomeUtils = (shop: Shop): Answering<MsSendHomeUtils> => {
  const { db } = shop;
  return {
    queryTakeOutFreight(_amount, delivery, units, hourly) {
      // The amount is ignored. A delivery without a district is priced with an empty one, and a
      // missing weight stays undefined.
      const { district = '', weight } = fromJson(delivery);
      return freightFor({ district, units, hourly, weight });
    },
    // There is one entry per line sent, so goods that stand on two lines appear twice.
    queryOfficeStockList: (_shopId, lines) => ({
      goodsStockNumberList: fromJson(lines).map(({ goodsId }) => ({
        goodsId,
        valStockNumber: warehouseStock(db, goodsId),
      })),
    }),
    queryMemberByid: (memberId) => (memberId ? memberById(db, memberId) : null),

    turnSendHomeBill: (sale, lines, type) => {
      // Missing or empty text becomes null, which differs from an empty list: the text '[]' is
      // truthy and is parsed.
      turnSale(db, fromJson(sale), lines ? fromJson(lines) : null, type);
      return true;
    },
    cancelSendHomeData: (salesNo) => {
      cancelDelivery(db, salesNo);
      return true;
    },
    queryMsSendGoodsOrderInfo: (salesNo) => storedDelivery(db, salesNo),

    queryGoodsSalesSendHomeList: (_shopId, text, member, goods, begin, end, _from, atMost) => {
      // Fetched first, so that the query below also sees the sales this brings in.
      fetchSalesSince(shop, begin);
      return { goodssales: deliverableSales(db, { text, member, goods, begin, end, atMost }) };
    },
    queryGoodsSalesSendHomeDetailList: (_shopId, saleId) => ({
      goodsSalesDetail: deliverableLines(db, saleId),
    }),
    queryGoodsSalesSendHomeDetailInfo: (_shopId, sales) => {
      // Read once and shared by the sales asked about, so their lines are measured against the
      // same state of the bills.
      const onBills = unitsOnBills(db);
      const lines = fromJson(sales).flatMap(({ salesNo }) => deliverableLines(db, salesNo, onBills));
      return {
        goodsSalesDetail: lines.map((line) => ({ ...line, wmsQuantity: warehouseStock(db, line.goodsId) })),
      };
    },
    checkSendHomeGoodsContainsAllSales: (sales, lines, _freight, _delivery, severalSenders) => {
      // The answer is true or an exception; freight and delivery aren't looked at.
      checkConversion(db, fromJson(sales), fromJson(lines), severalSenders);
      return true;
    },
    newTurnSendHomeBill: (sales, lines) => ({
      salesNo: convertSales(shop, fromJson(sales), fromJson(lines)),
    }),
    settlementFreightSales: (requestId, salesInfo, lines, payWay, combinationPay) => {
      const info = fromJson(salesInfo);
      const sent = fromJson(lines);
      // Runs before saveDocument, so unpaid freight stops the call with nothing saved.
      checkFreightPaid(info);
      return saveDocument(shop, {
        kind: 'freight',
        requestId,
        payWay,
        combinationPay,
        info,
        lines: sent,
        goodsOut: [],
        // Passed as a function, so saveDocument decides when it runs. A missing flag compares as
        // false, which means a single sender.
        check: () => checkConversion(db, info.goodsSalesList, sent, info.coordinationSalesSendFlag === true),
      });
    },

    // A leading S is cut off and the amount becomes a number: 'S12' with '30' asks about document
    // '12' and 30. An S further back stays.
    calculateChangeMoney: (no, _payWay, amount) => ({
      realMoney: paidInPart(db, no.replace(/^S/, ''), Number(amount)),
    }),

    querySendGoodsOrderInfo: (salesNo) => deliveryOfSale(db, salesNo),
    // The bill is found by its number first; the neighbours start from the sale's number and the
    // delivery's id.
    querySendGoodsOrderInfoByTakeOut: (billNo) => sentGoods(billRow(db, billNo)),
    querySendGoodsOrderInfoBySendDefId: (id) => sentBy(db, id),
    ...storedDeliveryAnswers(shop),
  };
};
