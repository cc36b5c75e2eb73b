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
  return bargain ? lines.map((line) => ({ ...line, ...bargain.lines[line.id] })) : lines;
}
