import type { LineShares, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import { withSet } from '@/core/calls/as-it-came';
import type { Money } from '@/services/money';

/** "cash", "memberpay", "card_pay", … */
export type PayWayKey = string;

export interface AmountDue {
  /** What cash rounding works on: the goods, less what the member's goods cards pay for them. */
  exact: Money;
  /** Added after rounding. */
  freight: Money;
  freightDiscount: Money;
  /** A rounding that was settled before. It takes the place of the shop's, for the same ways; 0: no rounding. */
  gainsLoss?: Money;
  /** Paid before: the advance on a pre-sale order, or the goods taken back in an exchange. */
  credit: Money;
}

/** The sum agreed on with the customer in place of what the goods cost. It holds for one payment. */
export interface Bargain {
  /** What it takes off the goods. */
  money: Money;
  /** What it changes on each line, by the line's id. */
  lines: Record<string, Partial<SalesGoodsLine>>;
  remarks: string;
}

/** The keys of a single way or of several, in the order in which they were chosen. */
export const keysOf = (paytype: PayWayKey | Record<PayWayKey, unknown>): PayWayKey[] =>
  typeof paytype === 'string' ? [paytype] : Object.keys(paytype);

/** What is paid. Its amounts are asked for at every use: freight and coupons change while the dialog is open. */
export interface Payable {
  due(bargain: Bargain | null): AmountDue;
  /** What the cashier calls the credit, where it isn't an advance. */
  creditName?: string;
  /** The member of this business, not the till's current one. */
  member(): Member | null;
  /**
   * Copies of the goods, each with an id of its own and with its shares of what pays; none where something else is
   * paid for.
   */
  lines(bargain: Bargain | null, shares?: LineShares[]): SalesGoodsLine[];
  /** Empty until the store has given one. */
  documentNo(): string;
  /** What a stored document says of itself: saved again with its payment. */
  header?(): object;
}

/** Books and points are shared over the goods by the ids of the lines, so the same goods on two lines need two. */
export function withOwnIds(lines: readonly SalesGoodsLine[]): SalesGoodsLine[] {
  const taken = new Set<string>();
  return lines.map((line, place) => {
    let { id } = line;
    for (let count = 1; !id || taken.has(id); count++) id = `${place}G${count}`;
    taken.add(id);
    return withSet(line, { id });
  });
}
