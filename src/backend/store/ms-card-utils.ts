/*
 * Looks up gift cards by number or by sale. There is no card reader, so readMsCard always refuses
 * and asks for the number to be typed.
 */
import type { MsCardUtils } from '@/backend/contract/ms-card-utils';
import { type Answering, Refusal } from './answer';
import { giftCard } from './gift-cards';
import { giftCardsOfSale } from './sales-records';
import type { Shop } from './shop';

export const msCardUtils = ({ db }: Shop): Answering<MsCardUtils> => ({
  readMsCard: () => {
    throw new Refusal('未连接读卡器，请输入卡号查询');
  },
  // An unknown number becomes a Refusal, so a caller that gets an answer has a card.
  queryCardByCardNo: (cardNo) => {
    const card = giftCard(db, cardNo);
    if (!card) throw new Refusal('礼金卡不存在');
    return card;
  },
  // An unpaid sale of cards holds none here.
  queryCardListByCardInfo: () => null,
  getCurrentUseMsCardLog: (salesNo) => giftCardsOfSale(db, salesNo),
});
