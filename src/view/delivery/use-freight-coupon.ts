/** A member's freight coupons: whether he may see and use them, and what they then cover. */

import { toJson } from '@/backend/contract';
import { COUPONS, MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberTicket, TicketKind } from '@/backend/contract/member-ticket';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { mayUseCoupons } from '@/global/member-proof/coupon-proofs';
import { invalidNow, unpaidDocuments } from '@/services/coupons/coupon-checks';
import { coverFreight } from '@/services/coupons/freight-coupons';
import type { Delivery } from './delivery';
import { tellRefusal } from './tell-refusal';

/** Each for itself, also where several are alike; those that can't be used now stand last. */
export function freightCoupons(memberId: string): MemberTicket[] | string {
  const answer = answerTo([MEMBERS, 'queryMsTicket', memberId]);
  if (answer.end !== 'done') return refusalIn(answer);
  const coupons = (answer.data?.freightTicketList ?? []).flatMap((entry) => entry.ticketList ?? [entry]);
  const isUsable = (coupon: MemberTicket) => invalidNow(coupon) === null;
  return [...coupons.filter(isUsable), ...coupons.filter((coupon) => !isUsable(coupon))];
}

const withCoupons = (delivery: Delivery, chosen: MemberTicket[]): Delivery => ({
  ...delivery,
  coupons: coverFreight(delivery.freight?.freightPrice ?? 0, chosen),
});

/** The other coupons cover what this one has covered. */
export const withoutCoupon = (delivery: Delivery, { id }: MemberTicket): Delivery =>
  withCoupons(
    delivery,
    delivery.coupons.filter((coupon) => coupon.id !== id),
  );

/** A bill that is still unpaid may hold coupons, where the shop lets nobody use them twice. */
export function heldByBill(ids: string, kind: TicketKind | ''): string | null {
  if (setting('posTicketUseBoolean')) return null;
  const bills = unpaidDocuments(ids, kind);
  const lead = '此优惠券在如下未支付成功的提取单中使用，请先取消提取单再用券: ';
  return bills.length > 0 ? `${lead}${bills.join(',\n')}` : null;
}

/** The delivery with the coupon. Null: it isn't used, and the cashier knows why. */
export async function withCoupon(
  delivery: Delivery,
  coupon: MemberTicket,
  member: Member,
): Promise<Delivery | null> {
  const { id, no, classifyMode } = coupon;
  const refusal = invalidNow(coupon) ?? heldByBill(classifyMode === 'goods' ? no : id, classifyMode);
  if (refusal) tellRefusal(refusal);
  if (refusal || !(await mayUseCoupons(member))) return null;
  const answer = answerTo([
    COUPONS,
    'useTicketsByFreight',
    toJson(delivery.freight?.freightPrice ?? 0),
    no,
    member.id,
    toJson(delivery.coupons),
  ]);
  if (answer.end === 'done' && answer.data) return withCoupons(delivery, [...delivery.coupons, coupon]);
  tellRefusal(refusalIn(answer) ?? '没有查找到数据', '操作提示');
  return null;
}
