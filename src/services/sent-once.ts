/**
 * What goes to the store and can't be taken back: points, uses of a card, goods that change hands, memberships given
 * back. Each submission has a name, under which the page's host keeps its answer, however late it comes. After silence the
 * next press learns what became of it: from that answer, from the store's own records, or from the cashier who reads them.
 * Until then it stands on the disk, and nothing else is done with the same card or order.
 */
import dayjs from 'dayjs';
import { shallowReactive } from 'vue';
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { type Answer, fateOf, type Named, refusalIn } from '@/core/calls/backend';
import { copyOf } from '@/core/calls/kept-records';
import { readConfigRecord, writeConfigRecord } from '@/core/config-files';
import { dateTimeNow, momentOf, shortMomentOf } from '@/core/dates';
import { host } from '@/core/host';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { keyedList } from './payments/payment-list';
import { newRequestId } from './request-id';

/** One kind of submission. One record serves them all, so what was sent can be finished after a restart too. */
export interface SentOnce<Sent, Told = unknown> {
  /** Its name on the disk. */
  kind: string;
  /** The address of the screen where it is sent, and finished. */
  screen: string;
  /** The card or sale that it is about: for each, one submission at a time. */
  keyOf(sent: Sent): string;
  /** What the cashier calls it, with its amount: "积分兑换 奶粉 ×2 陈静". With the same key, the same name is the same thing. */
  nameOf(sent: Sent): string;
  /** Tells two submissions of the same name apart, where a readable name can't hold everything. */
  thingOf?(sent: Sent): string;
  /** `named` goes with the one call that can't be taken back; its `submission` is the request id, where one is wanted. */
  send(sent: Sent, named: Required<Named>): Answer<Told> | Promise<Answer<Told>>;
  /** Two calls with one request id are the same to the store: after silence it goes out again as it was. */
  hasRequestId?: true;
  /** Whether a refusal leaves open if anything was done, such as that of a dead network. */
  saysNothing?(refusal: unknown): boolean;
  /** What the store's own records say of it. Null: they can't be read. */
  look?(sent: Sent, trail: Trail): Seen<Told, Sent> | null;
  /** What has become of the record that an answer names, for the answer may be an old one. Null: it can't be read. */
  lookAt?(sent: Sent, told: Told): Seen<Told, Sent> | null;
  /** Records that exist before it is sent, where its own record would look just like them. */
  before?(sent: Sent): string[];
  /** The number of its record, where the answer names it. */
  recordIn?(told: Told): string | undefined;
  /** Whether the answer brings the data that the screen reads. Left out where it reads none. */
  isWhole?(told: Told | null, info: string): boolean;
  /** What the cashier reads when a “success” lacks data that the screen can't do without. Left out where it can. */
  lacksData?: string | ((sent: Sent) => string | undefined);
  /** Tells by an answer's data that the store has it but isn't through with it: neither done nor refused. */
  isPending?(data: unknown): boolean;
  /** Prints the customer's slip and the like, where its success becomes known at another press or after a restart. */
  finish(sent: Sent, told: Told | null): void;
  /** Tells the cashier that it is done, where only the answer says what was done. */
  doneText?(sent: Sent, told: Told | null): string;
  /** What the cashier still has to do after its success, such as pay out cash. */
  toDo?(sent: Sent): string;
  /** What the cashier has taken for it, "现金 6.00": he gives that back when the store has no record of it. */
  taken?(sent: Sent): string;
}

/** What tells a submission's own record from others, besides number, amount and kind. */
export interface Trail {
  /** No record of it is older: the clocks of till and store differ by minutes. */
  since: string;
  /** Records that belong to other submissions. */
  others: readonly string[];
}

/** Records that may belong to a submission, where only the cashier can say which of them do. */
interface Candidates<Told, Sent> {
  lists: [name: string, text: string][][];
  /** What the submission has come to, if the records at these places belong to it. */
  seen(places: number[]): Seen<Told, Sent>;
}

