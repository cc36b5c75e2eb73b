/** What the goods of a sale were paid with: their prices without what coupons and promotions took off. Lines in, lines out. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { FEN, sum } from '../../money';
import { costOf, spread } from './pay-shares';

/** Coupons and cuts stand in a sale as lines of their own. Nobody brings them back. */
export const isGoods = ({ ticketFlag, goodsId, inPromotionId }: SalesGoodsLine): boolean =>
  !ticketFlag && goodsId !== inPromotionId;

/**
 * Each unit at what was paid for it, in whole fen, so that parts of a sale come to what the whole was paid with. Where
 * the units of a line can't all cost the same, the dearer ones become a line of their own.
 */
export function asPaid<Line extends SalesGoodsLine>(lines: Line[]): Line[] {
  const paid = sum(lines.map(({ dealPrice, salesNumber }) => dealPrice * salesNumber));
  const costs = spread(
    Math.round(paid / FEN),
    lines.map((line) => (isGoods(line) ? costOf(line) : 0)),
  );
  return lines.flatMap((line, place) => {
    const { salesNumber } = line;
    const price = Math.floor(costs[place]! / salesNumber);
    const dearer = costs[place]! - price * salesNumber;
    return [
      { ...line, salesNumber: salesNumber - dearer, dealPrice: price * FEN },
      ...(dearer > 0 ? [{ ...line, salesNumber: dearer, dealPrice: (price + 1) * FEN }] : []),
    ];
  });
}
