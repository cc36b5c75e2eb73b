/**
 * What the store couldn't recognise if it came a second time, because no request id goes along: points, uses of a card,
 * memberships given back. After no answer the till looks what became of it before anything is sent again or handed out.
 */
import type { Answer } from '@/core/calls/backend';
import { keyedList } from './payments/payment-list';

export interface SentOnce<Sent, Told = unknown> {
  /** What it hangs on, a card or a sale: one at a time for each. */
  key: string;
  send(sent: Sent): Answer<Told>;
  /** Whether the store has it; null: that can't be read. */
  look(sent: Sent): boolean | null;
  /** Where cash leaves the drawer: on the disk until its end is known, and there for this screen after a restart. */
  keepsFor?: string;
}

/** How a press ended. Whatever follows is made of `sent`: it may be what an earlier press had sent. */
export type SentEnd<Sent, Told = unknown> =
  /** Without `data` the till has found it by itself. */
  | { end: 'done'; sent: Sent; data: Told | null }
  | Extract<Answer<unknown>, { end: 'refused' }>
  /** No answer came, and the store hasn't got it: the next press looks once more and sends. */
  | { end: 'missing'; info: string }
  /** Nobody knows yet: neither goods nor cash may leave, and the next press only looks. */
  | { end: 'unknown'; info: string };

interface Unanswered<Sent = unknown> {
  key: string;
  screen?: string;
  sent: Sent;
  /** The last look has found that the store hasn't got it. */
  isMissing: boolean;
}

export const posSentOnce = 'posSentOnce.json';

const onDisk = keyedList<Unanswered>(posSentOnce);
/** Forgotten when the till ends. */
export const unanswered = new Map<string, Unanswered>();

const missing = '没有收到门店系统的答复。已核对：门店系统没有登记，可以再次确认。';
const unread = '没有收到门店系统的答复，可能已经登记。请勿交付商品或现金，再次确认时只核对，不会重复提交。';
const noRoom = '本机磁盘已满或不能写入，无法记录本次操作，没有提交。请先清理磁盘。';

/** What this screen has sent without learning its end, also before the till was started anew. */
export const leftUnanswered = <Sent>(screen: string): Sent[] =>
  onDisk.entries().flatMap((entry) => (entry.screen === screen ? [entry.sent as Sent] : []));

/** Nobody knows yet what became of it. */
export const isUnanswered = ({ key }: Pick<SentOnce<unknown>, 'key'>): boolean =>
  onDisk.entries().some((entry) => entry.key === key);

/** A press. Nothing is sent while it isn't known what became of the press before. */
export function sendOnce<Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent): SentEnd<Sent, Told> {
  // Only what is kept stands on the disk: for the rest no customer waits until that is read.
  const earlier = once.keepsFor ? find<Sent>(once.key) : (unanswered.get(once.key) as Unanswered<Sent>);
  if (earlier) {
    const { isMissing } = earlier;
    const end = lookFor(once, earlier);
    if (end.end !== 'missing' || !isMissing) return end;
  }
  const begun = keep(once, sent);
  if (!begun) return { end: 'refused', data: null, info: noRoom };
  const answer = once.send(begun.sent);
  if (answer.end === 'unknown') return lookFor(once, begun);
  forget(once.key);
  return answer.end === 'done' ? { end: 'done', sent: begun.sent, data: answer.data } : answer;
}

/** Nobody wants any more what was last found missing. It may have come late: then it is done all the same. */
export function giveUp<Sent, Told>(once: SentOnce<Sent, Told>): SentEnd<Sent, Told> | null {
  const earlier = find<Sent>(once.key);
  const end = earlier ? lookFor(once, earlier) : null;
  if (end?.end === 'missing') forget(once.key);
  return end;
}

function lookFor<Sent, Told>(once: SentOnce<Sent, Told>, earlier: Unanswered<Sent>): SentEnd<Sent, Told> {
  const has = once.look(earlier.sent);
  earlier.isMissing = has === false;
  if (has === null) return { end: 'unknown', info: unread };
  if (!has) return { end: 'missing', info: missing };
  forget(once.key);
  return { end: 'done', sent: earlier.sent, data: null };
}

function find<Sent>(key: string): Unanswered<Sent> | undefined {
  const left = unanswered.get(key) ?? onDisk.entries().find((entry) => entry.key === key);
  if (left) unanswered.set(key, left);
  return left as Unanswered<Sent> | undefined;
}

/** As it was sent, whatever the screen changes later. Null: it has to stand on the disk and can't. */
function keep<Sent>({ key, keepsFor }: SentOnce<Sent>, sent: Sent): Unanswered<Sent> | null {
  const begun = { key, screen: keepsFor, sent: JSON.parse(JSON.stringify(sent)) as Sent, isMissing: false };
  if (keepsFor && !onDisk.add(begun)) return null;
  unanswered.set(key, begun);
  return begun;
}

/** Its end is known from elsewhere: the next press sends anew. */
export function forget(key: string): void {
  if (find(key)?.screen) onDisk.remove(key);
  unanswered.delete(key);
}