export interface Seen<Told, Sent = never> {
  /** Null: the records don't tell. */
  has: boolean | null;
  /** The number of the record that proves this submission, and no other. */
  record?: string;
  /** What the answer would have brought, as far as the record has it. */
  told?: Told;
  /** What the store has, where that is less than was sent. */
  sent?: Sent;
  among?: Candidates<Told, Sent>;
  /** What the cashier reads where it was done and taken back since: the same may be done anew. */
  undone?: string;
  /** The store's own list, for a cashier who has to say himself. */
  list?: [name: string, text: string][];
}

interface Done<Sent, Told> {
  end: 'done';
  /** What the store has. */
  sent: Sent;
  /** Null: no answer brought any, for the till has found out by itself. */
  data: Told | null;
  /** What the store says to it. */
  info: string;
}

/** Not done, as far as anybody knows. `info` says so to the cashier. */
export interface NotDone {
  /**
   * missing: the store hasn't got it, and the next press sends it. unknown: neither goods nor cash may leave. earlier:
   * something else that had no answer is done, and this wasn't sent. pending: the store isn't through with it.
   */
  end: 'refused' | 'missing' | 'unknown' | 'earlier' | 'pending';
  info: string;
  /** The data that came with a refusal, or that say how far a pending one is. */
  data?: unknown;
  /** The cashier was asked, and has put it off himself. */
  isPutOff?: true;
}

export type SentEnd<Sent, Told = unknown> = Done<Sent, Told> | NotDone;

/** What went out, wherever the till keeps it until its end is known. */
export interface Submitted<Sent = unknown> {
  name: string;
  /** When it went out first. */
  date: string;
  submission: string;
  /** As it was sent, whatever the screen changes later. */
  sent: Sent;
  others: string[];
  /** It had gone out before without an answer, so a refusal may only mean that the store has it already. */
  isRepeated?: true;
  /** When it last went out without an answer. Missing where each time was answered. */
  silentSince?: string;
  /** What the store said while it had the submission but wasn't through with it. */
  told?: string;
  /** The data that came with `told`. */
  toldData?: unknown;
}

export interface Unanswered<Sent = unknown> extends Submitted<Sent> {
  key: string;
  kind: string;
  screen: string;
  /** It has turned out to be done. */
  isDone?: true;
}

/** What has to be known of a submission to read its answers. */
export type Answered<Sent, Told = unknown> = Pick<
  SentOnce<Sent, Told>,
  | 'send'
  | 'hasRequestId'
  | 'saysNothing'
  | 'look'
  | 'lookAt'
  | 'recordIn'
  | 'isWhole'
  | 'lacksData'
  | 'isPending'
>;

const posSentOnce = 'posSentOnce.json';

const onDisk = keyedList<Unanswered>(posSentOnce);

/** What was sent and not answered. On the disk it stands from the press on. */
export const unanswered = shallowReactive<Unanswered[]>([]);

/** At the start of the page. */
export function readUnanswered(): void {
  unanswered.splice(0, unanswered.length, ...onDisk.entries());
  missing.clear();
  clearedUp.clear();
  const { proven: before } = readConfigRecord(posProven) ?? {};
  proven.splice(0, proven.length, ...(Array.isArray(before) ? before : []));
}

/** Submissions of which the store had no record. They may still arrive, so the next press looks once more. */
const missing = shallowReactive(new Set<string>());

/**
 * Those that were forgotten since, by their keys. The same, entered anew, is still told by what was known at the first try,
 * as long as that may arrive: later a record like it stands for another wish.
 */
const clearedUp = new Map<string, Unanswered>();
const minutesLate = 30;

export const isMissing = ({ submission }: Submitted): boolean => missing.has(submission);

/** What the cashier has to know of something that he has sent and that has no end yet. */
export function toldOf(begun: Unanswered): string {
  const { told } = begun;
  if (isMissing(begun)) return '门店系统没有登记，可以再次办理';
  return `${told || '没有收到答复'}，请勿重复办理`;
}

