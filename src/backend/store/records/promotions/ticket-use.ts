/** What coupons take off a cart. Each stands in it as a line of its own; the goods say what they bear of it. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { TicketRelation, TicketShare } from '@/backend/contract/member-ticket';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { FEN, sum, YUAN } from '../../money';
import { gradeOf } from '../members/memberships';
import { costOf, spread } from '../payments/pay-shares';
import { type StoredTicket, ticketToUse } from './member-tickets';
import { isCovered } from './promotions';

/** What the coupon takes off goods that cost so much. */
function worth({ money, percent, from = 0 }: StoredTicket, cost: number): number {
  if (cost === 0) throw new Refusal('购物车中没有适用该优惠券的商品');
  if (cost < from) throw new Refusal(`适用商品满${from / YUAN}元才能使用该优惠券`);
  return Math.min(cost, percent ? Math.round((cost * percent) / 100 / FEN) * FEN : money);
}

const shareOf = ({ id, no, name }: StoredTicket, money: number, off: number): TicketShare => ({
  ticketId: id,
  ticketNo: no,
  ticketName: name,
  classId: name,
  ticketShareMoney: money,
  salesNumber: 1,
  dealPrice: -off,
});

const ticketLine = ({ id, no, name }: StoredTicket, off: number): SalesGoodsLine => ({
  id,
  goodsId: id,
  no,
  barCode: no,
  goodsName: name,
  classId: name,
  ticketFlag: true,
  ticketId: id,
  ticketNo: no,
  quantity: 0,
  salesPrice: 0,
  memberPrice: 0,
  salesNumber: 1,
  dealPrice: -off,
  totalPrice: -off,
});

/** A coupon for retail prices takes other discounts away, but not a promotion. */
const atRetail = (line: SalesGoodsLine): SalesGoodsLine =>
  line.inPromotion || line.normalPrice
    ? line
    : { ...line, dealPrice: line.salesPrice, normalPrice: true, ticketNormalPrice: 1 };

interface UsedTicket {
  lines: SalesGoodsLine[];
  ticketLine: SalesGoodsLine;
  relation: TicketRelation[];
}

type Bearing = Pick<SalesGoodsLine, 'inTicketFlag' | 'shareTicketMoney' | 'ticketPojoList'>;

/** Each line bears its part of what the coupon takes off them, in proportion to what it costs. */
function shareOut<L extends Bearing>(
  ticket: StoredTicket,
  lines: L[],
  costs: number[],
  named: (line: L) => TicketRelation,
) {
  const off = worth(ticket, sum(costs));
  const shares = spread(off, costs);
  const relation: TicketRelation[] = [];
  const shared = lines.map((line, place) => {
    if (costs[place] === 0) return line;
    const share = shareOf(ticket, shares[place]!, off);
    relation.push({ ...named(line), ticketPojoList: [share] });
    return {
      ...line,
      inTicketFlag: true,
      shareTicketMoney: (line.shareTicketMoney ?? 0) + shares[place]!,
      ticketPojoList: [...(line.ticketPojoList ?? []), share],
    };
  });
  return { off, shared, relation };
}

function checkUnused(lines: { ticketId?: string }[], { id }: StoredTicket): void {
  if (lines.some(({ ticketId }) => ticketId === id)) throw new Refusal('该优惠券已在购物车中使用');
}

export function useTicket(cart: SalesGoodsLine[], ticket: StoredTicket): UsedTicket {
  if (ticket.classifyMode !== 'goods') throw new Refusal('该优惠券不能用于商品');
  checkUnused(cart, ticket);
  const covers = (line: SalesGoodsLine) => isCovered({ scope: ticket.covers ?? '' }, line);
  const priced = ticket.atRetail ? cart.map((line) => (covers(line) ? atRetail(line) : line)) : cart;
  const costs = priced.map((line) => (covers(line) ? costOf(line) : 0));
  const { off, shared, relation } = shareOut(ticket, priced, costs, ({ id, goodsName }) => ({
    id,
    cardName: goodsName,
  }));
  const lines = shared.map((line, place) =>
    costs[place] === 0 ? line : { ...line, ticketUseTimes: (line.ticketUseTimes ?? 0) + 1 },
  );
  return { lines, ticketLine: ticketLine(ticket, off), relation };
}

/** In their order, up to the first that doesn't fit; refused when that is the first of all. */
export function useTickets(cart: SalesGoodsLine[], tickets: StoredTicket[]) {
  const used: UsedTicket[] = [];
  let lines = cart;
  let errorMsg = '';
  for (const ticket of tickets) {
    try {
      // The coupons used so far go along, so that none is used twice.
      const next = useTicket([...lines, ...used.map((each) => each.ticketLine)], ticket);
      used.push(next);
      lines = next.lines.slice(0, cart.length);
    } catch (reason) {
      if (!(reason instanceof Refusal) || used.length === 0) throw reason;
      errorMsg = reason.message;
      break;
    }
  }
  return { lines, used, errorMsg };
}

/** Without its shares of coupons. */
const bare = (line: SalesGoodsLine): SalesGoodsLine => ({
  ...line,
  inTicketFlag: undefined,
  ticketUseTimes: undefined,
  shareTicketMoney: undefined,
  ticketPojoList: undefined,
});

/** The cart has changed: each coupon is worked out anew, and goes when it doesn't fit any more. */
export function reworkTickets(cart: SalesGoodsLine[], tickets: StoredTicket[]): SalesGoodsLine[] {
  let lines = cart.filter(({ ticketFlag }) => !ticketFlag).map(bare);
  const ticketLines: SalesGoodsLine[] = [];
  for (const ticket of tickets) {
    try {
      const used = useTicket(lines, ticket);
      lines = used.lines;
      ticketLines.push(used.ticketLine);
    } catch (reason) {
      if (!(reason instanceof Refusal)) throw reason;
    }
  }
  return [...lines, ...ticketLines];
}

export function useServiceTicket(services: ServiceLine[], ticket: StoredTicket) {
  if (ticket.classifyMode !== 'service') throw new Refusal('该优惠券不能用于服务');
  checkUnused(services, ticket);
  const costs = services.map((line) =>
    !line.ticketId && line.cardName?.includes(ticket.covers ?? '')
      ? Math.max(0, line.transactionPrice * line.cardNumber - (line.shareTicketMoney ?? 0))
      : 0,
  );
  const { off, shared, relation } = shareOut(ticket, services, costs, ({ id = '', cardName = '' }) => ({
    id,
    cardName,
  }));
  const own: ServiceLine = {
    id: ticket.id,
    ticketId: ticket.id,
    ticketFlag: true,
    cardName: ticket.name,
    cardNumber: 1,
    price: -off,
    discountPrice: 0,
    transactionPrice: -off,
  };
  return {
    salesServiceList: [...shared, own],
    goodsTicket: { ticketId: ticket.id },
    goodsTicketRelation: relation,
  };
}

/** The coupon, if it is good for this paid membership. */
export function useSuperTicket(db: Db, no: string, memberId: string | null, superMemberId: string) {
  const ticket = ticketToUse(db, no, memberId);
  const { classifyMode, covers = '' } = ticket;
  if (classifyMode !== 'super') throw new Refusal('该优惠券不能用于超级会员');
  if (!gradeOf(superMemberId).gradeName.includes(covers)) throw new Refusal('该优惠券不适用于所选的超级会员');
  return ticket;
}
