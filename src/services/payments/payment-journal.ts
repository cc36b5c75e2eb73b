/** Payments and refunds that the provider was asked for and the store may not hold yet. */
import type { DocumentKind } from './document-kinds';
import { type PaymentFile, paymentList } from './payment-list';

interface JournalEntry {
  /** The document that is paid. */
  salesNo: string;
  /** The provider's number, by which the payment is asked for later; empty until he has confirmed it. */
  trxId: string;
  /** The channel's number. */
  transNo: string;
  /** What was paid for, where that isn't an ordinary sale. */
  kind?: DocumentKind;
  /** When the provider was asked, as long as he hasn't answered. */
  silentSince?: string;
}

export interface PaymentJournal {
  /** Whether one more entry will reach the disk. Asked before money moves. */
  hasRoom(): boolean;
  /**
   * Writes the entry to the disk, once. A confirmed payment replaces the entry made when it was asked for, and keeps
   * its kind.
   */
  add(entry: JournalEntry): void;
  /** Takes out the first entry of a document that the store holds now. */
  remove(salesNo: string): void;
  /** The provider's number of the document's last payment; empty without one. */
  lastTrxId(salesNo: string): string;
  entries(): JournalEntry[];
}

/** An ordinary sale stands in the journal without a kind. */
const namedKind = (kind?: DocumentKind) => (kind === 'sale' ? undefined : kind);

function paymentJournal(fileName: PaymentFile): PaymentJournal {
  const { hasRoom, entries, change } = paymentList<JournalEntry>(fileName);
  return {
    hasRoom,
    entries,
    add: (entry) =>
      change((entries) => [
        ...entries.filter(
          ({ salesNo, trxId }) => salesNo !== entry.salesNo || !['', entry.trxId].includes(trxId),
        ),
        {
          ...entry,
          kind: namedKind(entry.kind ?? entries.find(({ salesNo }) => salesNo === entry.salesNo)?.kind),
        },
      ]),
    remove: (salesNo) =>
      change((entries) => {
        const place = entries.findIndex((entry) => entry.salesNo === salesNo);
        return place < 0 ? entries : entries.toSpliced(place, 1);
      }),
    lastTrxId: (salesNo) => entries().findLast((entry) => entry.salesNo === salesNo)?.trxId ?? '',
  };
}

export const posOnlinePayDataEnv = 'posOnlinePayData.json';

export const onlinePayJournal = paymentJournal(posOnlinePayDataEnv);

/** Refunds that the provider has confirmed. */
const posOnlineDataEnv = 'posOnlineData.json';

export const onlineRefundJournal = paymentJournal(posOnlineDataEnv);