/** Records of submissions that are over. On the disk too: the first after a restart may be just like the last before it. */
const proven: string[] = [];
const mostProven = 200;
const posProven = 'posProven.json';

export const othersNow = (): string[] => [...proven];

export const unansweredOf = <Sent, Told>({ kind }: SentOnce<Sent, Told>): Unanswered<Sent>[] =>
  unanswered.filter((each): each is Unanswered<Sent> => each.kind === kind);

const keyOf = <Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent) => `${once.kind} ${once.keyOf(sent)}`;

const MINUTES_APART = 10;
const noRoom = '本机磁盘已满或不能写入，无法记录本次操作，没有提交。请先清理磁盘。';
const texts = {
  missing: '没有收到门店系统的答复。已核对：门店系统没有登记，可以再次确认。',
  running: '门店系统仍在处理，请勿重复办理，也不要交付商品或现金。可以先接待其他顾客，稍后再次确认。',
  pending: '已经提交，尚未确认',
  atWork: '门店系统可能仍在处理，最好稍后再核对。',
};

/** `heard`: what the store has said. `left`: for so many seconds nobody can say whether it was done. */
function openText(heard = '', left = 0): string {
  const known = heard ? `${heard}，但` : '没有收到门店系统的答复，';
  return `${known}可能已经登记。请勿交付商品或现金，${later(left)}再次确认时先核对，不会重复提交。`;
}

const later = (seconds: number): string => (seconds > 0 ? `约${Math.ceil(seconds / 10) * 10}秒后` : '');

/** Sends what the cashier has pressed for, once it is known what became of the press before. */
export async function sendOnce<Sent, Told>(
  once: SentOnce<Sent, Told>,
  sent: Sent,
): Promise<SentEnd<Sent, Told>> {
  const earlier = await endOfEarlier(once, sent);
  if (earlier) return earlier;
  const begun = keep(once, sent);
  if (!begun) return { end: 'refused', info: noRoom };
  return remember(begun, await send(once, begun));
}

/** An earlier submission for the same card or sale that has no end yet, or of which the store had no record. */
const earlierOf = <Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent): Unanswered<Sent> | undefined => {
  const key = keyOf(once, sent);
  return unansweredOf(once).find((each) => each.key === key);
};

const isSameThing = <Sent, Told>(once: SentOnce<Sent, Told>, earlier: Unanswered<Sent>, sent: Sent) =>
  earlier.name === once.nameOf(sent) && once.thingOf?.(earlier.sent) === once.thingOf?.(sent);

/** The same was sent before and not found. It may still arrive: then its record proves the next try too. */
export function triedBefore<Sent, Told>(
  once: SentOnce<Sent, Told>,
  sent: Sent,
): Unanswered<Sent> | undefined {
  const cleared = clearedUp.get(keyOf(once, sent)) as Unanswered<Sent> | undefined;
  const isLate = cleared && dayjs().diff(cleared.date, 'minute') > minutesLate;
  const earlier = earlierOf(once, sent) ?? (isLate ? undefined : cleared);
  return earlier && isSameThing(once, earlier, sent) ? earlier : undefined;
}

/** What this press comes to because of an earlier one. Null: nothing stands against sending it. */
export async function endOfEarlier<Sent, Told>(
  once: SentOnce<Sent, Told>,
  sent: Sent,
): Promise<SentEnd<Sent, Told> | null> {
  const earlier = earlierOf(once, sent);
  if (!earlier) return null;
  const wasMissing = isMissing(earlier);
  const isSame = isSameThing(once, earlier, sent);
  const repeats = () => onDisk.add(earlier);
  const end = remember(earlier, await whatBecameOf(once, earlier, repeats, isSame));
  if (end.end === 'done' && !isSame) {
    once.finish(end.sent, end.data);
    const toDo = once.toDo?.(end.sent) ?? '';
    return {
      end: 'earlier',
      info: `“${earlier.name}”已经办理成功。${toDo}本次操作还没有提交，请核对后再次确认。`,
    };
  }
  const goesOn = end.end === 'missing' ? wasMissing : end.end === 'refused' && !isSame;
  return goesOn ? null : end;
}

