import type { MsAcctBookUtils } from '@/backend/contract/ms-acct-book-utils';
import type { Answering } from '../answer';

/** The members of the example shop have their cards and no further books. */
export const msAcctBookUtils = (): Answering<MsAcctBookUtils> => ({
  queryMsAcctBookInfos: () => ({ msAcctBookList: [], totalGoodsMoney: 0 }),
  validateMsAcctGoodsChange: () => ({ changeFlag: false }),
});
