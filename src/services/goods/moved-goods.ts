/** Goods that have moved: as the cashier reads them, and as the store's records are compared with what was sent. */
import { shortMomentOf } from '@/core/dates';

export interface MovedGoods {
  goodsId: string;
  goodsName: string;
  units: number;
}

/** The lines' goods, each with the units that move. */
export const goodsMoved = <Line extends Omit<MovedGoods, 'units'>>(
  lines: readonly Line[],
  unitsOf: (line: Line) => number,
): MovedGoods[] =>
  lines.map((line) => ({ goodsId: line.goodsId, goodsName: line.goodsName, units: unitsOf(line) }));

const sumOf = (goods: readonly MovedGoods[]): number => goods.reduce((sum, { units }) => sum + units, 0);

/** Goods whose units cancel out haven't moved. */
const byGoods = (goods: readonly MovedGoods[]): MovedGoods[][] =>
  [...new Set(goods.map(({ goodsId }) => goodsId))]
    .map((goodsId) => goods.filter((each) => each.goodsId === goodsId))
    .filter((alike) => sumOf(alike) !== 0);

const namedKinds = 3;

/** Names the first kinds of goods; where there are more, totals follow. */
export function movedText(goods: readonly MovedGoods[]): string {
  const kinds = byGoods(goods);
  const named = kinds.slice(0, namedKinds).map((alike) => `${alike[0]!.goodsName}×${sumOf(alike)}`);
  const others = kinds.length > namedKinds ? `等${kinds.length}种${sumOf(goods)}件` : '';
  return named.join('、') + others;
}

/** The same text for the same goods in the same numbers, however they are spread over lines. */
export const moveKey = (goods: readonly MovedGoods[]): string =>
  byGoods(goods)
    .map((alike) => `${alike[0]!.goodsId}×${sumOf(alike)}`)
    .sort()
    .join();

export const isSameMove = (one: readonly MovedGoods[], other: readonly MovedGoods[]): boolean =>
  moveKey(one) === moveKey(other);

/** What the store has, for a cashier who looks for what he has sent. `others` are known to be other submissions'. */
export const movesToRead = (
  kind: string,
  records: readonly { no: string; date?: string; goods: MovedGoods[] }[],
  others: readonly string[],
): [name: string, text: string][] =>
  records
    .filter(({ no }) => !others.includes(no))
    .map(({ no, date, goods }) => [`${shortMomentOf(date)} ${kind} ${no}`.trimStart(), movedText(goods)]);
