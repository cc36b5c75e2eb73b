/** An unfinished sale outlives a visit to another screen: kept at every leaving, back at every entry. */
import { app } from '@/core/application';
import { warn } from '@/core/screen/message-boxes';
import { TemporaryData } from '@/core/temporary-data';
import { setMsMember } from '@/services/people/current-member';
import { endedInRecords, fateInRecords } from '@/view/pay/sent-document';
import { combinedRelease, release, releaseServices } from './cart/releases';
import { fileGrants } from './checkout/left-sale';
import { whatOutlives } from './sale-endings';
import { isOfSale, isPreSale, type KeptSale, listsOf, replaceSale, type Sale } from './sale-state';
import { kindOf } from './saving/pay-sale-online';

/** Who is served. */
export type Customer = Omit<KeptSale, 'sale'>;

export const customerNow = (): Customer => ({ goodsMember: app.msMember, proved: app.isCheckedByQryMode });

const nothing = (): KeptSale => ({ sale: {}, goodsMember: null, proved: false });

/** The one step of every change of screen. It ends with the operator's login; a left return or exchange is dropped. */
export function leaveSale(sale: Sale): void {
  const kept = unfinished(sale);
  // Nobody comes back to what was sent before a logout.
  if (sale.stage && !kept.sale.stage) fileGrants(sale.stage);
  TemporaryData.unfinishedSale = kept;
  app.salesGoodsList = kept.sale.salesGoodsList ?? [];
}

function unfinished(sale: Sale): KeptSale {
  if (!app.currentUser || sale.returned?.exchange) return nothing();
  const customer = customerNow();
  if (sale.mode === 'return') return isOfSale(sale) ? nothing() : { ...customer, sale: {} };
  // What was sent is finished as it was sent.
  if (sale.stage) return { ...customer, sale: whatOutlives(sale, 'leave') };
  if (sale.waiting) {
    releaseServices(sale, 'promotions', null);
    return { ...sale.waiting, sale: { ...sale.waiting.sale, ...listsOf(sale) } };
  }
  if (!isPreSale(sale)) return { ...customer, sale: whatOutlives(sale, 'leave') };
  // Its goods go on at the prices of an ordinary sale.
  Object.assign(sale, { mode: 'goods', preSalesActivity: null });
  release(sale, combinedRelease, null);
  return { ...customer, sale: whatOutlives(sale, 'leavePreSale') };
}

/** Puts a kept sale back, with its member and the prices that he had. What he owns by now is asked for. */
export function putBack(sale: Sale, { goodsMember, proved, sale: content }: KeptSale): void {
  setMsMember(goodsMember, { proved, keepsPrices: true });
  replaceSale(sale, content);
}

/** What the sales records have made of it meanwhile. */
function fateOf({ stage, preSalesOrder }: KeptSale['sale']): ReturnType<typeof fateInRecords> {
  // An order that was fetched may have been paid there as another sale.
  if (preSalesOrder && endedInRecords.get(preSalesOrder.id) === 'paid') return { end: 'paid' };
  return stage ? fateInRecords(kindOf(stage.sale), stage.document.saved?.salesNo ?? '') : null;
}

/**
 * Paid, its customer is gone; cancelled, its goods are sold anew. What the records have begun to pay and not finished
 * goes on there alone: here its customer would pay once more.
 */
function asEnded(kept: KeptSale, fate = fateOf(kept.sale)): KeptSale {
  if (fate?.end === 'paid' || fate?.end === 'open') return nothing();
  return fate?.end === 'cancelled' ? { ...kept, sale: { ...kept.sale, stage: null } } : kept;
}

const keptSale = (): KeptSale => (TemporaryData.unfinishedSale as KeptSale | null) ?? nothing();

export function restoreSale(sale: Sale): void {
  const kept = keptSale();
  const fate = fateOf(kept.sale);
  if (fate?.end === 'open') warn(fate.text);
  // What the records have ended or gone on with isn't completed here.
  if (fate && kept.sale.stage) fileGrants(kept.sale.stage);
  putBack(sale, asEnded(kept, fate));
}

/** The pre-sale order that waits in the cart while another screen is shown. */
export const orderInCart = (): string | undefined => asEnded(keptSale()).sale.preSalesOrder?.id;
