/*
 * Handles exchanges that are settled together with a refund: finding sales that can be exchanged,
 * saving the exchange, listing, cancelling and paying it later. Settlement turns the long argument
 * list into one document, checks its total and works out which goods leave before saving. A stored
 * exchange that is still unpaid can be found by its sale, then cancelled or paid by a second
 * payment. The searches fetch past sales before they query the shared database.
 */
import type { GoodsSalesRefundExchangeUtils } from '@/backend/contract/goods-sales-refund-exchange-utils';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { fetchPastSale, fetchPastSales } from '../example-shop/past-sales';
import {
  allUnits,
  checkGoods,
  checkTotal,
  goodsDocument,
  unitsLeftHere,
} from '../records/goods/goods-settlement';
import { secondPayment } from '../records/payments/second-payment';
import {
  exchangeableLines,
  exchangeableSales,
  exchangeList,
  originOfExchange,
  pointsOfExchange,
  storedExchange,
  unpaidExchangeOf,
} from '../records/returns/exchange-records';
import { cancelExchange, payStoredExchange, saveExchange } from '../records/returns/exchanges';
import { saleOf } from '../records/sales/stored-documents';
import type { Shop } from '../records/shop/shop';

export const goodsSalesRefundExchangeUtils = (shop: Shop): Answering<GoodsSalesRefundExchangeUtils> => {
  const { db } = shop;
  return {
    checkGoodsSalesRefundExchangeStatus: (salesNo) => {
      const exchangeNo = unpaidExchangeOf(db, salesNo);
      // An unpaid exchange of this sale answers 'fail' along with its number, so the caller knows
      // which one is in the way.
      return { orderFlag: exchangeNo ? 'fail' : 'success', exchangeNo };
    },
    getMemberSalesCurPoints: (exchangeNo, memberId) => pointsOfExchange(db, exchangeNo, memberId),
    // The arguments are kept as one tuple because goodsDocument reads them by position; adding or
    // moving one also shifts exchange[9] below.
    settlementRefundExchangeSales: (...exchange) => {
      const document = goodsDocument('exchange', exchange);
      // The total is checked before saveExchange, so a document that makes it throw is not stored.
      checkTotal(document);
      const goodsOut = [...allUnits(document.lines), ...unitsLeftHere(exchange[9])];
      // With exchangeDepositType '1' no goods leave, whatever the lines and the units left here
      // say.
      const allStay = document.info.exchangeDepositType === '1';
      return saveExchange(shop, { ...document, goodsOut: allStay ? [] : goodsOut });
    },

    queryGoodsSalesList: (thisShop, _shopId, text, member, goods, begin, end, _from, atMost) => {
      fetchPastSales(db);
      // The flag is turned round: thisShop true becomes otherShop false.
      const search = { otherShop: !thisShop, text, member, goods, begin, end, atMost };
      return { goodsSalesList: exchangeableSales(db, search) };
    },
    queryGoodsSalesDetailList: (salesNo) => {
      fetchPastSale(db, salesNo);
      return { salesDetailList: exchangeableLines(db, salesNo) };
    },

    // The gaps skip arguments that the search doesn't use, so the order must match the contract.
    // The two flags come as text and are compared with 'true', since the text 'false' would itself
    // be truthy.
    queryGoodsSalesRefundExchangeList: (
      ...[, text, oriSalesNo, mobile, goods, begin, end, , atMost, finished, thisTill]
    ) => {
      fetchPastSales(db);
      const goodsSalesList = exchangeList(db, {
        text,
        oriSalesNo,
        mobile,
        goods,
        begin,
        end,
        atMost,
        finished: finished === 'true',
        tillCode: thisTill === 'true' ? shop.tillCode : '',
      });
      return { goodsSalesList };
    },
    queryGoodsSalesRefundExchangeDetailList: (exchangeNo) => storedExchange(db, exchangeNo),

    cancelSettlementRefundExchangeSales: (exchangeNo) => {
      cancelExchange(db, exchangeNo);
      return true;
    },
    selectOriGoodsSalesInfo: (oriSalesNo, returned) => originOfExchange(db, oriSalesNo, fromJson(returned)),
    repeatSettlementExchangeGoodsCheck: (_sale, lines) => {
      // Only a throw from checkGoods stops the repeated settlement; its result isn't used.
      checkGoods(db, fromJson(lines));
      return true;
    },
    repeatSettlementRefundExchangeSales: (requestId, _bill, sale, _refund, ...sent) => {
      const payment = secondPayment(requestId, sale, ...sent);
      payStoredExchange(shop, payment);
      // The sale is read after the payment, so the date is the one stored once payStoredExchange
      // is through.
      return { salesDate: saleOf(db, payment.sale.salesNo).salesDate };
    },
  };
};
