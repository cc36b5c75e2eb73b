import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Money } from '../money';

/** What the customer saves against the retail prices. */
export const discountOf = (lines: readonly SalesGoodsLine[]): Money =>
  Math.round(lines.reduce((sum, line) => sum + (line.salesPrice - line.dealPrice) * line.salesNumber, 0));
