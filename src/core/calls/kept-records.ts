/** Copies of records that are to go back to the store as they came (`as-it-came.ts`), on the disk too. */
import { isRecord } from '../is-record';
import { Came, came, type Fields, type ReadRecord } from './as-it-came';

/** A deep copy, as by way of JSON, that keeps how the records came. */
export function copyOf<T>(value: T): T {
  const copy = JSON.parse(JSON.stringify(value));
  markLike(value, copy);
  return copy;
}

function markLike(value: unknown, copy: unknown): void {
  if (typeof copy !== 'object' || copy === null) return;
  const { [came]: its } = value as ReadRecord;
  if (its) (copy as ReadRecord)[came] = its;
  for (const name in copy) markLike((value as Fields)[name], (copy as Fields)[name]);
}

/** On the disk, how a record came stands under this name beside its fields. */
const KEPT = 'asItCame';

export const toKept = (value: unknown): string =>
  JSON.stringify(value, (_, each) => {
    const its = isRecord(each) && (each as ReadRecord)[came];
    if (!its) return each;
    const { said, read } = its;
    const otherwise = Object.entries(said).filter(([name, value]) => value === null || name in read);
    return { ...each, [KEPT]: { said: Object.fromEntries(otherwise), read } };
  });

export const fromKept = (text: string): unknown =>
  JSON.parse(text, (_, each) => {
    if (!isRecord(each) || !(KEPT in each)) return each;
    const { [KEPT]: kept, ...record } = each;
    const { said, read } = kept as Came;
    return Object.assign(record, { [came]: new Came(said, read) });
  });
