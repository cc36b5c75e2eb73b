/**
 * Online payments that were taken and that the store may not have booked yet. The file is the only memory: it is
 * read anew each time, and an entry is on the disk before anybody goes on. Trouble with the file is logged and
 * stops no payment.
 */
import { host } from '@/core/host';

export interface JournalEntry {
  /** The paid document. */
  salesNo: string;
  /** The number of the trade at the payment provider, and at the channel behind it. */
  trxId: string;
  transNo: string;
}

const journal = 'onlinePay';

export const addJournalEntry = (entry: JournalEntry): void => change((entries) => [...entries, entry]);

/** The store has booked the payment: its first entry goes. */
export const removeJournalEntry = (salesNo: string): void =>
  change((entries) => {
    const place = entries.findIndex((entry) => entry.salesNo === salesNo);
    return place < 0 ? entries : entries.toSpliced(place, 1);
  });

/** A file that can't be read now may hold payments, so it isn't written over either. */
function change(changed: (entries: JournalEntry[]) => JournalEntry[]): void {
  attempt(() => {
    const text = insist(() => host().readJournal(journal));
    const entries = listIn(text) ?? listIn(host().setAsideJournal(journal)) ?? [];
    insist(() => host().writeJournal(journal, JSON.stringify(changed(entries))));
  });
}

function attempt(step: () => void): void {
  try {
    step();
  } catch (failure) {
    console.error('在线支付记录', failure);
  }
}

/** Another program, such as a virus scanner, may hold the file for a moment. */
function insist<T>(step: () => T, attempts = 3): T {
  try {
    return step();
  } catch (failure) {
    if (attempts <= 1) throw failure;
    return insist(step, attempts - 1);
  }
}

/** Null for a damaged list. No file is an empty one. */
function listIn(text: string | null): JournalEntry[] | null {
  if (!text) return [];
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list : null;
  } catch {
    return null;
  }
}
