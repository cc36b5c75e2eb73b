/*
 * Serves the exchange of sold goods for others, from finding the sale through choosing substitutes
 * to submitting, printing and searching the exchange. Apart from the earliest date, which is
 * worked out here, the handlers reorder their arguments and pass them to the goods-exchange
 * records over the shop's database. Headers and lines arrive as JSON text and are parsed on the
 * way. Handlers that look up sales or past exchanges fetch past sales first, so the query runs on
 * a database that has them.
 */
import dayjs from 'dayjs';
import type { GoodsExchangeUtils } from '@/backend/contract/goods-exchange-utils';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { fetchPastSale, fetchPastSales } from '../example-shop/past-sales';
import {
  addSubstitute,
  checkExchange,
  countSubstitutes,
  exchangeGoods,
  exchangeOrderLines,
  exchangeOrders,
  exchangeToPrint,
  salesToExchange,
  saleToExchange,
  substitutes,
} from '../records/returns/goods-exchanges';
import type { Shop } from '../records/shop/shop';

/** Older sales can't be exchanged. */
const MONTHS = 12;

export const goodsExchangeUtils = (shop: Shop): Answering<GoodsExchangeUtils> => {
  const { db } = shop;
  return {
    // dayjs stops at the end of a shorter month: on 2024-02-29 the earliest date is 2023-02-28.
    getNowMinTime: () => ({ minTime: dayjs().subtract(MONTHS, 'month').format('YYYY-MM-DD') }),
    queryGoodsSalesExchangeInfo: (thisTill, _shopId, text, member, begin, end) => {
      fetchPastSales(db);
      return salesToExchange(db, {
        tillCode: thisTill ? shop.tillCode : '',
        text: text ?? '',
        member: member ?? '',
        begin,
        end,
      });
    },
    queryExchangeGoodsSalesDetailBySalesNo: (salesNo) => {
      fetchPastSale(db, salesNo);
      return saleToExchange(db, salesNo);
    },
    getAllowExchangeGoodsCountByLocal: (goodsId, text) => ({ size: countSubstitutes(db, goodsId, text) }),
    getAllowExchangeGoodsListByLocal: (goodsId, text, page, size) => ({
      goodsBaseList: substitutes(db, goodsId, text, page, size),
    }),
    addExchangeGoodsByBarCode: (barCode, line) => ({
      goodsSalesExchangeDetailList: addSubstitute(db, barCode, fromJson(line)),
    }),
    // The result of checkExchange is dropped, so it can object only by throwing; true means that
    // it did not.
    checkExchangeDate: (lines) => {
      checkExchange(db, fromJson(lines));
      return true;
    },
    submitExchangeDate: (header, lines, guideId, memberId) => ({
      exchangeNo: exchangeGoods(shop, {
        header: fromJson(header),
        lines: fromJson(lines),
        guideId,
        memberId: memberId ?? '',
      }),
    }),
    getPrintMsg: (_lines, exchangeNo) => exchangeToPrint(db, exchangeNo),
    // A reprint sends no separate number, so the first line's exchangeNo stands for the whole
    // list.
    getRePrintMsg: (lines) => exchangeToPrint(db, String(fromJson(lines)[0]?.exchangeNo)),
    searchExchangeGoodsOrder: (_shopId, mobile, salesNo, exchangeNo, begin, end, _from, atMost) => {
      fetchPastSales(db);
      return {
        goodsSalesExchangeList: exchangeOrders(db, { mobile, salesNo, exchangeNo, begin, end, atMost }),
      };
    },
    searchExchangeGoodsDetail: (_nothing, exchangeNo) => ({
      exchangeDetailList: exchangeOrderLines(db, exchangeNo),
    }),
  };
};
