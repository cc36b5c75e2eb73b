/**
 * Payments and refunds that the provider was asked for and the store may not hold yet. Each list is a file of its
 * own, read and written whole at every step: nothing is kept in memory, so a crash loses nothing.
 */
import { host } from '@/core/host';

export interface JournalEntry {
  /** The document that is paid. */
  salesNo: string;
  /** The provider's number, by which the payment is asked for later; empty until he has confirmed it. */
  trxId: string;
  /** The channel's number. */
  transNo: string;
}

export interface PaymentJournal {
  /** Whether one more entry will reach the disk. Asked before money moves. */
  hasRoom(): boolean;
  /** On the disk when this returns. A confirmed payment takes the place of the one that was asked for. */
  add(entry: JournalEntry): void;
  /** Takes out the first entry of a document that the store holds now. */
  remove(salesNo: string): void;
  /** The provider's number of the document's last payment; empty without one. */
  lastTrxId(salesNo: string): string;
  entries(): JournalEntry[];
}

const spareRoom = ' '.repeat(4096);

export function paymentJournal(fileName: string): PaymentJournal {
  return {
    hasRoom: () => {
      try {
        const text = JSON.stringify(read(fileName));
        // Tried with more room than an entry takes, which is then given back.
        for (const tried of [text + spareRoom, text]) host().writeConfigFile(fileName, tried);
        return true;
      } catch (failure) {
        console.error(`${fileName}: `, failure);
        return false;
      }
    },
    add: (entry) =>
      change(fileName, (entries) => [
        ...entries.filter(({ salesNo, trxId }) => salesNo !== entry.salesNo || trxId),
        entry,
      ]),
    remove: (salesNo) =>
      change(fileName, (entries) => {
        const place = entries.findIndex((entry) => entry.salesNo === salesNo);
        return place < 0 ? entries : entries.toSpliced(place, 1);
      }),
    lastTrxId: (salesNo) => entriesOf(fileName).findLast((entry) => entry.salesNo === salesNo)?.trxId ?? '',
    entries: () => entriesOf(fileName),
  };
}

export const posOnlinePayDataEnv = 'posOnlinePayData.json';

export const onlinePayJournal = paymentJournal(posOnlinePayDataEnv);

function entriesOf(fileName: string): JournalEntry[] {
  try {
    return read(fileName);
  } catch (failure) {
    console.error(`${fileName}: `, failure);
    return [];
  }
}

/** Money that was taken is booked even when the journal can't be written any more. */
function change(fileName: string, step: (entries: JournalEntry[]) => JournalEntry[]): void {
  try {
    const entries = read(fileName);
    const changed = step(entries);
    if (changed !== entries) host().writeConfigFile(fileName, JSON.stringify(changed));
  } catch (failure) {
    console.error(`${fileName}: `, failure);
  }
}

/** A list that can't be read is kept under a dated name, so that the next one is never written over it. */
function read(fileName: string): JournalEntry[] {
  let text: string | null;
  try {
    text = host().readConfigFile(fileName);
  } catch (failure) {
    console.error(`${fileName}: `, failure);
    host().setAsideConfigFile(fileName);
    return [];
  }
  return text ? (entriesIn(text) ?? rescue(fileName)) : [];
}

/** A write that ended before the new text took its place has left it, perhaps whole, beside the damaged one. */
function rescue(fileName: string): JournalEntry[] {
  const beside = host().readConfigFile(`${fileName}.new`) ?? '';
  const entries = entriesIn(beside);
  host().setAsideConfigFile(fileName);
  if (entries) host().writeConfigFile(fileName, beside);
  return entries ?? [];
}

function entriesIn(text: string): JournalEntry[] | null {
  try {
    const list = JSON.parse(text);
    return Array.isArray(list) ? list : null;
  } catch {
    return null;
  }
}
