/** What was sent for an order and not answered is finished before anything else is done with it. */
import { computed } from 'vue';
import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import {
  clearUp,
  forget,
  isMissing,
  lookBack,
  type NotDone,
  type SentEnd,
  type SentOnce,
  sendOnce,
  toldOf,
  type Unanswered,
  unanswered,
} from '@/services/sent-once';
import type { RecordAction } from '@/view/records/record-action';

// biome-ignore lint/suspicious/noExplicitAny: each has its own.
export type Kinds = readonly SentOnce<any, any>[];

export const kindOf = (kinds: Kinds, { kind }: Unanswered) => kinds.find((each) => each.kind === kind);

/** `hangsOnIt`: what was sent belongs to the order that is shown. First comes what may have been done. */
export function unansweredAmong<Sent>(
  kinds: Kinds,
  hangsOnIt: (sent: Sent) => boolean,
): Unanswered | undefined {
  const own = unanswered.filter((each) => kindOf(kinds, each) && hangsOnIt(each.sent as Sent));
  return own.find((each) => !isMissing(each)) ?? own[0];
}

/** The one button of an order while the end of its last step isn't known. */
export const finishText = '完成上次操作';

/**
 * Sends a step of an order. Once it is done, an earlier step of which the store had no record can't be done any more:
 * that is forgotten, and holds up no key.
 */
export async function sendForOrder<Sent, Told>(
  once: SentOnce<Sent, Told>,
  sent: Sent,
): Promise<SentEnd<Sent, Told>> {
  const end = await sendOnce(once, sent);
  if (end.end !== 'done') return end;
  const isOvertaken = (each: Unanswered) =>
    isMissing(each) && each.screen === once.screen && each.key === `${each.kind} ${once.keyOf(sent)}`;
  for (const each of unanswered.filter(isOvertaken)) forget(each);
  return end;
}

/** The cashier presses for the same once more. */
export async function finishUnanswered(kinds: Kinds, before: Unanswered): Promise<void> {
  const once = kindOf(kinds, before)!;
  const end = await sendForOrder(once, before.sent);
  if (end.end !== 'done') {
    tellNotDone(end);
    return;
  }
  once.finish(end.sent, end.data);
  const text = once.doneText?.(end.sent, end.data) ?? `“${before.name}”已经办理成功`;
  const toDo = once.toDo?.(end.sent);
  if (toDo) showBox({ title: text, text: toDo, kind: 'success' });
  else tellInPassing(text);
}

/**
 * Before something new is done with a card or an order. True: the cashier has read what became of the submission before,
 * or that nobody knows yet. Where the store hasn't got it he goes on.
 */
async function seeTo(kinds: Kinds, before: Unanswered): Promise<boolean> {
  const once = kindOf(kinds, before)!;
  const end = await lookBack(once, before);
  if (end.end === 'missing') return false;
  tellCleared(once, before, end);
  return true;
}

/** Whether it was sent for this card or order. */
export const hangsOn =
  (kinds: Kinds, key: string) =>
  (each: Unanswered): boolean =>
    kindOf(kinds, each)?.keyOf(each.sent) === key;

export async function seeToUnanswered(kinds: Kinds, key: string): Promise<boolean> {
  for (const each of unanswered.filter(hangsOn(kinds, key))) if (await seeTo(kinds, each)) return true;
  return false;
}

/**
 * What can be done with the order that is shown. `finishes`: the one key that it has while nobody knows what became of
 * something that was sent for it.
 */
export function keysAfterUnanswered<Sent>(
  kinds: Kinds,
  hangsOnIt: (sent: Sent) => boolean,
  finishes: RecordAction['name'],
) {
  const before = computed(() => unansweredAmong(kinds, hangsOnIt));
  const isOpen = () => before.value !== undefined && !isMissing(before.value);
  return {
    actions: (own: () => RecordAction[]): RecordAction[] =>
      isOpen() ? [{ name: finishes, text: finishText, isMain: true }] : own(),
    async press(name: RecordAction['name'], run: () => unknown): Promise<void> {
      const earlier = before.value;
      if (!earlier) await run();
      else if (!isOpen()) {
        if (!(await seeTo(kinds, earlier))) await run();
      } else if (name === finishes) await finishUnanswered(kinds, earlier);
      else showBox({ text: `“${earlier.name}”${toldOf(earlier)}`, kind: 'warning' });
    },
  };
}

// biome-ignore lint/suspicious/noExplicitAny: each kind has its own.
export type Shows = (row: Unanswered, end: SentEnd<any, any>) => boolean;

/** `shows`: the screen says itself what became of it. */
export async function checkUnanswered(kinds: Kinds, before: Unanswered, shows?: Shows): Promise<void> {
  const once = kindOf(kinds, before)!;
  const end = await clearUp(once, before);
  if (!shows?.(before, end)) tellCleared(once, before, end);
}

function tellCleared(once: Kinds[number], { name }: Unanswered, end: SentEnd<unknown>): void {
  if ('isPutOff' in end) return;
  const isDone = end.end === 'done';
  const text = isDone ? `“${name}”已经办理成功。${once.toDo?.(end.sent) ?? ''}` : end.info;
  showBox({ title: '操作提示', text, kind: isDone ? 'success' : 'warning' });
}

/** Resolves when the cashier has read it. */
export const tellNotDone = ({ end, info }: NotDone): Promise<unknown> =>
  showBox({ title: '操作提示', text: info, kind: end === 'refused' ? 'error' : 'warning' }).answer;
