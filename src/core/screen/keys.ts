/**
 * The one dispatcher of keys. Who gets a key is settled by layers, the first that is there taking all:
 * lock screen, message box, dialog (the newest), then the screen shown and, after it, the global keys.
 * The busy overlay swallows every key.
 */

import { followTyping } from './at-rest';
import { busyOverlay } from './busy-overlay';
import { endsWithPart } from './ends-with-part';
import { runPress } from './exceptions';
import { focusHome, isField } from './focus';
import { followScan, keepForCart, scannedCode } from './scans';
import { isBlind, isTooEarly, noteChange } from './seen';

/** A key by its name, modifiers first: "f5", "ctrl+f8", "enter", "arrowup", "space", "a". */
export type KeyName = string;

/** Returns false when the key was not used after all, so that it goes on as if nobody had asked for it. */
export type KeyHandler = (event: KeyboardEvent) => unknown;

/**
 * `always` works over boxes and dialogs too, but not over the lock screen. `part` is what stands on a screen and has a
 * key of its own, which comes before the screen's.
 */
export type KeyPlace = 'lock' | 'always' | 'box' | 'dialog' | 'part' | 'screen' | 'global';

export interface KeyLayer {
  place: KeyPlace;
  /** Enter, Escape and function keys that were pressed before the cashier could see the layer don't count. */
  keys: Record<KeyName, KeyHandler>;
  /** Gets each key that the table doesn't hold, and those that came too early for it: this may still use them. */
  otherKeys?: KeyHandler;
  /** Early keys count too: cashiers press ahead here, and each key only opens what is confirmed there. */
  takesEarly?: true;
  /** Gets each scanned code. Returns false for one that was typed into a field that wants it. */
  scan?: ScanHandler;
}

/** The event is the Enter that ended the code. */
export type ScanHandler = (code: string, event: KeyboardEvent) => unknown;

/** Two presses of one key within so many milliseconds are a double press, and count as one. */
export const doublePress = 300;

const layers: KeyLayer[] = [];

/** Of such layers only one takes keys at a time. */
const takesAll = ({ place }: KeyLayer): boolean => ['lock', 'box', 'dialog', 'screen'].includes(place);

/** Listens to keys until its part of the screen goes, or the returned function is called. */
export function listenToKeys(layer: KeyLayer): () => void {
  layers.push(layer);
  if (takesAll(layer)) noteChange();
  return endsWithPart(() => {
    const place = layers.indexOf(layer);
    if (place < 0) return;
    layers.splice(place, 1);
    if (takesAll(layer)) noteChange();
  });
}

const modifiers = ['ctrl', 'alt', 'shift'];

export function keyName(event: KeyboardEvent): KeyName {
  const key = event.key === ' ' ? 'space' : event.key.toLowerCase();
  // The shift of a typed character is in the character already.
  const held = [event.ctrlKey, event.altKey, event.shiftKey && key.length > 1];
  return [...modifiers.filter((_, place) => held[place]), key].join('+');
}

const shortNames: Record<string, KeyName> = {
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
  esc: 'escape',
  del: 'delete',
  ins: 'insert',
};

/** The key that a person or a file names: "CTRL+DEL", "alt+ctrl+s", "F5". */
export function keyFromText(text: string): KeyName {
  const parts = text.toLowerCase().split('+');
  const key = parts.pop() ?? '';
  return [...modifiers.filter((modifier) => parts.includes(modifier)), shortNames[key] ?? key].join('+');
}

const writtenNames = Object.fromEntries(Object.entries(shortNames).map(([short, name]) => [name, short]));

/** The key as files and buttons write it: "CTRL+DOWN", "F5". Empty for a modifier alone. */
export function keyCapOfPress(event: KeyboardEvent): string {
  if (/^(Control|Alt|AltGraph|Shift|Meta|CapsLock)$/.test(event.key)) return '';
  const parts = keyName(event).split('+');
  const key = parts.pop()!;
  return [...(event.metaKey ? ['win'] : []), ...parts, writtenNames[key] ?? key].join('+').toUpperCase();
}

const newest = (place: KeyPlace) => layers.findLast((layer) => layer.place === place);
const all = (place: KeyPlace) => layers.filter((layer) => layer.place === place);

/** The screen, or what lies on top of it. */
const holder = () => newest('lock') ?? newest('box') ?? newest('dialog') ?? newest('screen');

function layersInTurn(): KeyLayer[] {
  const held = holder();
  if (held?.place === 'lock') return [held];
  if (held && held.place !== 'screen') return [...all('always'), held];
  return [...all('always'), ...all('part'), ...(held ? [held] : []), ...all('global')];
}

