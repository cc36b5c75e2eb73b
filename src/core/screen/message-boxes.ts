import { reactive } from 'vue';
import type { KeyName } from './key-names';

export type BoxKind = 'error' | 'warning' | 'info' | 'success';

/** How a box ended: one of its buttons, Escape, or closed by the program. */
export type BoxAnswer = 'confirm' | 'other' | 'cancel' | 'closed';

export interface BoxOptions {
  title?: string;
  text?: string;
  /** What is to be confirmed, line by line: a name and what it is. An empty name goes on with the one before. */
  facts?: [name: string, text: string][];
  /** One line that nobody may miss. */
  emphasis?: string;
  kind?: BoxKind;
  /** Caption of the main button; null shows none. Default "确定". */
  confirm?: string | null;
  /** Caption of the second button; without it there is one button only. */
  cancel?: string;
  /** Caption of a third one, where two things may be the case. */
  other?: string;
  /** The second button is chosen first: the main one throws something away, leads elsewhere, or can't be undone. */
  cancelFirst?: boolean;
  /** After the main button the box stays, busy, until the program closes it. */
  staysOpen?: boolean;
  /** Escape does not close the box. */
  noEscape?: boolean;
  /** Runs when the main button is pressed. */
  onConfirm?: () => void;
  /** It asks for what is typed in a field beneath, and leads there: what is typed under the box is its answer. */
  asksFor?: AskedText;
}

export interface AskedText {
  /** Leads into that field: whoever presses it under the box begins to type there. */
  key: KeyName;
  /** Typed before the box was confirmed. */
  typed: string;
}

export interface OpenBox extends Required<Pick<BoxOptions, 'title' | 'text' | 'kind'>> {
  readonly id: number;
  readonly options: BoxOptions;
  busy: boolean;
}

interface BoxHandle {
  /** Resolves when the box is gone, or (with `staysOpen`) at its button. */
  readonly answer: Promise<BoxAnswer>;
  close(): void;
}

/** The boxes on screen, the newest last; only the newest is shown and gets keys. */
export const messageBoxes = reactive<OpenBox[]>([]);

const endings = new Map<number, (answer: BoxAnswer) => void>();
let lastId = 0;

/** Says something at once, as `showBox` does, or keeps it for one message about several goods. */
export type Tell = (box: BoxOptions) => unknown;

export function showBox(options: BoxOptions): BoxHandle {
  const id = ++lastId;
  messageBoxes.push({
    id,
    options,
    title: options.title ?? '',
    text: options.text ?? '',
    kind: options.kind ?? 'info',
    busy: false,
  });
  const answer = new Promise<BoxAnswer>((resolve) => endings.set(id, resolve));
  for (const [text, { take }] of awaited)
    if ([options.title, options.text].some((told) => told?.includes(text))) take(answer);
  return { answer, close: () => endBox(id, 'closed') };
}

/** Texts that somebody has to read, until the box with them is gone. */
const awaited = new Map<string, { read: Promise<BoxAnswer>; take(answer: Promise<BoxAnswer>): void }>();

/**
 * For a text that the screen most often tells itself: resolves when the box with it is gone. Where none has come within a
 * second, this one does.
 */
export function toldOnce(box: BoxOptions & { text: string }): Promise<BoxAnswer> {
  const { text } = box;
  const known = awaited.get(text);
  if (known) return known.read;
  const silence = setTimeout(() => showBox(box), 1000);
  let take!: (answer: Promise<BoxAnswer>) => void;
  const read = new Promise<BoxAnswer>((resolve) => {
    take = (answer) => {
      clearTimeout(silence);
      resolve(answer);
    };
  });
  awaited.set(text, { read, take });
  read.then(() => awaited.delete(text));
  return read;
}

/** What most warnings look like. */
export const warn = (text: string, more: BoxOptions = {}) =>
  showBox({ title: '操作提示', text, kind: 'warning', ...more }).answer;

/** Asks; anything but the main button is a no. */
export const agreesTo = async (question: BoxOptions): Promise<boolean> =>
  (await showBox(question).answer) === 'confirm';

/** A button of the newest box, or Escape, was pressed. */
export function answerBox(id: number, answer: BoxAnswer): void {
  const box = messageBoxes.find((open) => open.id === id);
  if (!box || box.busy) return;
  if (answer === 'confirm' && box.options.staysOpen) {
    box.busy = true;
    endings.get(id)?.(answer);
  } else endBox(id, answer);
  if (answer === 'confirm') box.options.onConfirm?.();
}

/** Answers the open question with no. False: there is none. What only tells something stays until it is read. */
export function refuseQuestion(): boolean {
  const box = messageBoxes.at(-1);
  if (!box?.options.cancel) return false;
  answerBox(box.id, 'cancel');
  return true;
}

function endBox(id: number, answer: BoxAnswer): void {
  const place = messageBoxes.findIndex((open) => open.id === id);
  if (place < 0) return;
  messageBoxes.splice(place, 1);
  endings.get(id)?.(answer);
  endings.delete(id);
}
