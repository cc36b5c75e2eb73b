/**
 * What the store itself has said. The till reads its records filled in (`whole-data.ts`), but what was filled in is no
 * news: it doesn't win over what was known before, and doesn't go back.
 */
import { type JsonBack, toJson } from '@/backend/contract';
import { isRecord } from '../is-record';
import { pick } from '../pick';

export type Fields = Record<string, unknown>;

/** How a record came. Its copies share this, so nothing changes it. */
export class Came {
  constructor(
    /** The record as the store has written it. */
    readonly said: Fields,
    /** What the till reads instead, where that differs; null where it reads nothing. */
    readonly read: Fields,
  ) {}

  /** Vue makes only plain records reactive, and looks for changes only in them: this name keeps it away. */
  get [Symbol.toStringTag]() {
    return 'Came';
  }
}

/** Enumerable, so that `{ ...record }` has it too. JSON leaves it out. */
export const came = Symbol('came');

export type ReadRecord = Fields & { [came]?: Came };

const whole = new Came({}, {});
const cameOf = (record: object): Came => (record as ReadRecord)[came] ?? whole;

/** The number that a text holds; null for none. */
export function numberIn(text: string): number | null {
  const number = text.trim() === '' ? Number.NaN : Number(text);
  return Number.isNaN(number) ? null : number;
}

/**
 * Whether a field was filled in: the store has said nothing of it, and the till has set nothing since. A number that
 * came as a text was said, and so was a text that came as a number.
 */
function isFilledIn(record: object, name: string): boolean {
  const { said, read } = cameOf(record);
  const value = said[name];
  const isSaid = typeof value === 'number' || (typeof value === 'string' && numberIn(value) !== null);
  return !isSaid && isAsRead((record as Fields)[name], read[name]);
}

/**
 * Lays what the store says now over what was known of a record, such as its details over its row in the list. What is
 * left out, or called empty by null, stays as it was; only for the fields in `decided` null counts too.
 */
export function withNews<Known extends object, News extends object>(
  known: Known,
  news: News,
  decided: readonly (keyof News & string)[] = [],
): Known & News {
  const [before, now] = [cameOf(known), cameOf(news)];
  const isNews = (name: string) =>
    !isFilledIn(news, name) || (known as Fields)[name] === undefined || isFilledIn(known, name);
  const taken = [...Object.keys(news).filter(isNews), ...decided.filter((name) => now.said[name] === null)];
  const over = (one: object, other: object) => ({ ...one, ...pick(other as Fields, taken) });
  return {
    ...over(known, news),
    [came]: new Came(over(before.said, now.said), over(before.read, now.read)),
  } as unknown as Known & News;
}

/** For changes that go back to the store even where they equal what was filled in, such as a 0. */
export function withSet<Row extends object, Changes extends object>(
  row: Row,
  changes: Changes,
): Row & Changes {
  const { said, read } = cameOf(row);
  const unread = Object.fromEntries(Object.keys(changes).map((name) => [name, undefined]));
  const marked = read === whole.read ? {} : { [came]: new Came(said, { ...read, ...unread }) };
  return { ...row, ...changes, ...marked };
}

/** Records of the store on their way back: as they came, and over it what the till has changed. */
export const asItCame = <T>(value: T): JsonBack<T> => toJson(back(value)) as JsonBack<T>;

function back(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(back);
  if (!isRecord(value)) return value;
  const { said, read } = cameOf(value);
  const record: Fields = {};
  for (const name in value) {
    const now = back(value[name]);
    record[name] = isAsRead(now, read[name]) ? said[name] : now;
  }
  for (const name in said)
    if (record[name] === undefined && (said[name] === null || read[name] === null)) record[name] = said[name];
  return record;
}

/** Lists and records are filled in empty. */
const isAsRead = (now: unknown, read: unknown): boolean =>
  typeof read === 'object' && read !== null ? isEmpty(now) : read !== undefined && now === read;

const isEmpty = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && Object.keys(value).length === 0;
