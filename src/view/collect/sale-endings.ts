/** How a sale ends, and what outlives it. Everything that isn't named here for an ending begins anew. */
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { forgetProof } from '@/global/member-proof/proofs';
import { setMsMember } from '@/services/current-member';
import { type LastOrder, replaceSale, type Sale } from './sale-state';

type Ending =
  /** The cart is emptied; its customer stays. */
  | 'clear'
  /** A held sale takes its place. */
  | 'recall'
  /** The next customer comes: it is paid, held, or left to the sales records. */
  | 'paid'
  | 'hold'
  | 'records'
  /** Another screen is shown meanwhile. Pre-sales and returns end with the screen. */
  | 'leave'
  | 'leavePreSale'
  | 'leaveReturn';

const outlives: Record<keyof Sale, Ending[]> = {
  mode: ['clear', 'recall', 'paid', 'hold', 'records'],
  salesGoodsList: ['leave', 'leavePreSale'],
  salesServiceList: ['clear'],
  cardGoodsList: ['clear'],
  totals: [],
  codes: ['leave'],
  guide: ['clear', 'recall', 'leave', 'leavePreSale'],
  goodsMember: ['clear', 'recall', 'leave', 'leavePreSale', 'leaveReturn'],
  handOver: ['leave'],
  promotions: ['leave'],
  packageGifts: ['leave', 'leavePreSale'],
  coupons: ['leave'],
  storedValue: ['leave'],
  superMemberChecked: ['leave'],
  preSalesActivity: ['clear', 'recall', 'paid', 'hold', 'records'],
  preSalesOrder: ['leave'],
  returned: ['clear'],
  tmpSalesId: ['leave'],
  unansweredHold: ['leave'],
  collectContinue: [],
  // Checkout asks first what became of a cart that was sent.
  stage: ['clear', 'leave'],
  lastOrder: ['clear'],
};

/** The groups of a sale that go on after it. */
export const whatOutlives = (sale: Sale, ending: Ending): Partial<Sale> =>
  Object.fromEntries(
    Object.entries(sale).filter(([group]) => outlives[group as keyof Sale].includes(ending)),
  );

/** Ends the sale at hand; `next` is what the new one begins with. */
export function endSale(sale: Sale, ending: Ending, next: Partial<Sale> = {}): void {
  replaceSale(sale, { ...whatOutlives(sale, ending), ...next });
}

/** What `posSalesMemberCancel` calls the endings after which a member has to prove himself anew. */
const occasions = { paid: 'sales', hold: 'hideOrder', records: '' };

/** The member leaves with his sale, and the next customer comes. */
export function serveNextCustomer(
  sale: Sale,
  ending: 'paid' | 'hold' | 'records',
  lastOrder: LastOrder | null = null,
): void {
  if (app.msMember && setting('posSalesMemberCancel').includes(occasions[ending])) forgetProof(app.msMember);
  // The cart goes first: nobody has to price it anew.
  endSale(sale, ending, { lastOrder });
  setMsMember(null);
}
