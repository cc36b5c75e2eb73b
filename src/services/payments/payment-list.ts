/**
 * A list of money on its way, in a file of its own. It is read and written whole at every step: nothing is kept in
 * memory, so a crash loses nothing.
 */
import { fromKept, toKept } from '@/core/calls/kept-records';
import { maskedText } from '@/core/calls/masked-call';
import { host } from '@/core/host';

const spareRoom = ' '.repeat(4096);

/** All such files: a till that leaves its shop must have finished what they hold. */
const paymentFiles = [
  'posOnlinePayData.json',
  'posOnlinePayAttempts.json',
  'posOnlineData.json',
  'posSentOnce.json',
  'posRefundAttempts.json',
] as const;

export type PaymentFile = (typeof paymentFiles)[number];

/** The documents and accounts that it belongs to. */
export const moneyOnItsWay = (): string[] =>
  paymentFiles.flatMap((fileName) =>
    paymentList<{ name?: string; salesNo?: string; key?: string }>(fileName)
      .entries()
      .map(({ name, salesNo, key }) => name || salesNo || key || ''),
  );

export function paymentList<Entry>(fileName: PaymentFile) {
  const entries = (): Entry[] => guarded(fileName, () => read<Entry>(fileName)) ?? [];
  return {
    entries,
    /** Whether one more short entry will reach the disk. Asked before money moves. */
    hasRoom: (): boolean =>
      guarded(fileName, () => {
        // Tried with more room than an entry takes. Blanks behind a list mean nothing; the next change drops them.
        host().writeConfigFile(fileName, toKept(read(fileName)) + spareRoom);
        return true;
      }) ?? false,
    /** True once the change is on the disk. Money that was taken is booked even when nothing can be written any more. */
    change: (step: (entries: Entry[]) => Entry[]): boolean =>
      guarded(fileName, () => {
        const entries = read<Entry>(fileName);
        const changed = step(entries);
        if (changed !== entries) host().writeConfigFile(fileName, toKept(changed));
        return true;
      }) ?? false,
  };
}

/** One entry for each key, with all that is to be sent except passwords and codes. */
export function keyedList<Entry extends { key: string }>(fileName: PaymentFile) {
  const { entries, change } = paymentList<Entry>(fileName);
  const isOther = (key: string) => (entry: Entry) => entry.key !== key;
  return {
    entries,
    /** Whether it has reached the disk. */
    add: (entry: Entry): boolean =>
      change((entries) => [
        ...entries.filter(isOther(entry.key)),
        fromKept(maskedText(toKept(entry))) as Entry,
      ]),
    remove(key: string): void {
      change((entries) => (entries.every(isOther(key)) ? entries : entries.filter(isOther(key))));
    },
  };
}

function guarded<T>(fileName: string, act: () => T): T | undefined {
  try {
    return act();
  } catch (failure) {
    console.error(`${fileName}: `, failure);
    return undefined;
  }
}

/** A list that can't be read is kept under a dated name, so that the next one is never written over it. */
function read<Entry>(fileName: string): Entry[] {
  let text: string | null;
  try {
    text = host().readConfigFile(fileName);
  } catch (failure) {
    console.error(`${fileName}: `, failure);
    host().setAsideConfigFile(fileName);
    return [];
  }
  return text ? (entriesIn<Entry>(text) ?? rescue(fileName)) : [];
}

/** A write that was cut off may have left the new text, perhaps whole, beside the damaged file. */
function rescue<Entry>(fileName: string): Entry[] {
  const beside = host().readConfigFile(`${fileName}.new`) ?? '';
  const entries = entriesIn<Entry>(beside);
  host().setAsideConfigFile(fileName);
  if (entries) host().writeConfigFile(fileName, beside);
  return entries ?? [];
}

function entriesIn<Entry>(text: string): Entry[] | null {
  try {
    const list = fromKept(text);
    return Array.isArray(list) ? list : null;
  } catch {
    return null;
  }
}
