/** Coupons of members: what they hold, and which documents use them. */
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type { MemberTickets } from '@/backend/contract/ms-member-utils';
import type { UsedGiftedCoupons } from '@/backend/contract/returns';
import type { UsedFreightTicket } from '@/backend/contract/send-home';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first } from '../../database';
import { TICKET_TERMS, type TicketTerms } from '../../example-shop/tickets';
import { sum, YUAN } from '../../money';

interface Row {
  id: string;
  no: string;
  memberId: string;
  name: string;
  money: number;
  startTime: string;
  endTime: string;
  usedBy: string;
  used: number;
}

export type StoredTicket = Row & TicketTerms;

const ROW = `select 'T' || no as id, no, memberId, name, money, startTime, endTime, usedBy, used from memberTicket`;

const withTerms = (row: Row): StoredTicket => ({
  ...(TICKET_TERMS[row.name] ?? { classifyMode: 'goods', info: row.name }),
  ...row,
});

const NOT_YET = '1';

function asListed(ticket: StoredTicket): MemberTicket {
  const { id, no, name, money, info, classifyMode, startTime, endTime, usedBy } = ticket;
  return {
    id,
    no,
    name,
    money,
    info,
    classifyMode,
    startTime,
    endTime,
    ticketStatus: startTime > dateTimeText() ? NOT_YET : '0',
    noPaySalesUse: usedBy !== '',
    useSalesId: usedBy,
    moneyMode: classifyMode === 'freight' && money === 0 ? '-1' : undefined,
  };
}

/** Coupons that are alike are one entry. */
function merged(tickets: MemberTicket[]): MemberTicket[] {
  const alike = new Map<string, MemberTicket[]>();
  for (const ticket of tickets) {
    const { name, money, startTime, endTime } = ticket;
    const key = JSON.stringify([name, money, startTime, endTime]);
    alike.set(key, [...(alike.get(key) ?? []), ticket]);
  }
  return [...alike.values()].map((ticketList) =>
    ticketList.length === 1
      ? ticketList[0]!
      : { ...ticketList[0]!, ticketCount: ticketList.length, ticketList },
  );
}

/** What a member can still use, now or later. Freight coupons stay listed, so that he sees which have ended. */
export function ticketsOf(db: Db, memberId: string): MemberTickets {
  const rows = all<Row>(
    db,
    `${ROW} where memberId = ? and used = 0 order by endTime = '', endTime, no`,
    memberId,
  );
  const now = dateTimeText();
  const tickets = rows
    .map((row) => asListed(withTerms(row)))
    .filter(({ endTime, classifyMode }) => !endTime || endTime >= now || classifyMode === 'freight');
  const of = (kind: MemberTicket['classifyMode']) =>
    merged(tickets.filter(({ classifyMode }) => classifyMode === kind));
  return {
    goodsTicketList: of('goods'),
    serviceTicketList: of('service'),
    superTicketList: of('super'),
    freightTicketList: of('freight'),
    giftCouponsList: of('giftCoupons'),
    merchantTicketList: of('merchant'),
    merchantShow: true,
  };
}

const byNo = (db: Db, no: string): Row | undefined => first<Row>(db, `${ROW} where no = ?`, no);
export const ticketsByNo = (db: Db, numbers: string[]): MemberTicket[] =>
  numbers.map((no) => asListed(withTerms(byNo(db, no)!)));

const byId = (db: Db, id: string): Row | undefined => byNo(db, id.slice(1));

/** Without a member the coupon belongs to whoever shows it. */
function usable(row: Row | undefined, memberId: string | null): StoredTicket {
  if (!row) throw new Refusal('优惠券不存在');
  const now = dateTimeText();
  if (row.used) throw new Refusal('该优惠券已使用');
  if (row.startTime > now) throw new Refusal('该优惠券还未生效');
  if (row.endTime && row.endTime < now) throw new Refusal('该优惠券已失效');
  if (memberId && memberId !== row.memberId) throw new Refusal('该优惠券属于其他会员');
  return withTerms(row);
}

export const ticketToUse = (db: Db, no: string, memberId: string | null): StoredTicket =>
  usable(byNo(db, no), memberId);

export const ticketsToUse = (db: Db, ids: string, memberId: string | null): StoredTicket[] =>
  ids.split(',').map((id) => usable(byId(db, id), memberId));

const worthOf = (tickets: StoredTicket[]): number => sum(tickets.map(({ money }) => money));

