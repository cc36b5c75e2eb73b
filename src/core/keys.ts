/**
 * The one dispatcher of keys. Who gets a key is settled by layers, the first that is there taking all:
 * lock screen, message box, dialog (the newest), then the screen shown and, after it, the global keys.
 * The busy overlay swallows every key.
 */
import { busyOverlay } from './busy-overlay';

/** A key by its name, modifiers first: "f5", "ctrl+f8", "enter", "arrowup", "a". */
export type KeyName = string;

/** Returns false when the key was not used after all, so that it goes on as if nobody had asked for it. */
export type KeyHandler = (event: KeyboardEvent) => unknown;

export type KeyPlace = 'lock' | 'box' | 'dialog' | 'screen' | 'global';

export interface KeyLayer {
  place: KeyPlace;
  keys: Record<KeyName, KeyHandler>;
  /** Gets each key that the table does not hold. */
  otherKeys?: KeyHandler;
}

const layers: KeyLayer[] = [];

/** Listens to keys until the returned function is called. */
export function listenToKeys(layer: KeyLayer): () => void {
  layers.push(layer);
  return () => {
    const place = layers.indexOf(layer);
    if (place >= 0) layers.splice(place, 1);
  };
}

export function keyName(event: KeyboardEvent): KeyName {
  const held = [
    event.ctrlKey && 'ctrl',
    event.altKey && 'alt',
    event.shiftKey && event.key.length > 1 && 'shift',
  ];
  const key = event.key === ' ' ? 'space' : event.key.toLowerCase();
  return [...held.filter(Boolean), key].join('+');
}

const newest = (place: KeyPlace) => layers.findLast((layer) => layer.place === place);

function layersInTurn(): KeyLayer[] {
  const alone = newest('lock') ?? newest('box') ?? newest('dialog');
  if (alone) return [alone];
  return [newest('screen'), ...layers.filter((layer) => layer.place === 'global')].filter(
    (layer) => layer !== undefined,
  );
}

/** True while a dialog, a message box, the lock screen or the busy overlay is shown. */
export const isExitModal = (): boolean =>
  busyOverlay.shown ||
  layers.some((layer) => layer.place === 'lock' || layer.place === 'box' || layer.place === 'dialog');

export function dispatchKey(event: KeyboardEvent): void {
  // An input method is composing: these keys belong to it.
  if (event.isComposing || event.keyCode === 229) return;
  if (busyOverlay.shown) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  const name = keyName(event);
  for (const layer of layersInTurn()) {
    const handler = layer.keys[name] ?? layer.otherKeys;
    if (handler && handler(event) !== false) {
      event.preventDefault();
      event.stopPropagation();
      return;
    }
  }
}

export function startKeys(page: Document): void {
  page.addEventListener('keydown', dispatchKey, { capture: true });
}
