/*
 * Builds the deal in which a customer gives a membership back. `open` reads the membership by
 * mobile number; the press then opens a refund and sends it, or clears up one that is still
 * unanswered. `booked` counts by member id, so the ids must belong to the same two customers as
 * the mobile numbers.
 */
import { MEMBERSHIPS } from '@/backend/contract/classes';
import type { Db } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { clearUp, sendOnce, unansweredOf } from '@/services/sent-once';
import { openRefund, refundOnce } from '@/view/super-member/refund-membership';
import type { Deal } from './deal';

const guide = { id: 'op-2001', no: '2001', name: '孙丽', officeId: 's1', loginName: '2001' };

/** Both have one membership. */
const [SHEN_YUE, TANG_NING] = ['13900000006', '13900000014'] as const;

const givenBack = (db: Db, memberId: string) =>
  db
    .prepare(`select count(*) from membership where refundedBy <> '' and memberId = ?`)
    .pluck()
    .get(memberId) as number;

export const deals: Record<string, Deal> = {
  'a membership given back': {
    once: refundOnce,
    method: 'refundSuperMember',
    records: 'querySuperMemberInfo',
    open(_, which) {
      const mobile = which === 'this' ? SHEN_YUE : TANG_NING;
      const call = [MEMBERSHIPS, 'querySuperMemberInfo'] as const;
      const { msMember: member, msMemberSuperInfo } = ask([...call, mobile, ''])!;
      const [membership] = msMemberSuperInfo;
      // Needed for a membership that the store already has as given back while the till still
      // waits for the answer.
      const [left] = unansweredOf(refundOnce);
      // The list doesn't give it back again. A refund that still waits stands above.
      if (membership!.instanceStatus === 'refund')
        return left ? async () => (await clearUp(refundOnce, left)).end : null;
      return async () => {
        // Without a refund nothing is sent, and the press tells 'refused'.
        const refund = await openRefund({ ...membership!, member });
        return refund ? (await sendOnce(refundOnce, { ...refund, guide })).end : 'refused';
      };
    },
    booked: (db) => [givenBack(db, 'm80000006'), givenBack(db, 'm80000014')],
  },
};
