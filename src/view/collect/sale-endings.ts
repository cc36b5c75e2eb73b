/** How a sale ends, and what outlives it. Everything that isn't named here for an ending begins anew. */
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { app } from '@/core/application';
import {
  delSalesGrantPermissionsRecord,
  fileAlone,
  grantsFor,
  thirdPartyAuthorizationMap,
} from '@/global/grant-records';
import { forgetProofAfter } from '@/global/member-proof/proofs';
import { setMsMember } from '@/services/people/current-member';
import { isPreSale, type KeptSale, newKeptSale, replaceSale, type Sale } from './sale-state';
import { businessType } from './saving/settlement-kind';

type Ending =
  /** The cart is emptied; its customer stays. */
  | 'clear'
  /** A held sale takes its place. */
  | 'recall'
  /** The next customer comes: it is paid, held, or left to the sales records; or goods came back. */
  | 'paid'
  | 'hold'
  | 'records'
  | 'return'
  /** Another screen is shown meanwhile. Pre-sales that weren't sent end with the screen. */
  | 'leave'
  | 'leavePreSale';

const outlives: Record<keyof Sale, Ending[]> = {
  mode: ['clear', 'recall', 'hold', 'leave'],
  waiting: ['clear', 'leave'],
  salesGoodsList: ['leave', 'leavePreSale'],
  salesServiceList: ['clear', 'leave', 'leavePreSale'],
  cardGoodsList: ['clear', 'leave', 'leavePreSale'],
  servicesFor: ['clear', 'leave', 'leavePreSale'],
  totals: [],
  codes: ['leave'],
  guide: ['clear', 'recall', 'leave', 'leavePreSale'],
  handOver: ['leave'],
  exchangeGoodsTag: ['leave'],
  promotions: ['leave'],
  awaitsDiscount: ['leave'],
  packageGifts: ['leave', 'leavePreSale'],
  coupons: ['leave'],
  released: ['leave', 'leavePreSale'],
  storedValue: ['leave'],
  superMemberChecked: ['leave'],
  preSalesActivity: ['clear', 'recall', 'hold', 'leave'],
  endedPreSale: ['clear', 'leave'],
  // An emptied cart still belongs to its order, whose advance counts, or to its held sale, which nobody may sell again.
  // The cashier is asked whether the next goods do too.
  preSalesOrder: ['clear', 'leave'],
  returned: ['clear'],
  grants: ['leave', 'leavePreSale'],
  tmpSalesId: ['clear', 'leave'],
  isCleared: ['clear', 'leave'],
  isMemberKnown: [],
  cameWith: ['clear', 'leave', 'leavePreSale'],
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
  const ended = businessType(sale);
  if (ending === 'clear') fileRemovals(sale, ended);
  replaceSale(sale, { ...whatOutlives(sale, ending), ...next });
  dropGrants(sale, ended);
}

const isForRemoval = ({ grantType }: GrantPermissionRecord): boolean =>
  ['clearGoodsList', 'delGoodsList'].includes(grantType);

/**
 * No sale will tell who has let goods be taken out of an emptied cart: that is filed now. What was sent keeps the rights
 * that it had then.
 */
function fileRemovals({ returned, stage, grants, tmpSalesId }: Sale, ended: string): void {
  if (returned) return;
  const lent = stage ? grants.slice(stage.sale.grants.length) : grantsFor(ended, grants);
  lent.filter(isForRemoval).forEach(fileAlone);
  const ofHeld = thirdPartyAuthorizationMap.get(tmpSalesId);
  if (ofHeld)
    thirdPartyAuthorizationMap.set(
      tmpSalesId,
      ofHeld.filter((grant) => !isForRemoval(grant)),
    );
}

/**
 * The next sale begins without the rights that were lent for others. Goods that were handed back keep theirs, and so does
 * what was sent until it is left.
 */
function dropGrants(sale: Sale, ended: string): void {
  if (sale.stage) return;
  const empty = sale.returned ? [] : [ended, businessType(sale)];
  if (sale.salesServiceList.length === 0) empty.push('service');
  if (sale.cardGoodsList.length === 0) empty.push('card');
  empty.forEach(delSalesGrantPermissionsRecord);
}

/**
 * After services or gift cards the till goes on selling them: only the list that was paid is empty, and the goods wait
 * on. A sale of goods ends everything that its customer has left behind.
 */
function goesOnAfter(sale: Sale): Partial<Sale> {
  const { mode } = sale;
  const waiting = sale.waiting && isAwaited(sale.waiting) ? sale.waiting : newKeptSale();
  if (mode === 'service') return { mode, waiting, cardGoodsList: sale.cardGoodsList };
  const { salesServiceList, servicesFor } = sale;
  return mode === 'card' ? { mode, waiting, salesServiceList, servicesFor } : {};
}

/** Otherwise its customer has paid all that he wanted, and the way back to goods leads to the next one. */
const isAwaited = ({ sale: { salesGoodsList = [], preSalesOrder, tmpSalesId } }: KeptSale): boolean =>
  salesGoodsList.length > 0 || Boolean(preSalesOrder || tmpSalesId);

/** The shop's names for the endings after which a member may have to prove himself anew. */
const occasions = { paid: 'sales', hold: 'hideOrder', records: '', return: '' };

/** The member leaves with his sale, and the next customer comes. */
export function serveNextCustomer(
  sale: Sale,
  ending: keyof typeof occasions,
  lastOrder: Sale['lastOrder'] = null,
): void {
  const { mode } = sale;
  forgetProofAfter(occasions[ending], app.msMember);
  // The cart goes first: nobody has to price it anew.
  endSale(sale, ending, { ...goesOnAfter(sale), lastOrder });
  if (isPreSale({ mode }) && !isPreSale(sale)) sale.endedPreSale = mode;
  setMsMember(null);
}
