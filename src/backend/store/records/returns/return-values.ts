/** What a return is worth: of each payment of the sale, and in points. Figures in, figures out. */
import { FEN, sum } from '../../money';

/** What of each payment can still go back. Money that went back another way is taken off all of them alike. */
export function leftOfPayments(
  paid: { way: string; money: number }[],
  back: { way: string; money: number }[],
) {
  const gone = new Map<string, number>();
  for (const { way, money } of back) gone.set(way, (gone.get(way) ?? 0) + money);
  const open = paid.map(({ way, money }) => {
    const taken = Math.min(money, gone.get(way) ?? 0);
    gone.set(way, (gone.get(way) ?? 0) - taken);
    return money - taken;
  });
  return inProportion(sum(open) - sum([...gone.values()]), open);
}

/** An amount over places that hold at most so much each, in whole fen wherever that is possible. */
export function inProportion(amount: number, places: number[]): number[] {
  let size = sum(places);
  let left = Math.max(0, Math.min(amount, size));
  return places.map((place) => {
    const others = size - place;
    const fair = size > 0 ? Math.round((left * place) / size / FEN) * FEN : 0;
    const share = Math.max(left - others, Math.min(fair, place, left));
    left -= share;
    size = others;
    return share;
  });
}

export interface Worth {
  /** What the goods of the sale cost before cash rounding, and what was paid for them. */
  due: number;
  paid: number;
  points: number;
  /** What came back earlier: its worth, and the points that went with it. */
  back: number;
  pointsBack: number;
}

/** The points that go when goods of this worth come back: the sale keeps what the rest of it earns. */
export function pointsWith({ due, paid, points, back, pointsBack }: Worth, worth: number, unit: number) {
  const kept = Math.max(0, due - back - worth);
  const earned = due > 0 ? Math.floor((paid * kept) / due / unit) : 0;
  return Math.max(0, points - pointsBack - earned);
}