/** Of the coupons that a sale gave, those that are gone by now. */
export function usedGifts(db: Db, salesNo: string): UsedGiftedCoupons {
  const used = all<Row>(db, `${ROW} where salesNo = ? and used = 1`, salesNo).map(withTerms);
  const gifts = used.filter(({ classifyMode }) => classifyMode === 'giftCoupons');
  const discountCount = used.filter(({ percent }) => percent !== undefined).length;
  return {
    ticketsNum: used.length,
    ticketsMoney: worthOf(used) / YUAN,
    normalTicketUsedFlag: used.length > gifts.length,
    giftCount: gifts.length,
    giftCouponsAmount: worthOf(gifts) / YUAN,
    discountCount,
    deductionCount: used.length - gifts.length - discountCount,
    ticketNos: used.map(({ no }) => no).join(','),
  };
}

/** Gift cards that a sale gave can't be taken back any more once they are used. */
export const usedGiftCards = (db: Db, salesNo: string): { no: string; money: number }[] =>
  all<Row>(db, `${ROW} where salesNo = ? and used = 1 and money > 0 order by no`, salesNo)
    .map(withTerms)
    .filter(({ classifyMode }) => classifyMode === 'giftCoupons');

/** Unpaid documents that hold one of the coupons, which come by number or by id. */
export const holdersOf = (db: Db, tickets: string): { id: string }[] => {
  const rows = tickets.split(',').flatMap((ticket) => byNo(db, ticket) ?? byId(db, ticket) ?? []);
  const held = rows.filter(({ usedBy, used }) => usedBy && !used);
  return [...new Set(held.map(({ usedBy }) => usedBy))].map((id) => ({ id }));
};

/** Coupons of other businesses are taken in at once, without a sale. */
export function takeMerchantTicket(db: Db, { id }: MemberTicket): void {
  const { no } = usable(byId(db, id), null);
  change(db, 'update memberTicket set used = 1 where no = ?', no);
}

interface TicketLine {
  ticketId?: string;
}

const idsOn = (lines: object[]): string[] => lines.flatMap(({ ticketId }: TicketLine) => ticketId ?? []);

/** Whether the coupons on these lines can still be used. */
export const areUsable = (db: Db, lines: object[]): boolean =>
  idsOn(lines).every((id) => {
    const row = byId(db, id);
    return row && !row.used && (!row.endTime || row.endTime >= dateTimeText());
  });

/** A document holds the coupons on its lines; a relation without its line would use one up for nothing. */
export function holdTickets(db: Db, salesNo: string, lines: object[], relations: unknown): void {
  const onLines = idsOn(lines);
  const related = Object.keys(JSON.parse(String(relations || '{}')));
  if (related.some((id) => !onLines.includes(id))) throw new Refusal('优惠券关系与单据明细不符');
  for (const id of onLines) {
    const { no } = usable(byId(db, id), null);
    change(db, 'update memberTicket set usedBy = ? where no = ?', salesNo, no);
  }
}

export function holdFreightTickets(db: Db, salesNo: string, tickets: UsedFreightTicket[] = []): void {
  for (const { id, useMoney } of tickets) {
    const { no, usedBy, money, classifyMode } = usable(byId(db, id), null);
    // A coupon without an amount covers any freight.
    if (classifyMode !== 'freight' || (money > 0 && useMoney > money))
      throw new Refusal('运费券金额与运费不符');
    if (usedBy) throw new Refusal('运费券已被其他单据使用');
    change(db, 'update memberTicket set usedBy = ? where no = ?', salesNo, no);
  }
}

/** The document is paid. */
export const useUpTickets = (db: Db, salesNo: string): void => {
  change(db, 'update memberTicket set used = 1 where usedBy = ?', salesNo);
};

export const freeTickets = (db: Db, salesNo: string): void => {
  change(db, `update memberTicket set usedBy = '' where usedBy = ? and used = 0`, salesNo);
};

/** The goods have come back. Their freight stays paid, and so do the coupons that have covered it. */
export function giveTicketsBack(db: Db, salesNo: string): void {
  const tickets = all<Row>(db, `${ROW} where usedBy = ?`, salesNo).map(withTerms);
  for (const { no } of tickets.filter(({ classifyMode }) => classifyMode !== 'freight'))
    change(db, `update memberTicket set usedBy = '', used = 0 where no = ?`, no);
}

/** Whether the coupons that cover an unpaid freight are still worth something. */
export const freightTicketsFit = (db: Db, documentNo: string): boolean =>
  all<Row>(db, `${ROW} where usedBy = ?`, documentNo).every(
    ({ endTime }) => !endTime || endTime >= dateTimeText(),
  );

/** Nobody brings the goods any more: the coupons for their freight can be used again. */
export function giveFreightTicketsBack(db: Db, documentNo: string): void {
  const tickets = all<Row>(db, `${ROW} where usedBy = ?`, documentNo).map(withTerms);
  for (const { no } of tickets.filter(({ classifyMode }) => classifyMode === 'freight'))
    change(db, `update memberTicket set usedBy = '', used = 0 where no = ?`, no);
}
