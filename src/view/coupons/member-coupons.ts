/** A member's coupons as dialogs list them. Which are in use, the cart alone says. */

import { toJson } from '@/backend/contract';
import { MEMBERS } from '@/backend/contract/classes';
import type { MemberTicket, TicketKind } from '@/backend/contract/member-ticket';
import type { MemberTickets } from '@/backend/contract/ms-member-utils';
import { answerTo, refusalIn } from '@/core/calls/backend';

export type CouponLists = Partial<Record<TicketKind, MemberTicket[]>>;

/** For a pre-sale only the goods coupons that go with it. A text: why they can't be read. */
export function queryCoupons(memberId: string, activity: unknown): CouponLists | string {
  const answer = activity
    ? answerTo([MEMBERS, 'queryMsTicketCondition', memberId, toJson(activity)])
    : answerTo([MEMBERS, 'queryMsTicket', memberId]);
  return answer.end === 'done' ? couponLists(answer.data ?? {}) : refusalIn(answer);
}

/** In the order of their tabs. Coupons of other businesses are there only where the shop takes them. */
function couponLists(tickets: Partial<MemberTickets>): CouponLists {
  return {
    goods: tickets.goodsTicketList ?? [],
    ...(tickets.serviceTicketList && { service: tickets.serviceTicketList }),
    ...(tickets.superTicketList && { super: tickets.superTicketList }),
    ...(tickets.freightTicketList && { freight: tickets.freightTicketList }),
    ...(tickets.giftCouponsList && { giftCoupons: tickets.giftCouponsList }),
    ...(tickets.merchantShow && { merchant: tickets.merchantTicketList ?? [] }),
  };
}

export const kindNames: Record<TicketKind, string> = {
  goods: '商品券',
  service: '服务券',
  super: '超级会员券',
  freight: '运费券',
  giftCoupons: '礼品券',
  merchant: '异业券',
};

/** The coupons for which an entry stands. */
export const couponsOf = (entry: MemberTicket): MemberTicket[] =>
  (entry.ticketCount ?? 1) > 1 ? (entry.ticketList ?? []) : [entry];

export const inUseOf = (entry: MemberTicket, inUse: ReadonlySet<string>): MemberTicket[] =>
  couponsOf(entry).filter(({ id }) => inUse.has(id));

const USABLE = '0';

/** What the dialog shows: coupons that can be used now, or those that can't yet, as far as they match the text. */
export const shownCoupons = (entries: MemberTicket[], later: boolean, text: string): MemberTicket[] =>
  entries.filter(
    (entry) =>
      (entry.ticketStatus !== USABLE) === later &&
      [entry.name, entry.info, ...couponsOf(entry).map(({ no }) => no)].some((field) =>
        field.toLowerCase().includes(text.trim().toLowerCase()),
      ),
  );

/** Coupons that have just come stand first, the last of them on top. */
export const newestFirst = (entries: MemberTicket[], numbers: string[]): MemberTicket[] =>
  numbers.reduce((ordered, number) => {
    const isNew = (entry: MemberTicket) => couponsOf(entry).some(({ no }) => no === number);
    const found = ordered.find(isNew);
    return found ? [found, ...ordered.filter((entry) => entry !== found)] : ordered;
  }, entries);
