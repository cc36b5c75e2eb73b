/** All that the till has noted of a document's payment, until the store holds it or it is clear that nobody has paid. */
import { paymentAttempts } from './payment-attempts';
import { onlinePayJournal } from './payment-journal';

/** Attempts for which a phone was charged. */
export const phoneAttempts = () =>
  paymentAttempts.entries().filter(({ payId, paysBack }) => payId !== '' && !paysBack);

/** These, and what was paid by hand while the store hasn't said whether it has it. */
export const openAttempts = () =>
  paymentAttempts
    .entries()
    .filter(({ payId, paysBack, isUnanswered }) => (payId !== '' || isUnanswered) && !paysBack);

export const paymentTraces = () => [...onlinePayJournal.entries(), ...openAttempts()];

export const tracesOf = (salesNo: string) => paymentTraces().filter((entry) => entry.salesNo === salesNo);

/** Since when the provider may be about to charge a phone for it. */
export const silentSinceOf = (salesNo: string): string | undefined =>
  tracesOf(salesNo).find(({ silentSince }) => silentSince)?.silentSince;

export function forgetPayment(salesNo: string): void {
  for (const entry of onlinePayJournal.entries())
    if (entry.salesNo === salesNo) onlinePayJournal.remove(salesNo);
  for (const { key } of openAttempts().filter((begun) => begun.salesNo === salesNo))
    paymentAttempts.remove(key);
}
