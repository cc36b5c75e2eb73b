/**
 * The coupons on the cart. A coupon is in use while its line is there: which ones are, what they cover and what the
 * store is told of them follows from these lines, and nothing has to be freed by hand.
 */
import type { TicketRelations } from '@/backend/contract/member-ticket';
import { getBaseList, type Sale, type SalesGoodsLine } from '../sale-state';

type TicketLine = Pick<SalesGoodsLine, 'ticketId' | 'ticketNo' | 'ticketFlag' | 'inTicketFlag'>;

/** What the sale costs depends on coupons. */
export const usesCoupons = (sale: Sale): boolean =>
  (getBaseList(sale) as TicketLine[]).some((line) => line.inTicketFlag || line.ticketFlag || line.ticketId);

export const ticketLines = (sale: Sale): TicketLine[] =>
  (getBaseList(sale) as TicketLine[]).filter(({ ticketId }) => ticketId);

/** A service coupon's line doesn't say under which number it was scanned. */
export const isInUse = (sale: Sale, ticketNo: string): boolean =>
  ticketLines(sale).some((line) => (line.ticketNo || sale.coupons.numbers[line.ticketId ?? '']) === ticketNo);

/** By their ids. */
export const couponsInUse = (sale: Sale): ReadonlySet<string> =>
  new Set(ticketLines(sale).map(({ ticketId = '' }) => ticketId));

/** What unpaid documents are asked about: goods coupons by their numbers, service coupons by their ids. */
export const ticketIdList = (sale: Sale): string =>
  ticketLines(sale)
    .map(({ ticketId, ticketNo }) => `${(sale.mode !== 'service' && ticketNo) || ticketId},`)
    .join('');

/** Which lines the coupons cover. What the store once said of a coupon that has left the cart doesn't count. */
export function couponRelations(sale: Sale): TicketRelations {
  const inUse = couponsInUse(sale);
  const { goodsTicketRelationList } = sale.coupons;
  return Object.fromEntries(Object.entries(goodsTicketRelationList).filter(([id]) => inUse.has(id)));
}
