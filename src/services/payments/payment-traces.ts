/** All that the till has written down of a document's payment, until the store holds it or nobody has paid. */
import { paymentAttempts } from './payment-attempts';
import { onlinePayJournal } from './payment-journal';

/** Those for which a phone was charged. */
export const phoneAttempts = () =>
  paymentAttempts.entries().filter(({ payId, paysBack }) => payId !== '' && !paysBack);

/** The same, and those that the customer has paid by hand. */
export const openAttempts = () =>
  paymentAttempts
    .entries()
    .filter(({ payId, paysBack, isUnanswered }) => (payId !== '' || isUnanswered) && !paysBack);

export const paymentTraces = () => [...onlinePayJournal.entries(), ...openAttempts()];

export const tracesOf = (salesNo: string) => paymentTraces().filter((entry) => entry.salesNo === salesNo);

/** Since then a phone may be on its way to being charged for it. */
export const silentSinceOf = (salesNo: string): string | undefined =>
  tracesOf(salesNo).find(({ silentSince }) => silentSince)?.silentSince;

export function forgetPayment(salesNo: string): void {
  for (const entry of onlinePayJournal.entries())
    if (entry.salesNo === salesNo) onlinePayJournal.remove(salesNo);
  for (const { key } of openAttempts().filter((begun) => begun.salesNo === salesNo))
    paymentAttempts.remove(key);
}
