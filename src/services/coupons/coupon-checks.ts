/** When a coupon can be used, and what the till itself can say against it before the store is asked. */
import { COUPONS } from '@/backend/contract/classes';
import type { MemberTicket, TicketKind } from '@/backend/contract/member-ticket';
import { ask } from '@/core/calls/backend';
import { dateTimeNow, dayOf } from '@/core/dates';

type Validity = Pick<MemberTicket, 'startTime' | 'endTime'>;

/** The days on which a coupon can be used, as the cashier reads them. */
export const usableDays = ({ startTime, endTime }: Validity): string =>
  [startTime, endTime].flatMap((time) => dayOf(time) || []).join(' 至 ');

/** Times are texts that sort by date; an empty one limits nothing. */
export function invalidNow({ startTime, endTime }: Validity): string | null {
  const now = dateTimeNow();
  if (startTime && startTime > now) return '该优惠券还未生效！';
  return endTime && endTime < now ? '该优惠券已失效！' : null;
}

/** The time in which a pre-sale's orders become sales. */
interface ActivityWindow {
  salesStartDate?: string;
  salesEndDate?: string;
}

/** The coupon must be good all that time: any day may be the day of the sale. */
export function invalidInActivity(
  { startTime, endTime }: Validity,
  { salesStartDate = '', salesEndDate = '' }: ActivityWindow,
): string | null {
  if (startTime && startTime > salesStartDate) return '优惠券的使用开始时间大于活动出单开始时间！';
  return endTime && endTime < salesEndDate ? '优惠券使用结束时间小于活动出单结束时间！' : null;
}

/**
 * The unpaid documents that hold coupons: goods coupons go by their numbers, others by their ids. A question that
 * fails stops nobody: the shop sells without a network too.
 */
export function unpaidDocuments(tickets: string, kind: TicketKind | ''): string[] {
  const held = ask([COUPONS, 'goodsTicketGetSalesNo', tickets, kind], {
    alert: true,
    needData: true,
    unreachable: (failure) => console.error(failure),
  });
  return (held?.salesNoList ?? []).map(({ id }) => id);
}

export function heldElsewhere({ no, id, classifyMode }: MemberTicket): string | null {
  const documents = unpaidDocuments(classifyMode === 'goods' ? no : id, classifyMode);
  const lead = '此优惠券在如下未支付成功的订单中使用，请先取消订单再用券: ';
  return documents.length > 0 ? `${lead}${documents.join(',\n')}` : null;
}
