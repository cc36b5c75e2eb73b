/*
 * Finds stored sales and returns, shows their lines and payments, and takes a second payment or a
 * cancellation for those left unpaid. Methods that change a document run their checks first, and a
 * check stops the work by throwing, so true means that each step returned. Searches over past
 * sales fetch them before reading the database.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { StoredSales } from '@/backend/contract/stored-sales';
import type { Answering } from '../answer';
import { fetchPastSales } from '../example-shop/past-sales';
import { fetchSalesSince } from '../example-shop/past-shifts';
import { checkGoods } from '../records/goods/goods-settlement';
import { ticketsOfSale } from '../records/members/members';
import {
  checkSameTill,
  checkShift,
  openSale,
  payStoredSale,
  secondPayment,
} from '../records/payments/second-payment';
import { settleSelfPayments, withSelfPayment } from '../records/payments/self-payments';
import { checkNoExchange } from '../records/returns/exchanges';
import { cancelReturn, openReturn } from '../records/returns/returns';
import { salesHeaders, soldGoods, storedReturn, storedSale } from '../records/sales/sales-list';
import { REPRINTABLE, unfinishedPayLines } from '../records/sales/sales-records';
import { cancelDocument } from '../records/sales/settlement';
import { cashiers, guides, personById } from '../records/shop/operators';
import type { Shop } from '../records/shop/shop';

/** What the store answers about sales and returns that it has. */
export const storedSaleAnswers = (shop: Shop): Answering<StoredSales> => {
  const { db } = shop;
  // Empty text means that the search is not limited to one till.
  const tillOf = (thisTill: boolean) => (thisTill ? shop.tillCode : '');
  return {
    // Fetching from begin onward comes before the search, which reads the same database. finished
    // is text, so anything but 'true' counts as false. Only the kinds in REPRINTABLE are listed.
    queryGoodsSalesInfoList: (
      ...[thisTill, , text, member, goods, begin, end, , atMost, guideId, , finished]
    ) => {
      fetchSalesSince(shop, begin, thisTill);
      const goodssales = salesHeaders(db, {
        text,
        member,
        goods,
        guideId,
        begin,
        end,
        atMost,
        kinds: REPRINTABLE,
        tillCode: tillOf(thisTill),
        finished: finished === 'true',
      });
      return { goodssales };
    },
    // Self-payments are settled before the sale is read, so the answer shows the state after
    // settling. The new goodssales has to follow the spread, or the stored one would replace it.
    queryGoodsSalesDetailBySalesNo: (_thisTill, salesNo) => {
      settleSelfPayments(db);
      const sale = storedSale(db, salesNo);
      return { ...sale, goodssales: withSelfPayment(db, sale.goodssales) };
    },
    querySalesDetails: (_thisTill, returnNo) => storedReturn(db, returnNo),
    queryTicketBySalesNO: (salesNo) => ticketsOfSale(db, salesNo),
    // Sales and returns share one lookup by document number, so queryAllGoodsSalesPay makes the
    // same call.
    queryGoodsSalesAllGoodsSalesPay: (documentNo) => unfinishedPayLines(db, documentNo),
    queryAllGoodsSalesPay: (returnNo) => unfinishedPayLines(db, returnNo),

    checkSamePosSales: (salesNo) => {
      checkSameTill(db, salesNo, shop.tillCode);
      return true;
    },
    checkRepeatSettCycle: (cycleId) => {
      checkShift(db, cycleId);
      return true;
    },
    // Only the lines are checked; the sale sent with them is not used.
    repeatSettlementSalesGoodsCheck: (_sale, lines) => {
      checkGoods(db, fromJson(lines));
      return true;
    },
    // The sale that openSale returns is dropped; the call matters for throwing when the sale
    // cannot be opened.
    queryGoodsSalesPayStatus: (salesNo) => {
      openSale(db, salesNo);
      return true;
    },
    // The arguments are gathered first because the sale number is read from the result. The
    // exchange check comes before payStoredSale, so nothing is paid when it throws.
    repeatSettlementSales: (...sent) => {
      const payment = secondPayment(...sent);
      checkNoExchange(db, payment.sale.salesNo);
      payStoredSale(shop, payment);
      return true;
    },
    // The same exchange check as before a second payment, again ahead of the change.
    cancelSettlementSalesNoPay: (salesNo) => {
      checkNoExchange(db, salesNo);
      cancelDocument(db, salesNo);
      return true;
    },
    checkGoodsSalesDetailNum: (returnNo) => {
      openReturn(db, returnNo);
      return true;
    },
    // A return is undone with cancelReturn, whereas an unpaid sale goes through cancelDocument.
    cancelRefundSettlementSalesNoPay: (returnNo) => {
      checkNoExchange(db, returnNo);
      cancelReturn(db, returnNo);
      return true;
    },

    // Both flags are text. Guides of 'all' are asked for only with whom '1' and ofThisShop
    // 'false'; ('true', '1') still gives 'shop'. The operator of this shop must be a stored
    // person, as the result is taken as present.
    getCurrentGuide: (ofThisShop, whom) => ({
      currentUser: personById(db, shop.operatorId)!,
      cashierList: cashiers(db),
      guideList: guides(db, '', whom === '1' && ofThisShop === 'false' ? 'all' : 'shop'),
    }),
    // Only where 'host' limits the search to this till. A missing cashier or guide becomes empty
    // text, so soldGoods gets a string for both.
    getSalesDetailInfo: (begin, end, cashierId, guideId, salesNo, member, goods, where, by) => {
      fetchPastSales(db);
      return soldGoods(db, {
        begin,
        end,
        salesNo,
        member,
        goods,
        by,
        tillCode: tillOf(where === 'host'),
        cashierId: cashierId ?? '',
        guideId: guideId ?? '',
      });
    },
  };
};
