/*
 * Takes a return from the check of its sale number, through the lines, payments, value and points
 * to take back, to saving it. Nothing is kept between these calls: each gets the number again, and
 * the lines come back as JSON where they matter. Payments and account books can also be asked for
 * by the number of a stored bill; billRow decides that, and freightPaid then supplies the payments
 * instead of the sale.
 */
import type { GoodsBaseUtils } from '@/backend/contract/goods-base-utils';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { clipboardText } from '../clipboard';
import { fetchPastExchanges } from '../example-shop/past-points';
import { fetchPastSale } from '../example-shop/past-sales';
import { refundPayRule } from '../example-shop/refund-pay-rule';
import { freightPaid } from '../records/deliveries/freight-back';
import { billRow } from '../records/deliveries/stored-bills';
import { disabledBooks } from '../records/members/member-books';
import { memberById } from '../records/members/members';
import { refuseForPoints } from '../records/members/point-exchanges';
import {
  paidInPart,
  payLinesForReturn,
  pointsTakenBack,
  saleToReturn,
  valueTakenBack,
} from '../records/returns/return-payments';
import { returnableSale } from '../records/returns/returned-sales';
import { pointsOfReturn, saveReturn } from '../records/returns/returns';
import { payLinesOf } from '../records/sales/stored-documents';
import type { Shop } from '../records/shop/shop';

type Returns = Pick<
  GoodsBaseUtils,
  | 'getSysClipboardText'
  | 'validReturnSalesOrder'
  | 'queryReturnGoodsSalesDetailBySalesNo'
  | 'queryGoodsSalesPayForRefund'
  | 'queryGoodsSalesPayConfig'
  | 'calculatePromotionAcctBook'
  | 'calculateGoodsPoints4Refund'
  | 'calculateChangeMoneyNew'
  | 'returnDisableAccountBook'
  | 'refundSettlementSales'
  | 'calculateAllRefundGoods'
>;

/** What the store answers about goods that come back. */
export const returnAnswers = (shop: Shop): Answering<Returns> => {
  const { db } = shop;
  return {
    getSysClipboardText: clipboardText,
    // The answer true means only that no call before it threw. The fetches come first because the
    // checks after them look the number up in the same database.
    validReturnSalesOrder: (salesNo) => {
      // Past exchanges are fetched only for a number that begins with 'DH'; the past sale is
      // fetched for either sort.
      if (salesNo.startsWith('DH')) fetchPastExchanges(shop);
      fetchPastSale(db, salesNo);
      refuseForPoints(db, salesNo);
      returnableSale(db, salesNo, shop.tillCode);
      return true;
    },
    // Fetches the past sale itself, so it does not rely on validReturnSalesOrder having run
    // before.
    queryReturnGoodsSalesDetailBySalesNo: (salesNo) => {
      fetchPastSale(db, salesNo);
      return saleToReturn(db, salesNo, shop.tillCode);
    },
    // For a stored bill the lines are ignored. Otherwise missing or empty lines are passed on
    // unparsed, since only real text can go through fromJson.
    queryGoodsSalesPayForRefund: (no, lines) =>
      billRow(db, no) ? freightPaid(db, no) : payLinesForReturn(db, no, lines && fromJson(lines)),
    queryGoodsSalesPayConfig: () => refundPayRule(db),
    calculatePromotionAcctBook: (salesNo, lines) => valueTakenBack(db, salesNo, fromJson(lines)),
    // A saved return has its points read back with pointsOfReturn. Before saving they are worked
    // out from the lines sent, where missing lines count as an empty list and a member without a
    // recorded balance has 0.
    calculateGoodsPoints4Refund: (salesNo, _refundType, memberId, lines, saved) =>
      saved
        ? pointsOfReturn(db, salesNo, memberId)
        : {
            remainPointAmount: memberById(db, memberId).remainPointAmount ?? 0,
            refundPointAmount: pointsTakenBack(db, salesNo, lines ? fromJson(lines) : []),
          },
    calculateChangeMoneyNew: (salesNo, _payWay, amount) => ({
      realMoney: paidInPart(db, salesNo, Number(amount)),
    }),
    // The info4 of each payment goes to disabledBooks without filtering, so it gets one entry per
    // payment line.
    returnDisableAccountBook: (no) => {
      const paid = billRow(db, no) ? freightPaid(db, no) : payLinesOf(db, no);
      const books = paid.map(({ info4 }) => info4);
      return { msAcctBookDefList: disabledBooks(db, books) };
    },
    refundSettlementSales: (requestId, header, lines, combinationPay, payWay) =>
      saveReturn(shop, {
        requestId,
        payWay,
        combinationPay,
        header: fromJson(header),
        lines: fromJson(lines),
      }),
    // True only when the amount equals the whole of that payment: with payMoney 500, '500' gives
    // 'true' and '499' gives 'false'. An unknown payId has no line to compare and gives 'false'.
    // The result is text, not a boolean.
    calculateAllRefundGoods: (payId, salesNo, _payWay, amount) => {
      const line = payLinesOf(db, salesNo).find((each) => each.payId === payId);
      return { isAllRefundGoods: String(line?.payMoney === fromJson(amount)) };
    },
  };
};