/** True while a dialog, a message box, the lock screen or the busy overlay is shown. */
export const isExitModal = (): boolean =>
  busyOverlay.shown || ['lock', 'box', 'dialog'].some((place) => newest(place as KeyPlace));

/**
 * Whose a scanned code is. A message box or the busy overlay takes none: it only lies over the dialog or the screen
 * that does. What a dialog has no use for waits for the cart. False: the code stays where it was typed.
 */
function handOver(code: string, event: KeyboardEvent): boolean {
  const lock = newest('lock');
  const dialog = newest('dialog');
  const onScreen = [newest('screen'), ...all('part')].find((layer) => layer?.scan);
  const { scan } = lock ?? dialog ?? onScreen ?? {};
  if (scan && runPress(() => scan(code, event)) !== false) return true;
  if (lock) return false;
  const isCovered = busyOverlay.shown || newest('box') !== undefined;
  // A code that was scanned before the dialog came up wasn't meant for it.
  const isTyped = !dialog || (isField(event.target as Element) && (scan !== undefined || !isTooEarly(event)));
  if (!isCovered && isTyped) return false;
  keepForCart(code);
  return true;
}

/** Keys that confirm, close or do something. */
const acts = /(^|\+)(enter|escape|f\d+)$/;

/** Each press takes a line away, however quickly they follow each other, but only where the one before was seen. */
const takesAway = /(^|\+)delete$/;

/** Keys held down or pressed twice work once: a heavy hand must not confirm the next question too. */
export const worksOnce = (name: KeyName): boolean => acts.test(name) || /^ctrl\+\d$/.test(name);

/** A key that works once, or a button without one. Empty for all others. */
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

/**
 * What a browser would do of its own with keys that nobody wanted: load the page anew, search, print, go back.
 * Some scanners end a code with ctrl+j, which would open the downloads.
 */
const browserKeys = /(^|\+)f\d+$|^ctrl\+[defghjkloprsu]$|^alt\+([a-z\d]|arrowleft|arrowright|home)$/;

/**
 * Some scanners hold Alt and type the number of each character on the keypad. Windows writes it when they let go of
 * Alt, and there is no press of its own for it.
 */
const isNumberOfCharacter = ({ key, altKey, ctrlKey, location }: KeyboardEvent): boolean =>
  altKey && !ctrlKey && location === KeyboardEvent.DOM_KEY_LOCATION_NUMPAD && /^\d$/.test(key);

let writesCharacter = false;

export function dispatchKey(event: KeyboardEvent): void {
  // The browser's form filling sends keys without a name; those of an input method that composes are its own.
  if (!event.key) return;
  followTyping(event);
  if (event.isComposing || event.keyCode === 229) return;
  writesCharacter = isNumberOfCharacter(event);
  if (writesCharacter) {
    if (!isExitModal()) typeAtHome(event.target as Element);
    return;
  }
  const name = keyName(event);
  // A character within a scanned code is typing, even where a key of that name does something.
  const scanned = followScan(event);
  const code = scannedCode();
  const isTaken = code !== '' && handOver(code, event);
  const byHand = code === '' && worksOnce(name);
  const isSecond = isPressedAgain(byHand || takesAway.test(name) ? name : '', event);
  if (isTaken || busyOverlay.shown || isSecond || (byHand && event.repeat)) {
    take(event);
    return;
  }
  const isEarly = byHand && acts.test(name) && isTooEarly(event) && !holder()?.takesEarly;
  for (const layer of layersInTurn()) {
    const handler = (scanned || isEarly ? undefined : layer.keys[name]) ?? layer.otherKeys;
    // A key that has failed was used all the same: the browser must not do something of its own with it.
    if (handler && runPress(() => handler(event)) !== false) {
      take(event);
      return;
    }
  }
  // A button or a field would take it by itself.
  if (isEarly) take(event);
  else if (browserKeys.test(name)) event.preventDefault();
  else if (name.length === 1 && !isExitModal()) typeAtHome(event.target as Element);
}

function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** What is typed while no field has the cursor goes into the screen's main field, its first character included. */
function typeAtHome(focused: Element): void {
  if (!isField(focused)) focusHome();
}

/** A character that was typed by its number belongs to a scanned code like any other. */
function writeCharacter(event: KeyboardEvent): void {
  if (!writesCharacter) return;
  writesCharacter = false;
  followScan(event);
  if (busyOverlay.shown) take(event);
}

export function startKeys(page: Document): void {
  page.addEventListener('keydown', dispatchKey, { capture: true });
  page.addEventListener('keypress', writeCharacter, { capture: true });
}
