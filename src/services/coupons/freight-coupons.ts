/** Which coupon covers how much of a freight. */
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type { UsedFreightTicket } from '@/backend/contract/send-home';
import type { Money } from '../money';

/** Such a coupon covers the whole freight, if it is chosen first. */
export const coversAll = ({ moneyMode }: MemberTicket) => moneyMode === '-1';

export const freightDiscount = (coupons: readonly UsedFreightTicket[]): Money =>
  coupons.reduce((sum, { useMoney }) => sum + useMoney, 0);

/** In the order of choice, each coupon takes off its worth, or what is left of the freight. */
export function coverFreight(freight: Money, chosen: readonly MemberTicket[]): UsedFreightTicket[] {
  let left = freight;
  return chosen.map((coupon, place) => {
    const worth = place === 0 && coversAll(coupon) ? freight : coupon.money;
    const useMoney = Math.min(worth, left);
    left -= useMoney;
    return { ...coupon, useMoney, hasUse: true, checked: true };
  });
}