/** Asks what became of a submission before something else is done. A success gets finished, an unknown end stays open. */
export async function lookBack<Sent, Told>(
  once: SentOnce<Sent, Told>,
  begun: Unanswered<Sent>,
): Promise<SentEnd<Sent, Told>> {
  const end = remember(begun, await whatBecameOf(once, begun, () => onDisk.add(begun), false));
  if (end.end === 'done') once.finish(end.sent, end.data);
  return end;
}

/** The cashier asks what became of a submission, and wants nothing else. Whatever the store hasn't got is forgotten. */
export async function clearUp<Sent, Told>(
  once: SentOnce<Sent, Told>,
  begun: Unanswered<Sent>,
): Promise<SentEnd<Sent, Told>> {
  const end = await lookBack(once, begun);
  if (end.end !== 'missing') return end;
  forget(begun);
  clearedUp.set(begun.key, begun);
  const taken = once.taken?.(begun.sent);
  const toDo = taken ? `请把收到的“${taken}”退还顾客，或重新办理。` : '需要时请重新办理。';
  return { ...end, info: `已核对：门店系统没有登记“${begun.name}”。${toDo}` };
}

/**
 * Finds out what became of a submission without an answer. `repeats` runs right before the same goes out once more.
 * `isWanted`: the cashier has pressed for it again; otherwise he may have given it up, and it is looked for first.
 */
export async function whatBecameOf<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  repeats: () => void,
  isWanted = true,
): Promise<SentEnd<Sent, Told>> {
  if (begun.toldData) return byNow(once, begun, pending(begun.toldData, begun.told));
  const fate = fateOf<Told>(begun.submission);
  // An answer ends the silence, but not that of an earlier attempt: the store may still be at work on that.
  if (!begun.isRepeated && !isSilence(once, fate)) begun.silentSince = undefined;
  if (fate?.end === 'done' || (fate?.end === 'refused' && isClear(once, begun, fate))) {
    const end = readAnswer(once, begun, fate);
    // A “success” without its data won't get them later: it is sent anew, or the cashier reads the store's list.
    const isOpen = end.end === 'unknown' || (end.end === 'missing' && once.hasRequestId);
    if (!isOpen) return byNow(once, begun, end);
  }
  if (once.hasRequestId && isWanted) return sendAgain(once, begun, repeats);
  const isRunning = fate?.end === 'running';
  const left = workLeft(begun, fate);
  if (isRunning && left > 0) return unknown(texts.running);
  const seen = lookFor(once, begun);
  if (seen?.has) return found(once, begun, seen);
  // The store may still be at work: the cashier is asked now only if a record may be the submission's own.
  if (left > 0 && seen?.has !== null)
    return unknown(openText(fate?.end === 'unknown' ? fate.info : '', left));
  if (seen?.has === false && !isRunning) return notFound(fate?.end === 'unknown' ? fate.info : '');
  // What the store had no record of isn't sent again: the cashier wants something else now.
  if (once.hasRequestId && !isMissing(begun)) return sendAgain(once, begun, repeats);
  return askCashier(once, begun, seen, isRunning || left > 0 ? texts.atWork : '', left);
}

/** An answer may be read long after it came: by now its record may have been settled or taken back. */
function byNow<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  end: SentEnd<Sent, Told>,
): SentEnd<Sent, Told> {
  const told = end.end === 'done' || end.end === 'pending' ? (end.data as Told | null) : null;
  const seen = told && once.lookAt?.(begun.sent, told);
  return seen?.has ? found(once, begun, seen) : end;
}

type Fate<Told = unknown> = ReturnType<typeof fateOf<Told>>;

/** The store may still do it: there was no answer, or one that says neither yes nor no. */
const isSilence = <Sent, Told>(once: Answered<Sent, Told>, fate: Fate): boolean =>
  fate === null ||
  'seconds' in fate ||
  fate.end === 'unknown' ||
  (fate.end === 'refused' && once.saysNothing?.(fate.data) === true);

