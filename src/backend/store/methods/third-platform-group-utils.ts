import { fromJson } from '@/backend/contract/json-text';
import type { ThirdPlatformGroupUtils } from '@/backend/contract/third-platform-group-utils';
import type { Answering } from '../answer';
import { redeemVoucher, voucherItems } from '../records/promotions/group-vouchers';
import type { Shop } from '../records/shop/shop';

export const thirdPlatformGroupUtils = ({ db }: Shop): Answering<ThirdPlatformGroupUtils> => ({
  verifyPrepare: (code, platformType) => voucherItems(db, code, platformType),
  douVerify: (request) => redeemVoucher(db, fromJson(request)),
});
