/**
 * The one dispatcher of keys. Who gets a key is settled by layers: the lock screen, else the message box, else the newest
 * dialog, else the screen that is shown. Keys that work `always` come before them; beside a screen its parts come first
 * and the global keys last. The busy overlay swallows every key.
 */

import { followTyping } from './at-rest';
import { busyOverlay } from './busy-overlay';
import { acts, isPressedAgain, takesAway, worksOnce } from './double-press';
import { endsWithPart } from './ends-with-part';
import { runPress } from './exceptions';
import { focusHome, hasRoom, isFigure, refuseText, takesText } from './focus';
import { type KeyName, keyName } from './key-names';
import { followScan, isFurtherEnter, keepForCart, mayBeGoods, scannedCode } from './scans';
import { isTooEarly, noteChange } from './seen';
import { followStruck } from './typed-ahead';
import { followEntry, forgetUntaken, isMisled, noteTakenCode, noteTakenText, noteUntaken } from './untaken';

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
  /** A box in which something can be typed. */
  hasField?: boolean;
  /** Gets each scanned code. Returns false for one that was typed into a field that wants it. */
  scan?: ScanHandler;
}

/** The event is the Enter that ended the code. */
export type ScanHandler = (code: string, event: KeyboardEvent) => unknown;

const layers: KeyLayer[] = [];

/** Of such layers only one takes keys at a time. */
const isExclusive = ({ place }: KeyLayer): boolean => ['lock', 'box', 'dialog', 'screen'].includes(place);

/** Listens to keys until its part of the screen goes, or the returned function is called. */
export function listenToKeys(layer: KeyLayer): () => void {
  layers.push(layer);
  if (isExclusive(layer)) noteChange();
  return endsWithPart(() => {
    const place = layers.indexOf(layer);
    if (place < 0) return;
    layers.splice(place, 1);
    if (isExclusive(layer)) noteChange();
  });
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
 * Gives a scanned code to the dialog or the screen, also where a message box or the busy overlay lies over it. What a
 * dialog has no use for waits for the cart. False: the code stays in the field that has the cursor.
 */
function handOver(code: string, event: KeyboardEvent): boolean {
  const lock = newest('lock');
  const dialog = newest('dialog');
  const onScreen = [newest('screen'), ...all('part')].find((layer) => layer?.scan);
  const { scan } = lock ?? dialog ?? onScreen ?? {};
  if (scan && runPress(() => scan(code, event)) !== false) {
    noteTakenCode();
    return true;
  }
  if (lock) return false;
  const isCovered = busyOverlay.shown || newest('box') !== undefined;
  const field = event.target as Element;
  // A code that was scanned before the dialog came up wasn't meant for it, and an article is no quantity.
  const isMeant =
    !dialog || scan !== undefined || !(isTooEarly(event) || (isFigure(field) && mayBeGoods(code)));
  const staysInField = takesText(field) && isMeant;
  if (!isCovered && staysInField) {
    noteTakenCode();
    return false;
  }
  keepForCart(code);
  return true;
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
const isPartOfAltCode = ({ key, altKey, ctrlKey, location }: KeyboardEvent): boolean =>
  altKey && !ctrlKey && location === KeyboardEvent.DOM_KEY_LOCATION_NUMPAD && /^\d$/.test(key);

let isAltCode = false;
let lastName = '';

export function dispatchKey(event: KeyboardEvent): void {
  // The browser's form filling sends keys without a name; those of an input method that composes are its own.
  if (!event.key) return;
  followTyping(event);
  if (event.isComposing || event.keyCode === 229) return;
  isAltCode = isPartOfAltCode(event);
  if (isAltCode) {
    if (!isExitModal()) typeAtHome(event.target as Element);
    return;
  }
  const name = keyName(event);
  // A character within a scanned code is typing, even where a key of that name does something.
  const scanned = followScan(event);
  const code = scannedCode();
  const isText = name.length === 1;
  followEntry(event, isText && !scanned, code !== '');
  followStruck(event, name, code, busyOverlay.shown);
  const isTaken = isFurtherEnter() || (code !== '' && handOver(code, event));
  const actsByHand = code === '' && worksOnce(name);
  const isSecond = isPressedAgain(actsByHand || takesAway.test(name) ? name : '', event);
  // Pressed again out of impatience, a key asks for nothing more.
  if (busyOverlay.shown && (isText || (functionKey.test(name) && name !== lastName))) noteUntaken();
  const endsText = name === 'enter' && lastName.length === 1 && takesText(event.target as Element);
  lastName = name;
  const isDropped = isTaken || busyOverlay.shown || isSecond || (actsByHand && event.repeat);
  const isRefused = !isDropped && name === 'enter' && code === '' && isMisled();
  if (isRefused) refuseText(event.target as Element);
  if (isDropped || isRefused) {
    take(event);
    return;
  }
  // On a screen that has just opened, the Enter behind a typed text looks that up and does nothing else.
  const isMeant = holder()?.takesEarly || (endsText && holder()?.place === 'screen');
  const isEarly = actsByHand && acts.test(name) && isTooEarly(event) && !isMeant;
  for (const layer of layersInTurn()) {
    const handler = (scanned || isEarly ? undefined : layer.keys[name]) ?? layer.otherKeys;
    // A key that has failed was used all the same: the browser must not do something of its own with it.
    if (handler && runPress(() => handler(event)) !== false) {
      forgetUntaken();
      take(event);
      return;
    }
  }
  // Nothing reaches what lies under a box, and a button or a field would take an early key by itself.
  const box = newest('box');
  const isInBox = box?.hasField && takesText(event.target as Element) && !functionKey.test(name);
  const isUnderBox = box !== undefined && !isInBox;
  if (isUnderBox || isEarly) take(event);
  else if (browserKeys.test(name)) event.preventDefault();
  if (isUnderBox && (isText || functionKey.test(name))) noteUntaken();
  else if (isText) followText(event.target as Element);
  else if (name.startsWith('arrow')) forgetUntaken();
}

const functionKey = /(^|\+)f\d+$/;

/** What is typed while no field takes it goes into the screen's main field, its first character included. */
function followText(focused: Element): void {
  if (!isExitModal()) typeAtHome(focused);
  if (hasRoom(takesText(focused) ? focused : document.activeElement)) noteTakenText();
  else noteUntaken();
}

function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

function typeAtHome(focused: Element): void {
  if (!takesText(focused)) focusHome();
}

/** A character that was typed by its number belongs to a scanned code like any other. */
function followAltCode(event: KeyboardEvent): void {
  if (!isAltCode) return;
  isAltCode = false;
  followScan(event);
  if (busyOverlay.shown) take(event);
}

export function startKeys(page: Document): void {
  page.addEventListener('keydown', dispatchKey, { capture: true });
  page.addEventListener('keypress', followAltCode, { capture: true });
  page.addEventListener('mousedown', forgetUntaken, { capture: true });
}
