/** The table of quick keys: shipped with the program, changed by the shop, read once when the page loads. */
import shipped from '../../../config/shortcut.json';
import { readConfigRecord } from '../config-files';
import { isRecord } from '../is-record';
import { type KeyName, keyFromText } from './keys';

export interface ShortcutEntry {
  /** What it runs: an operation of the screen shown, the opener of a dialog, or an address. */
  id: string;
  /** The function's name, to which its conditions and its right belong. */
  name: string;
  type: 'modal' | 'fun' | 'href';
  /** What menus call it; without it the entry has its key only. */
  as?: string;
  /** The key sets in which it works; the cashier screen's "collect" when absent. */
  ctrl?: string | string[];
  param?: string[];
  /** The function switch without which nobody may change its key. */
  perm?: string;
}

export interface Shortcut {
  key: KeyName;
  /** The key as buttons and menus write it. */
  keyCap: string;
  entry: ShortcutEntry;
}

/** All entries with their keys, in the file's order. Whatever is no entry is left out. */
export function readShortcuts(table: Record<string, unknown>): Shortcut[] {
  return Object.entries(table).flatMap(([combination, group]) =>
    Object.values(isRecord(group) ? group : {})
      .filter(
        (entry): entry is ShortcutEntry & Record<string, unknown> => isRecord(entry) && Boolean(entry.id),
      )
      .map((entry) => ({ key: keyFromText(combination), keyCap: combination.toUpperCase(), entry })),
  );
}

let loaded: Shortcut[] | undefined;

function shortcuts(): Shortcut[] {
  loaded ??= readShortcuts(readConfigRecord('shortcut.json') ?? shipped);
  return loaded;
}

/** The quick keys of one key set. */
export function short(keySet: string, from = shortcuts()): Shortcut[] {
  return from.filter(({ entry }) => [entry.ctrl || 'collect'].flat().includes(keySet));
}

/** How the key of a function is written on its button: "F5", "CTRL+DEL"; nothing without a key. */
export const keyCapOf = (name: string, keySet = 'collect', from = shortcuts()): string =>
  short(keySet, from).findLast(({ entry }) => entry.name === name)?.keyCap ?? '';
