/** What an order still holds for its customer: goods, and what is left of an advance. */
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { fen, type Money } from '@/services/money';

/** A line, as far as it is counted. The store may leave out what is 0. */
export interface CountedLine {
  dealPrice: number;
  salesPrice: number;
  salesNumber: number;
  shareMoney?: number | null;
  pickNumber?: number | null;
  depositNumber?: number | null;
  /** Fetched now. */
  pickingNumber?: number;
}

interface Units {
  ordered: number;
  fetched: number;
  open: number;
}

/** What takes money off is no goods. */
export const isGoods = ({ dealPrice, salesNumber }: CountedLine): boolean =>
  dealPrice >= 0 && Boolean(salesNumber);

export function unitsOf(line: CountedLine): Units {
  if (!isGoods(line)) return { ordered: 0, fetched: 0, open: 0 };
  const ordered = line.salesNumber;
  const fetched = line.pickNumber ?? 0;
  return { ordered, fetched, open: Math.max(0, ordered - fetched) };
}

export const sumOf = <Line extends CountedLine>(lines: Line[], of: (line: Line) => number): number =>
  lines.reduce((sum, line) => sum + of(line), 0);

export const unitsOfAll = (lines: CountedLine[]): Units => ({
  ordered: sumOf(lines, (line) => unitsOf(line).ordered),
  fetched: sumOf(lines, (line) => unitsOf(line).fetched),
  open: sumOf(lines, (line) => unitsOf(line).open),
});

export const pickedNow = (lines: CountedLine[]): number =>
  sumOf(lines, ({ pickingNumber = 0 }) => pickingNumber);

/** Of what is open, units that nobody has left in the shop as a deposit yet. */
export const unitsToLeave = (line: CountedLine): number =>
  Math.max(0, unitsOf(line).open - (line.pickingNumber ?? 0) - (line.depositNumber ?? 0));

/** Whether a shop counts goods at their list price; otherwise at what the customer pays for them. */
type ValuedBy = 'salesPrice' | string;

/** What one unit takes of the advance. */
function unitValue({ salesPrice, dealPrice, salesNumber, shareMoney }: CountedLine, by: ValuedBy): Money {
  return by === 'salesPrice' ? salesPrice : dealPrice - (shareMoney ?? 0) / salesNumber;
}

const worth = (lines: CountedLine[], by: ValuedBy, units: (line: CountedLine) => number): Money =>
  sumOf(lines.filter(isGoods), (line) => unitValue(line, by) * units(line));

/** What the advance still covers beyond the goods that are fetched now. Null: all is paid, and nothing limits it. */
export function advanceLeft(
  { realPay, payMoney = realPay, balance }: Pick<PreSalesOrder, 'realPay' | 'payMoney' | 'balance'>,
  lines: CountedLine[],
  by: ValuedBy,
): Money | null {
  if ((balance ?? realPay - payMoney) < fen) return null;
  return (
    payMoney - worth(lines, by, ({ pickNumber, pickingNumber = 0 }) => (pickNumber ?? 0) + pickingNumber)
  );
}

/** A fen too much is let through. */
export const isBeyondAdvance = (left: Money | null): boolean => left !== null && left < -fen;
