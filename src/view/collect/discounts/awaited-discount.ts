/**
 * Promotions and automatic prices make way for a discount by hand. Goods that have got none when the sale goes on cost
 * again what the store says by itself.
 */
import { followAtOnce } from '../cart/cart-follow-up';
import { type ReleaseRules, release } from '../cart/releases';
import type { Sale } from '../sale-state';

const repricing: ReleaseRules = {
  promotions: 'keep',
  coupons: 'recheck',
  manualDiscounts: 'keep',
  merge: 'andPrice',
  deposits: 'keep',
  goes: '',
};

export function endAwaitedDiscount(sale: Sale): void {
  if (!sale.awaitsDiscount) return;
  sale.awaitsDiscount = false;
  release(sale, repricing, null);
  followAtOnce(sale);
}
