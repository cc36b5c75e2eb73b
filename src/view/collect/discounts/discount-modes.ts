/** How a discount may be typed, as the shop orders it; the first way gets the cursor. */
import { app } from '@/core/application';
import type { DiscountMode } from './discount-figures';

export interface OfferedMode {
  mode: DiscountMode;
  label: string;
}

const lists: Record<
  'line' | 'bill',
  { dictionary: string; modes: Record<string, DiscountMode>; shipped: OfferedMode[] }
> = {
  line: {
    dictionary: 'discount_mode_goods',
    modes: { 1: 'price', 2: 'rate', 3: 'total' },
    shipped: [
      { mode: 'price', label: '按单价打折' },
      { mode: 'rate', label: '按折扣打折' },
      { mode: 'total', label: '按金额打折' },
    ],
  },
  /** The bill is one piece: its amount is its price. */
  bill: {
    dictionary: 'discount_mode_bill',
    modes: { 3: 'price', 2: 'rate' },
    shipped: [
      { mode: 'price', label: '按金额打折' },
      { mode: 'rate', label: '按折扣打折' },
    ],
  },
};

/** Empty: the shop has dictionaries, and no discount of this kind in them. */
export function offeredModes(of: 'line' | 'bill'): OfferedMode[] {
  const { dictionary, modes, shipped } = lists[of];
  if (Object.keys(app.sortedMapDict).length === 0) return shipped;
  return (app.sortedMapDict[dictionary] ?? []).flatMap(({ value, label }) => {
    const mode = modes[value];
    return mode ? [{ mode, label }] : [];
  });
}
