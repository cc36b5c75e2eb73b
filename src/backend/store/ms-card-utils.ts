import type { MsCardUtils } from '@/backend/contract/ms-card-utils';
import type { Answering } from './answer';
import { giftCardsOfSale } from './sales-records';
import type { Shop } from './shop';

export const msCardUtils = ({ db }: Shop): Answering<MsCardUtils> => ({
  getCurrentUseMsCardLog: (salesNo) => giftCardsOfSale(db, salesNo),
});
