/** The figures of a discount: one is typed, the others follow. Amounts are whole money units. */
import { cutFigure, type Money, toFen } from '@/services/money';

/** What the discount is taken off: the price of a unit, and how many there are. A whole bill counts as one. */
export interface DiscountBase {
  price: Money;
  units: number;
}

/** What the cashier types. */
export type DiscountMode = 'price' | 'rate' | 'total';

/** After the discount; all are empty while nothing is typed. */
export interface DiscountFigures {
  /** One unit: whole money units also where the field shows fen, so that the total is the one that was typed. */
  price: Money | '';
  total: Money | '';
  /** What is left of the price before, with two decimals; empty where that is more than before. */
  rate: string;
  /** What the customer saves on everything; below 0 where he pays more. */
  saved: Money | '';
}

const nothing: DiscountFigures = { price: '', total: '', rate: '', saved: '' };

function rateText(after: Money, before: Money): string {
  if (after === 0 || before === 0) return after === 0 ? '0.00' : '';
  const hundredths = Math.round((after * 100) / before);
  return hundredths > 100 ? '' : (hundredths / 100).toFixed(2);
}

export function byPrice({ price: before, units }: DiscountBase, price: Money | ''): DiscountFigures {
  if (price === '') return nothing;
  const total = toFen(price * units);
  return { price, total, rate: rateText(price, before), saved: toFen(before * units - total) };
}

export function byTotal({ price: before, units }: DiscountBase, total: Money | ''): DiscountFigures {
  if (total === '') return nothing;
  const whole = before * units;
  return {
    price: Math.round(total / units),
    total,
    rate: rateText(total, whole),
    saved: toFen(whole - total),
  };
}

/** Null: this is no rate between 0 and 1. What is typed beyond two decimals doesn't count. */
export function byRate(base: DiscountBase, typed: string): DiscountFigures | null {
  if (typed === '') return nothing;
  if (!/^(\d+\.?\d*|\.\d*)$/.test(typed) || Number(typed) > 1) return null;
  const rate = cutFigure(typed, 2);
  const hundredths = Math.round(Number(rate === '.' ? 0 : rate) * 100);
  return { ...byPrice(base, toFen((base.price * hundredths) / 100)), rate };
}
