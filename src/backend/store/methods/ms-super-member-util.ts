import { fromJson } from '@/backend/contract/json-text';
import type { MsSuperMemberUtil } from '@/backend/contract/ms-super-member-util';
import type { Answering } from '../answer';
import { saveDocument } from '../records/settlement';
import type { Shop } from '../records/shop';

export const msSuperMemberUtil = (shop: Shop): Answering<MsSuperMemberUtil> => ({
  settlementSupperMember: (requestId, superMemberId, membership, payWay, combinationPay) =>
    saveDocument(shop, {
      ...{ kind: 'supermember', requestId, payWay, combinationPay },
      info: fromJson(membership),
      lines: [{ superMemberId }],
      goodsOut: [],
    }),
});
