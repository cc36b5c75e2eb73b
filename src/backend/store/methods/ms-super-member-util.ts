import { fromJson } from '@/backend/contract/json-text';
import type { MsSuperMemberUtil } from '@/backend/contract/ms-super-member-util';
import type { Answering } from '../answer';
import { YUAN } from '../money';
import { membershipLimit } from '../records/members/memberships';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

export const msSuperMemberUtil = (shop: Shop): Answering<MsSuperMemberUtil> => ({
  validateSuperMemberBalance: (memberId, _superInstanceId, lines) => {
    const total = fromJson(lines).reduce(
      (sum, { superSalesPrice, salesNumber }) => sum + (superSalesPrice ?? 0) * salesNumber,
      0,
    );
    const limit = membershipLimit(shop.db, memberId);
    return { superPriceTotal: total / YUAN, outLimit: total > limit ? limit / YUAN : undefined };
  },
  settlementSupperMember: (requestId, superMemberId, membership, payWay, combinationPay) =>
    saveDocument(shop, {
      kind: 'supermember',
      requestId,
      payWay,
      combinationPay,
      info: fromJson(membership),
      lines: [{ superMemberId }],
      goodsOut: [],
    }),
});
