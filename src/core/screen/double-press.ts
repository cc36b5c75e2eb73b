/** A heavy hand presses twice, and means it once. */
import type { KeyName } from './key-names';
import { isBlind } from './seen';

/** Two presses of one key within so many milliseconds are a double press, and count as one. */
export const doublePress = 300;

/** Keys that confirm, close or do something. */
export const acts = /(^|\+)(enter|escape|f\d+)$/;

/** Each press takes a line away, however quickly they follow each other, but only where the one before was seen. */
export const takesAway = /(^|\+)delete$/;

/** Keys held down or pressed twice work once: a heavy hand must not confirm the next question too. */
export const worksOnce = (name: KeyName): boolean => acts.test(name) || /^ctrl\+\d$/.test(name);

/** A key whose second press may not count, or a button that was clicked. Empty for all others. */
export type Pressed = KeyName | Element;

/** The last press by hand, and its time if it was a key: double clicks are told by the browser. */
let lastPress: { what: Pressed; keyAt?: number } = { what: '' };

/**
 * Nobody has seen yet what the first half of a double press did: the second half must neither answer what is asked by
 * then nor switch back what was switched. Impatience presses once more while the page stands still.
 */
export function isPressedAgain(what: Pressed, event: Event): boolean {
  const { what: last, keyAt: lastAt } = lastPress;
  const keyAt = event.type === 'keydown' ? event.timeStamp : undefined;
  const isDouble = keyAt !== undefined && lastAt !== undefined && keyAt - lastAt < doublePress;
  const countsEach = typeof what === 'string' && takesAway.test(what);
  const isAgain = what !== '' && what === last && ((isDouble && !countsEach) || isBlind(event));
  if (!isAgain) lastPress = { what, keyAt };
  return isAgain;
}
