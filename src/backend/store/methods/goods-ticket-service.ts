/*
 * Applies members' coupons to goods, services and freight, and answers questions about coupons
 * that a sale used or gave out. The usual path finds the ticket for the member, applies it to the
 * parsed cart and returns changed lines with the ticket's own line and relation. Several tickets
 * can be used in one go, with a message about those left over. Before a repeated payment the
 * tickets of an order are checked again, and a stale one ends the call with a Refusal.
 */
import type { GoodsTicketService } from '@/backend/contract/goods-ticket-service';
import { fromJson } from '@/backend/contract/json-text';
import type { ServiceLine } from '@/backend/contract/service-line';
import type { Answering } from '../answer';
import { Refusal, Reply } from '../answer';
import type { Db } from '../database';
import { packageGifts, withTicketMoney } from '../records/goods/packages';
import { ticketsOfSale } from '../records/members/members';
import {
  areUsable,
  holdersOf,
  ticketsByNo,
  ticketsToUse,
  ticketToUse,
  usedGiftCards,
  usedGifts,
} from '../records/promotions/member-tickets';
import {
  reworkTickets,
  useServiceTicket,
  useSuperTicket,
  useTicket,
  useTickets,
} from '../records/promotions/ticket-use';
import { fileRecord } from '../records/shop/filed-records';
import type { Shop } from '../records/shop/shop';

/**
 * Returns true or throws, so that both repeat-payment handlers can return its result directly.
 */
function checkUsable(db: Db, lines: object[]): true {
  if (!areUsable(db, lines)) throw new Refusal('订单使用的优惠券已失效，请取消订单后重新销售');
  return true;
}

export const goodsTicketService = ({ db }: Shop): Answering<GoodsTicketService> => ({
  useTicketsByGoods: (_total, ticketNo, info, cart) => {
    const ticket = ticketToUse(db, ticketNo, fromJson(info).memberId);
    const { lines, ticketLine, relation } = useTicket(fromJson(cart), ticket);
    // The one ticket is wrapped in a list, the form in which the batch handler tells its tickets
    // too.
    return { goodsSalesList: lines, goodsTicketList: [ticketLine], goodsTicketRelation: relation };
  },
  batchUseTicketsByGoods: (_total, ids, info, cart, _relations, _activity, count) => {
    // Only the first count tickets are tried: of five found with a count of 3, the last two are
    // left alone. An undefined count keeps them all.
    const tickets = ticketsToUse(db, ids, fromJson(info).memberId).slice(0, count);
    // Tickets that could not be used don't throw; they are missing from used, and errorMsg says
    // why. Three used tickets give useMergeTicketCount 3 and three relations, keyed by the id of
    // their ticket line.
    const { lines, used, errorMsg } = useTickets(fromJson(cart), tickets);
    const data = {
      goodsSalesList: lines,
      goodsTicketList: used.map(({ ticketLine }) => ticketLine),
      goodsTicketRelationMap: Object.fromEntries(
        used.map(({ ticketLine, relation }) => [ticketLine.id, relation]),
      ),
      ticketNoJoin: used.map(({ ticketLine }) => ticketLine.ticketNo).join(','),
      useMergeTicketCount: used.length,
      errorMsg: errorMsg || undefined,
    };
    const done = `批量使用优惠券成功，已使用${used.length}张`;
    // The reply succeeds even when some tickets were left over; the reason is added to the info
    // text.
    return new Reply(data, { info: errorMsg ? `${done}，其余未使用：${errorMsg}` : done });
  },
  useTicketsByService: (_total, ticketNo, info, services) =>
    useServiceTicket(fromJson(services) as ServiceLine[], ticketToUse(db, ticketNo, fromJson(info).memberId)),
  useTicketsByFreight: (_freight, ticketNo, memberId, inUse) => {
    const ticket = ticketToUse(db, ticketNo, memberId);
    // The ticket must be found first, then be of the freight kind, then not be in the list of
    // those already chosen.
    if (ticket.classifyMode !== 'freight') throw new Refusal('该优惠券不能抵扣运费');
    if (fromJson(inUse).some(({ no }) => no === ticketNo)) throw new Refusal('该优惠券已选择');
    return true;
  },
  useTicketsBySuper: (_price, ticketNo, memberId, superMemberId) => {
    const { no } = useSuperTicket(db, ticketNo, memberId, superMemberId);
    // The ticket is read again by its number after use, so the answer shows its stored state. The
    // assertion relies on useSuperTicket returning the number of a ticket that exists.
    return { goodsTicket: ticketsByNo(db, [no])[0]! };
  },
  validateTicketsByGoods: (memberId, cart) => {
    const lines = fromJson(cart);
    // A line without a flag or ticket id yields an empty list, which flatMap drops. A ticket on
    // two lines appears twice, as in 'a,a'.
    const ids = lines.flatMap(({ ticketFlag, ticketId }) => (ticketFlag && ticketId) || []);
    // With no tickets in the cart the lines go back as they came, without a lookup.
    return ids.length > 0 ? reworkTickets(lines, ticketsToUse(db, ids.join(), memberId)) : lines;
  },
  changeTickListMoney: (tickets, relations) => ({
    goodsPromotionRelation: withTicketMoney(fromJson(relations), fromJson(tickets)),
  }),
  testSendTicketsByGoods: (_memberId, cart) => {
    const earned = Object.entries(packageGifts(db, fromJson(cart)).tickClassMap);
    // A coupon due twice becomes two equal entries. They carry a placeholder instead of a real
    // number, and money falls back to 0 when the package names none.
    const testSendTicketList = earned.flatMap(([name, { sendedNum, money = 0 }]) =>
      Array.from({ length: sendedNum }, () => ({ print: '1', name, no: '测试', money, info: name })),
    );
    return { testSendTicketList };
  },
  validateUseTicketStatusByRepeatPay: (lines) => checkUsable(db, fromJson(lines)),
  validateUseTicketStatusByRepeatPayServiceCard: (lines) => checkUsable(db, fromJson(lines)),
  goodsTicketGetSalesNo: (tickets) => ({ salesNoList: holdersOf(db, tickets) }),
  memberTicket: (memberId, businessType, noticeType, parameters) =>
    fileRecord(db, 'couponNotice', JSON.stringify({ memberId, businessType, noticeType, parameters })),
  validateSendTicketBySalesId: (salesNo) => usedGifts(db, salesNo),
  // Three tickets from the sale and one used gift card give true; one ticket and one used gift
  // card give false.
  checkSendTicketBySalesId: (salesId) => ({
    // What used gift cards were worth is kept back instead.
    normalGoodsTicketFlag: ticketsOfSale(db, salesId).length > usedGiftCards(db, salesId).length,
    giftGoodsTicketFlag: false,
  }),
});
