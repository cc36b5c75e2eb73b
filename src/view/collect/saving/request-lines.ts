/** The goods as one payment leaves them. The cart itself knows nothing of it: another payment begins anew. */
import type { LineShares } from '@/backend/contract/goods-record';
import { type Bargain, withOwnIds } from '@/view/pay/payable';
import type { SalesGoodsLine } from '../sale-state';

interface PaymentOfLines {
  bargain: Bargain | null;
  /** What books, points and coupons of brands pay for each line. */
  shares: LineShares[];
}

/** Copies of the lines with what this payment puts on them: for the store and for slips. */
export function requestLines(
  cart: readonly SalesGoodsLine[],
  { bargain, shares }: PaymentOfLines,
): SalesGoodsLine[] {
  const paid = new Map(shares.map(({ id, goodsSalesPayDetailList }) => [id, goodsSalesPayDetailList]));
  const lines = withOwnIds(cart).map((line) => ({ ...line, goodsSalesPayDetailList: paid.get(line.id) }));
  return bargain ? bargained(lines, bargain) : lines;
}

const sumOf = (lines: readonly SalesGoodsLine[]) => lines.reduce((sum, line) => sum + line.totalPrice, 0);

/**
 * Each unit costs whole money units, so that many of them may miss their part of the agreed sum by a little. The line
 * that gives most of it makes up for that: the lines come to exactly what the customer pays.
 */
function bargained(lines: SalesGoodsLine[], { money, lines: changes }: Bargain): SalesGoodsLine[] {
  const changed = lines.map((line) => {
    const change = changes[line.id];
    if (!change) return line;
    const dealPrice = change.dealPrice ?? line.dealPrice;
    return { ...line, ...change, totalPrice: dealPrice * line.salesNumber };
  });
  const given = (line: SalesGoodsLine, place: number) => lines[place]!.totalPrice - line.totalPrice;
  const most = Math.max(...changed.map(given));
  const giver = changed.find((line, place) => given(line, place) === most);
  if (giver && most > 0) giver.totalPrice += sumOf(lines) - money - sumOf(changed);
  return changed;
}