/**
 * For so many seconds the store may still be at work, and "not there" proves nothing; a broken line counts like silence.
 * 0: whatever the store has done can be read.
 */
function workLeft({ silentSince }: Pick<Submitted, 'silentSince'>, fate: Fate = null): number {
  const ages = [
    ...(fate && 'seconds' in fate ? [fate.seconds] : []),
    // The host knows nothing of what went out before it was started.
    ...(silentSince ? [Math.abs(dayjs().diff(silentSince, 'second'))] : []),
  ];
  return Math.max(0, 2 * setting('storePatience') - Math.min(...ages));
}

/**
 * For what is sent without the host keeping its answer: tells the cashier in how long he can read what became of it. Empty:
 * he can read it now.
 */
export const knownLater = (silentSince?: string): string => later(workLeft({ silentSince }));

async function sendAgain<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  repeats: () => void,
): Promise<SentEnd<Sent, Told>> {
  const { silentSince } = begun;
  Object.assign(begun, { isRepeated: true, silentSince: dateTimeNow() });
  missing.delete(begun.submission);
  repeats();
  const { answer, end } = await tell(once, begun, silentSince);
  if (end.end !== 'unknown' || workLeft(begun, fateOf(begun.submission)) > 0) return end;
  return askCashier(once, begun, null, heardIn(begun, answer));
}

/** Sends it for the first time. */
export const send = async <Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
): Promise<SentEnd<Sent, Told>> => (await tell(once, begun)).end;

/** `silentBefore`: when it had gone out before without an answer. */
async function tell<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  silentBefore?: string,
): Promise<{ answer: Answer<Told>; end: SentEnd<Sent, Told> }> {
  const answer = await once.send(begun.sent, begun);
  const traced = answer.end === 'unknown' ? fateOf<Told>(begun.submission) : undefined;
  if (!isSilence(once, traced === undefined ? answer : traced)) begun.silentSince = silentBefore;
  return { answer, end: readAnswer(once, begun, answer, traced) };
}

/** What the store has said, which isn't the end; empty where it was silent. */
function heardIn({ isRepeated }: Submitted, answer: Answer<unknown>): string {
  const said = answer.end === 'refused' ? refusalIn(answer) : answer.end === 'unknown' && answer.info;
  return said ? `${isRepeated ? '再次提交时' : ''}门店系统回答“${said}”` : '';
}

/** Whether a refusal means that nothing was done. After silence it says nothing of what went out before. */
const isClear = <Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  { data }: { data: unknown },
): boolean => !begun.isRepeated && !once.saysNothing?.(data);

/** An answer has come, or its time is over. `traced`: what the host has kept of it, where that was looked up already. */
function readAnswer<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  answer: Answer<Told>,
  traced?: Fate<Told>,
): SentEnd<Sent, Told> {
  if (answer.end !== 'unknown' && once.isPending?.(answer.data)) return pending(answer.data, answer.info);
  const isDone = answer.end === 'done';
  if (isDone && (!once.isWhole || once.isWhole(answer.data, answer.info))) return over(once, begun, answer);
  if (answer.end === 'refused' && isClear(once, begun, answer)) return refused(answer);
  const fate = traced === undefined ? fateOf<Told>(begun.submission) : traced;
  if (answer.end === 'unknown') {
    if (fate?.end === 'running') return unknown(texts.running);
    // The answer has come just now.
    if (fate?.end === 'done' || fate?.end === 'refused') return readAnswer(once, begun, fate);
  }
  const seen = lookFor(once, begun);
  if (seen?.has) return found(once, begun, seen);
  const left = workLeft(begun, fate);
  const lacksData = typeof once.lacksData === 'function' ? once.lacksData(begun.sent) : once.lacksData;
  if (seen?.has === false && left === 0)
    return answer.end === 'refused' ? refused(answer) : notFound(isDone ? lacksData : answer.info);
  if (isDone && !lacksData && seen?.has !== false) return over(once, begun, answer);
  // What has a request id can go out again at once.
  const waits = answer.end === 'refused' || !once.hasRequestId;
  return unknown(openText(isDone ? lacksData : heardIn(begun, answer), waits ? left : 0));
}

