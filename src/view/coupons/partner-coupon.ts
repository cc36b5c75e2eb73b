/** A coupon of another business is taken in, and its member gets there what it stands for. */

import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import type { SentOnce } from '@/services/sent-once';
import { couponsOf, queryCoupons } from './member-coupons';

interface TakenIn {
  member: Member;
  coupon: MemberTicket;
}

/**
 * `send` redeems the coupon, and `look` reads the member's coupons again to tell whether that went
 * through.
 */
export const partnerCouponOnce: SentOnce<TakenIn> = {
  kind: 'partnerCoupon',
  screen: '/collect/index',
  keyOf: ({ coupon }) => coupon.no,
  nameOf: ({ member, coupon }) => `核销异业券 ${coupon.name} ${coupon.no} ${member.name}`,
  send: ({ coupon }, named) => answerTo([MEMBERS, 'verifySalesGoodsTicket', asItCame(coupon)], named),
  look({ member, coupon }) {
    const lists = queryCoupons(member.id, null);
    // Null means that nothing can be concluded: the coupons couldn't be read, or the answer has no
    // partner list.
    if (typeof lists === 'string' || !lists.merchant) return null;
    const left = lists.merchant.flatMap(couponsOf);
    const list = left.map(({ name, no }): [string, string] => [name, `${no} 未使用`]);
    // Absence is the proof: with A1 and A2 left, A3 counts as redeemed, and so does any coupon
    // when the list is empty.
    return { has: left.every(({ no }) => no !== coupon.no), list };
  },
  finish() {},
};
