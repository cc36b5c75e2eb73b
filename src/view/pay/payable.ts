import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import type { Money } from '@/services/money';

/** "cash", "memberpay", "card_pay", … */
export type PayWayKey = string;

export interface AmountDue {
  /** What cash rounding works on: the goods, less what the member's goods cards pay for them. */
  exact: Money;
  /** Added after rounding. */
  freight: Money;
  freightDiscount: Money;
  /** Paid before: the advance on a pre-sale order, or the goods taken back in an exchange. */
  credit: Money;
}

/** What is paid. Its amounts are asked for at every use: freight and coupons change while the dialog is open. */
export interface Payable {
  due(): AmountDue;
  /** The member of this business, not the till's current one. */
  member(): Member | null;
  /** Copies of the goods, each with an id of its own; none where something else is paid for. */
  lines(): SalesGoodsLine[];
  /** Empty until the store has given one. */
  documentNo(): string;
}

/** Books and points are shared over the goods by the ids of the lines, so the same goods on two lines need two. */
export function withOwnIds(lines: readonly SalesGoodsLine[]): SalesGoodsLine[] {
  const taken = new Set<string>();
  return lines.map((line, place) => {
    let { id } = line;
    for (let count = 1; !id || taken.has(id); count++) id = `${place}G${count}`;
    taken.add(id);
    return { ...line, id };
  });
}
