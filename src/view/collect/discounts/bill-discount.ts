import { type Money, yuan } from '@/services/money';
import type { DiscountBase } from './discount-figures';

export const sumOf = (lines: readonly DiscountBase[]): Money =>
  lines.reduce((sum, { price, units }) => sum + price * units, 0);

/**
 * What a unit of each line costs when all together come to the amount typed. Each bears its part; what rounding leaves
 * goes to the first line with a single piece, or else to the last. For a yuan at most that isn't worth while.
 */
export function billPrices(lines: readonly DiscountBase[], amount: Money): Money[] {
  const before = sumOf(lines);
  const ratio = before === 0 ? 0 : amount / before;
  const prices = lines.map(({ price }) => Math.round(price * ratio));
  const single = lines.findIndex(({ price, units }) => price > 0 && units === 1);
  const rest = single >= 0 ? single : lines.findLastIndex(({ price }) => price > 0);
  const { units } = lines[rest] ?? { units: 0 };
  if (amount <= yuan || units === 0) return prices;
  const missing = amount - sumOf(lines.map((line, place) => ({ ...line, price: prices[place]! })));
  prices[rest] = Math.max(0, prices[rest]! + Math.round(missing / units));
  return prices;
}