function over<Sent, Told>(
  once: Answered<Sent, Told>,
  { sent }: Submitted<Sent>,
  { data, info }: Extract<Answer<Told>, { end: 'done' }>,
): Done<Sent, Told> {
  const record = data === null ? undefined : once.recordIn?.(data);
  if (record) belongs(record);
  return { end: 'done', sent, data, info };
}

const refused = (answer: Extract<Answer<unknown>, { end: 'refused' }>): NotDone => ({
  end: 'refused',
  info: refusalIn(answer),
  data: answer.data,
});

const unknown = (info: string): NotDone => ({ end: 'unknown', info });
/** `said`: the store's own word, which was neither yes nor no. */
const notFound = (said = ''): NotDone => ({ end: 'missing', info: said || texts.missing });
const pending = (data: unknown, info = ''): NotDone => ({
  end: 'pending',
  info: info || texts.pending,
  data,
});

/** Looks for a submission's record. Those that have proven others since it went out don't count. */
const lookFor = <Sent, Told>(once: Answered<Sent, Told>, { sent, date, others }: Submitted<Sent>) =>
  once.look?.(sent, {
    since: momentOf(dayjs(date).subtract(MINUTES_APART, 'minute')),
    others: [...others, ...proven],
  }) ?? null;

function found<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  { record, told, undone, sent = begun.sent }: Seen<Told, Sent>,
): SentEnd<Sent, Told> {
  if (once.isPending?.(told)) return pending(told);
  if (record) belongs(record);
  if (undone) return { end: 'refused', info: undone };
  return { end: 'done', sent, data: told ?? null, info: '' };
}

/** The record belongs to a submission whose end is known, so it proves no other. */
export function belongs(record: string): void {
  proven.push(record);
  proven.splice(0, proven.length - mostProven);
  attempt('已核对的单据', () => writeConfigRecord(posProven, { proven }));
}

/**
 * Neither host nor store can say what became of it. Nothing stays locked for ever, so the cashier reads the store's list and
 * decides. While the store may be at work, for `left` seconds yet, he can't say that it wasn't done.
 */
async function askCashier<Sent, Told>(
  once: Answered<Sent, Told>,
  begun: Submitted<Sent>,
  seen: Seen<Told, Sent> | null,
  told: string,
  left = 0,
): Promise<SentEnd<Sent, Told>> {
  const now = seen ?? lookFor(once, begun);
  // Its record has come just now.
  if (now?.has) return found(once, begun, now);
  const list = now?.list ?? (now?.has === false ? [] : undefined);
  const said = await showBox({
    title: begun.name,
    text: [
      `${shortMomentOf(begun.date)} 提交，没有收到答复。`,
      told,
      list ? '请对照门店系统的记录，核对是否已经登记：' : '门店系统的记录现在读不到，请向总部核实后再选择。',
    ]
      .filter(Boolean)
      .join('\n'),
    ...(list && { facts: list.length > 0 ? list : [['没有记录', '']] }),
    kind: 'warning',
    ...(left > 0 ? { confirm: '已经登记' } : { confirm: '没有登记', other: '已经登记' }),
    cancel: '稍后再核对',
    cancelFirst: true,
  }).answer;
  const putOff: NotDone = { ...unknown(openText('', left)), isPutOff: true };
  if (said === 'cancel' || said === 'closed') return putOff;
  const isThere = said === 'other' || left > 0;
  const { no, name } = app.currentUser ?? {};
  host().note(`${no} ${name}: ${isThere ? '已经登记' : '没有登记'} ${begun.name} (${begun.submission})`);
  if (!isThere) return { end: 'refused', info: '已按您的核对取消上次的提交，可以重新办理。' };
  // The cashier knows only that the store has it. How far it is stands in its record.
  const record = lookFor(once, begun);
  if (record?.has) return found(once, begun, record);
  const own = record?.among ? await ownAmong(begun.name, record.among) : (record ?? { has: true });
  return own ? found(once, begun, own) : putOff;
}

