/** Which coupon covers how much of a freight. */
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type { UsedFreightTicket } from '@/backend/contract/send-home';
import type { Money } from '../money';

/** The whole freight, whatever it is, for the coupon that is chosen first. */
export const coversAll = ({ moneyMode }: MemberTicket) => moneyMode === '-1';

export const freightDiscount = (coupons: readonly UsedFreightTicket[]): Money =>
  coupons.reduce((sum, { useMoney }) => sum + useMoney, 0);

/** In the order of choice each takes off what it is worth, as far as the ones before it have left anything. */
export function coverFreight(freight: Money, chosen: readonly MemberTicket[]): UsedFreightTicket[] {
  let left = freight;
  return chosen.map((coupon, place) => {
    const worth = place === 0 && coversAll(coupon) ? freight : coupon.money;
    const useMoney = Math.min(worth, left);
    left -= useMoney;
    return { ...coupon, useMoney, hasUse: true, checked: true };
  });
}
