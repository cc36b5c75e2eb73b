/*
 * Turns calls about gift cards into reads and writes of the shop's database through functions of
 * the records. Refusals travel as exceptions, so a method that answers true has simply got past
 * its record call. The order list first fetches orders into the shop and then reads them, in that
 * order.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { GiftCard, MsCardUtils } from '@/backend/contract/ms-card-utils';
import { type Answering, Refusal } from '../answer';
import { fetchCardOrders } from '../example-shop/card-orders';
import { cardLog } from '../records/members/account-log';
import { postCardTopUp, releasePayment } from '../records/members/top-ups';
import { cardToSell, heldCards, payingCard } from '../records/payments/gift-cards';
import { cardOrders, cardsOfOrder } from '../records/sales/card-orders';
import { giftCardsOfSale, paidAmounts } from '../records/sales/sales-records';
import { cancelDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

export const msCardUtils = (shop: Shop): Answering<MsCardUtils> => {
  const { db } = shop;
  return {
    readMsCard: () => {
      throw new Refusal('未连接读卡器，请输入卡号查询');
    },
    queryCardByCardNo: (cardNo, purpose) => (purpose === 'buy' ? cardToSell : payingCard)(db, cardNo),
    getMsCardDefBalance: (cardNo) => payingCard(db, cardNo),
    // Answers null when none of the given cards is held, since an empty list joins to an empty
    // text. With A and B held, cardNos is 'A,B' and the message names both.
    queryCardListByCardInfo: (cards) => {
      const numbers = (JSON.parse(cards) as GiftCard[]).map(({ cardNo }) => cardNo);
      const held = heldCards(db, numbers).join(',');
      return held
        ? { salesErrInfo: `礼金卡${held}已在未支付的订单中，请先支付或取消该订单`, cardNos: held }
        : null;
    },
    getCurrentUseMsCardLog: (salesNo) => giftCardsOfSale(db, salesNo),

    // The arguments are taken by position, and the second and eighth are skipped on purpose;
    // dropping a comma would shift the ones after it.
    queryMsCardSalesInfoList: (...[thisTill, , card, numbers, member, begin, end, , atMost, isPaid]) => {
      fetchCardOrders(shop);
      // Without an end date '~' is used, which sorts after digits and letters in ASCII and so
      // leaves the range open as text.
      const cardSalesList = cardOrders(db, {
        card,
        member,
        numbers,
        tillCode: thisTill ? shop.tillCode : '',
        begin: begin ?? '',
        end: end || '~',
        isPaid: isPaid === 'true',
        atMost,
      });
      return { cardSalesList };
    },
    queryMsCardSalesDetails: (salesNo) => ({
      cardSalesDetailList: cardsOfOrder(db, salesNo),
      salesPayAmountList: paidAmounts(db, salesNo),
    }),
    cancelSettlementCard: (salesNo) => {
      cancelDocument(db, salesNo);
      return true;
    },
    readMsCardByNo: (cardNo) => payingCard(db, cardNo),
    rechargeMsCard: (requestId, change) => postCardTopUp(shop, requestId, fromJson(change)),
    returnPayStatusForCard: (salesNo) => {
      releasePayment(db, salesNo);
      return true;
    },
    // The log is read under the number of the card that was found, not the number typed.
    queryMsCardLog: (cardNo) => cardLog(db, payingCard(db, cardNo).cardNo),
  };
};