/** Several records may belong to one submission: each of its vouchers may have one. Null: the cashier can't say. */
async function ownAmong<Told, Sent>(
  title: string,
  { lists, seen }: Candidates<Told, Sent>,
): Promise<Seen<Told, Sent> | null> {
  const own: number[] = [];
  for (const [place, facts] of lists.entries()) {
    const said = await showBox({
      title,
      text: `有 ${lists.length} 条记录可能是这次提交的，可能不止一条。第 ${place + 1} 条是吗？`,
      facts,
      kind: 'warning',
      confirm: '不是',
      other: '是这一条',
      cancel: '稍后再核对',
      cancelFirst: true,
    }).answer;
    if (said === 'other') own.push(place);
    else if (said !== 'confirm') return null;
  }
  return own.length > 0 ? seen(own) : null;
}

/** Writes a submission to the disk before it goes out. Null: that failed, and it would be lost with the till. */
function keep<Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent): Unanswered<Sent> | null {
  const earlier = triedBefore(once, sent);
  const now = dateTimeNow();
  const begun: Unanswered<Sent> = {
    key: keyOf(once, sent),
    kind: once.kind,
    screen: once.screen,
    name: once.nameOf(sent),
    submission: newRequestId(),
    sent: copyOf(sent),
    ...(earlier
      ? { date: earlier.date, others: earlier.others, isRepeated: true }
      : { date: now, others: [...othersNow(), ...(once.before?.(sent) ?? [])] }),
    silentSince: now,
  };
  return onDisk.add(begun) ? begun : null;
}

/** Keeps what a dialog sends and settles by itself. It is listed like everything else only if the till dies before that. */
export function keepAside<Sent, Told>(once: SentOnce<Sent, Told>, begun: Submitted<Sent>): Unanswered {
  const { kind, screen } = once;
  const kept = copyOf<Unanswered>({ ...begun, key: keyOf(once, begun.sent), kind, screen });
  onDisk.add(kept);
  return kept;
}

export const forgetAside = <Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent): void =>
  onDisk.remove(keyOf(once, sent));

/** The cashier has left such a dialog before the end was known: what it sent is now listed like everything else. */
export function leaveOpen<Sent, Told>(once: SentOnce<Sent, Told>, left: Submitted<Sent>): void {
  const begun = keepAside(once, left);
  drop(begun);
  unanswered.push(begun);
}

function drop({ key, submission }: Unanswered): void {
  missing.delete(submission);
  const place = unanswered.findIndex((each) => each.key === key);
  if (place >= 0) unanswered.splice(place, 1);
}

/** What was done since the page was opened, in this order. */
const done: Unanswered[] = [];

/** A place to note before records are read: what is done after it isn't in them. */
export const donePlace = (): number => done.length;
export const doneSince = (place: number): readonly Unanswered[] => done.slice(place);

/** Lists what has no end yet, until it has one. */
function remember<End extends SentEnd<unknown>>(begun: Unanswered, end: End): End {
  if (end.end === 'done') {
    begun.isDone = true;
    done.push(begun);
    clearedUp.delete(begun.key);
  }
  if (end.end === 'done' || end.end === 'refused') forget(begun);
  else if (!unanswered.includes(begun)) {
    drop(begun);
    unanswered.push(begun);
  }
  if (end.end === 'missing') missing.add(begun.submission);
  if (end.end === 'pending' && !begun.told)
    onDisk.add(Object.assign(begun, { told: end.info, toldData: end.data }));
  return end;
}

export function keepChanged(begun: Unanswered): void {
  onDisk.add(begun);
}

/** Its end is known. */
export function forget(begun: Unanswered): void {
  drop(begun);
  onDisk.remove(begun.key);
}
