import type { MsCardUtils } from '@/backend/contract/ms-card-utils';
import { type Answering, Refusal } from '../answer';
import { giftCard } from '../records/gift-cards';
import { giftCardsOfSale } from '../records/sales-records';
import type { Shop } from '../records/shop';

export const msCardUtils = ({ db }: Shop): Answering<MsCardUtils> => ({
  readMsCard: () => {
    throw new Refusal('未连接读卡器，请输入卡号查询');
  },
  queryCardByCardNo: (cardNo) => {
    const card = giftCard(db, cardNo);
    if (!card) throw new Refusal('礼金卡不存在');
    return card;
  },
  getMsCardDefBalance: (cardNo) => {
    const card = giftCard(db, cardNo);
    if (!card) throw new Refusal('礼金卡不存在');
    return card;
  },
  // An unpaid sale of cards holds none here.
  queryCardListByCardInfo: () => null,
  getCurrentUseMsCardLog: (salesNo) => giftCardsOfSale(db, salesNo),
});
