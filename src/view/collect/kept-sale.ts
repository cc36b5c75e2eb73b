/** An unfinished sale outlives a visit to another screen: kept at every leaving, back at every entry. */
import { app } from '@/core/application';
import { warn } from '@/core/screen/message-boxes';
import { TemporaryData } from '@/core/temporary-data';
import { setMsMember } from '@/services/people/current-member';
import { endedInRecords, fateInRecords } from '@/view/pay/sent-document';
import { combinedRelease, release, releaseServices } from './cart/releases';
import { fileGrants } from './checkout/left-sale';
import { tellEndedPreSale } from './modes/ended-pre-sale';
import { whatOutlives } from './sale-endings';
import {
  isOfSale,
  isPreSale,
  type KeptSale,
  listsOf,
  newKeptSale,
  replaceSale,
  type Sale,
} from './sale-state';
import { kindOf } from './saving/pay-sale-online';

/** Who is served. */
export type Customer = Omit<KeptSale, 'sale'>;

export const customerNow = (): Customer => ({ goodsMember: app.msMember, proved: app.isCheckedByQryMode });

/** Every change of screen goes through here. A logout ends the sale; a return or exchange that is left is dropped. */
export function leaveSale(sale: Sale): void {
  const kept = unfinished(sale);
  // Nobody comes back to what was sent before a logout.
  if (sale.stage && !kept.sale.stage) fileGrants(sale.stage);
  TemporaryData.unfinishedSale = kept;
  app.salesGoodsList = kept.sale.salesGoodsList ?? [];
}

function unfinished(sale: Sale): KeptSale {
  if (!app.currentUser || sale.returned?.exchange) return newKeptSale();
  const customer = customerNow();
  if (sale.mode === 'return') return isOfSale(sale) ? newKeptSale() : { ...customer, sale: {} };
  // What was sent is finished as it was sent.
  if (sale.stage) return { ...customer, sale: whatOutlives(sale, 'leave') };
  if (sale.waiting) {
    releaseServices(sale, 'promotions', null);
    return { ...sale.waiting, sale: { ...sale.waiting.sale, ...listsOf(sale) } };
  }
  if (!isPreSale(sale)) return { ...customer, sale: whatOutlives(sale, 'leave') };
  // The goods of a pre-sale go on at the prices of an ordinary sale.
  const endedPreSale = sale.mode;
  Object.assign(sale, { mode: 'goods', preSalesActivity: null });
  release(sale, combinedRelease, null);
  return { ...customer, sale: { ...whatOutlives(sale, 'leavePreSale'), endedPreSale } };
}

/** Puts a kept sale back, with its member and the prices that he had. What he owns by now is asked for. */
export function putBack(sale: Sale, { goodsMember, proved, sale: content }: KeptSale): void {
  setMsMember(goodsMember, { proved, keepsPrices: true });
  replaceSale(sale, content);
}

/** What became of the kept sale in the sales records meanwhile. */
function fateOf({ stage, preSalesOrder }: KeptSale['sale']): ReturnType<typeof fateInRecords> {
  // The pre-sale order may have been paid in the records, as another sale.
  if (preSalesOrder && endedInRecords.get(preSalesOrder.id) === 'paid') return { end: 'paid' };
  return stage ? fateInRecords(kindOf(stage.sale), stage.document.saved?.salesNo ?? '') : null;
}

/**
 * A sale that was paid in the records has gone with its customer; the goods of a cancelled one are sold anew. A payment
 * that was begun there goes on only there: here the customer would pay once more.
 */
function asEnded(kept: KeptSale, fate = fateOf(kept.sale)): KeptSale {
  if (fate?.end === 'paid' || fate?.end === 'open') return newKeptSale();
  return fate?.end === 'cancelled' ? { ...kept, sale: { ...kept.sale, stage: null } } : kept;
}

const keptSale = (): KeptSale => (TemporaryData.unfinishedSale as KeptSale | null) ?? newKeptSale();

export function restoreSale(sale: Sale): void {
  const kept = keptSale();
  const fate = fateOf(kept.sale);
  if (fate?.end === 'open') warn(fate.text);
  // A sale that was ended or taken up in the records isn't completed here.
  if (fate && kept.sale.stage) fileGrants(kept.sale.stage);
  putBack(sale, asEnded(kept, fate));
  tellEndedPreSale(sale);
}

/** The pre-sale order that waits in the cart while another screen is shown. */
export const orderInCart = (): string | undefined => asEnded(keptSale()).sale.preSalesOrder?.id;
