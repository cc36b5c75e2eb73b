/*
 * Redeems platform vouchers and looks after the records of it, which can be searched, cancelled,
 * retried or deleted. Redeeming and retrying get the whole shop, while the other calls need only
 * its database.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { ThirdPlatformGroupUtils } from '@/backend/contract/third-platform-group-utils';
import type { Answering } from '../answer';
import { voucherItems } from '../records/promotions/platform-vouchers';
import {
  cancelVerify,
  deleteVerify,
  giveUpVerify,
  redeemVoucher,
  retryVerify,
  verifyDetail,
  verifyRecords,
} from '../records/promotions/redeemed-vouchers';
import type { Shop } from '../records/shop/shop';

export const thirdPlatformGroupUtils = (shop: Shop): Answering<ThirdPlatformGroupUtils> => ({
  verifyPrepare: (code, platformType) => voucherItems(shop.db, code, platformType),
  douVerify: (request) => redeemVoucher(shop, fromJson(request)),
  queryVerifyByCond: (condition) => ({ grpExtExchangeList: verifyRecords(shop.db, fromJson(condition)) }),
  douVerifyDetail: (id) => verifyDetail(shop.db, id),
  // isReturn is a text code, and only '2' passes true to cancelVerify.
  douCancelVerify: (id, _guideId, isReturn) => cancelVerify(shop.db, id, isReturn === '2'),
  groupCancelVerify: (ids) => giveUpVerify(shop.db, ids),
  batchRetryVerify: (ids) => retryVerify(shop, ids),
  // Uses the same retryVerify as the batch but drops its result, so true says only that nothing
  // was thrown.
  douRetryVerify: (id) => {
    retryVerify(shop, id);
    return true;
  },
  douDelVerify: (id) => deleteVerify(shop.db, id),
});
