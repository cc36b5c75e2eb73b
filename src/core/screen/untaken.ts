/**
 * What the cashier has entered and nobody took. He believes that it counts, and his next Enter would confirm something
 * else: it only tells him so. Hands press three times, so neither does any Enter behind it, until he has read that.
 */
import { warnInPassing } from './passing-notice';

/** "amount": a scan has closed the payment for which it is typed, and whatever field takes it now takes it for something else. */
type Loss = 'none' | 'amount' | 'unread' | 'told';

/** So long after his last key the cashier has seen what is shown, in milliseconds. */
const timeToRead = 1000;

let loss: Loss = 'none';
/** As it was before the characters typed last: they may still turn out to be a scanned code, which finds its own way. */
let lossBeforeText: Loss = 'none';
let lastKeyAt = Number.NEGATIVE_INFINITY;
let hasRead = false;
/** Since the key now handled was pressed. */
let isNew = false;

export const noteUntaken = (): void => {
  loss = 'unread';
  isNew = true;
};

/** The payment was closed by the till: what is typed now is still meant for it. */
export const noteLateAmount = (): void => {
  loss = 'amount';
};
export const isLateAmount = (): boolean => loss === 'amount';

/** What was scanned is named: the cashier may go on before he has read that. */
export function tellUntaken(text: string): void {
  noteUntaken();
  warnInPassing(text);
}

/** A key that did something, a click or Escape: the cashier has gone on to something else. */
export const forgetUntaken = (): void => {
  loss = 'none';
};

/** A field has taken text. What follows a loss at once is most often the rest of the same text. */
export const noteTakenText = (): void => {
  if (hasRead && loss !== 'amount') forgetUntaken();
};

/** The code that ends now has found its place: the cashier has gone on, unless he reads that this one wasn't taken. */
export const noteTakenCode = (): void => {
  if (!isNew) forgetUntaken();
};

/** Sees every key before anybody handles it. `startsText`: a character behind which others may follow as a code. */
export function followEntry({ timeStamp }: KeyboardEvent, startsText: boolean, endsCode: boolean): void {
  hasRead = timeStamp - lastKeyAt >= timeToRead;
  lastKeyAt = timeStamp;
  isNew = false;
  if (startsText) lossBeforeText = loss;
  else if (endsCode) loss = lossBeforeText;
}

/** Whether an Enter by hand would confirm what its cashier doesn't mean; he then reads why it does nothing. */
export function isMisled(): boolean {
  if (loss === 'told' && hasRead) forgetUntaken();
  if (loss === 'none') return false;
  loss = 'told';
  warnInPassing('刚才的输入没有录入，请核对后再确认');
  return true;
}
