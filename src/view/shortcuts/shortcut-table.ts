/** The table of quick keys as somebody changes it: rows from the table, and the table from the rows. */
import {
  fixedShortcuts,
  functionKey,
  type KeySet,
  keySets,
  keySetsOf,
  type Shortcut,
  type ShortcutEntry,
} from '@/core/screen/shortcuts';

/** A function whose key can be changed. */
export interface KeyRow {
  entry: ShortcutEntry;
  /** Its key in the table, empty for none. */
  stored: string;
  shortKey: string;
}

/** Functions without a name in menus keep their keys, and so do those that the shop hasn't switched on. */
export const rowsOf = (table: Shortcut[], isOn: (functionSwitch: string) => boolean): KeyRow[] =>
  table
    .filter(({ entry }) => entry.as && (!entry.perm || isOn(entry.perm)))
    .map(({ keyCap, entry }) => ({ entry, stored: keyCap, shortKey: keyCap }));

/** Where a function is found. */
export function screenOf({ ctrl, screen }: ShortcutEntry): string {
  const many = keySets.paySaleData;
  const names = [ctrl || 'collect'].flat().map((keySet) => keySets[keySet as KeySet] ?? many);
  return screen ?? (names.length > 2 || names.includes(many) ? many : names.join('、'));
}

/** What else the function can be called by on the same screen. */
export function otherKeysOf(row: KeyRow, rows: KeyRow[]): string[] {
  const keySets = keySetsOf(row);
  const others = rows.filter(
    ({ entry, shortKey }) =>
      shortKey !== row.shortKey &&
      functionKey(entry) === functionKey(row.entry) &&
      keySetsOf({ entry }).some((keySet) => keySets.includes(keySet)),
  );
  return [...new Set(others.map(({ shortKey }) => shortKey))].filter(Boolean);
}

/** Entries under a common key, in their order; one without a key stands by itself. */
function groupsOf(table: Shortcut[]): Shortcut[][] {
  const groups = new Map<string | Shortcut, Shortcut[]>();
  for (const shortcut of table) {
    const key = shortcut.keyCap || shortcut;
    groups.set(key, [...(groups.get(key) ?? []), shortcut]);
  }
  return [...groups.values()];
}

/** A key that the function has beside its own, since its group stands under both. */
const isOther = (key: string, { entry, stored }: KeyRow, table: Shortcut[]): boolean =>
  key !== stored &&
  table.some((other) => other.keyCap === key && functionKey(other.entry) === functionKey(entry));

type StoredTable = Record<string, Record<string, ShortcutEntry & { shortKey?: string }>>;

/**
 * What stands in `shortcut.json`. Functions that share a key move together: a row with a new key takes all of them
 * along, and they keep the old key as long as one row has it. Where they have the new key already, they only give up
 * the old one. Functions without a key aren't written.
 */
export function tableOf(table: Shortcut[], rows: KeyRow[]): StoredTable {
  const stored: StoredTable = {};
  for (const group of groupsOf(table)) {
    const own = rows.filter(({ entry }) => group.some((shortcut) => shortcut.entry === entry));
    if (own.some((row) => isOther(row.shortKey, row, table))) continue;
    const keys = new Set(own.map(({ shortKey }) => shortKey));
    if (own.length === 0 || group.some(({ entry }) => !entry.as)) keys.add(group[0]!.keyCap);
    for (const key of keys) {
      if (!key) continue;
      const entries = stored[key.toLowerCase()] ?? {};
      stored[key.toLowerCase()] = entries;
      for (const { entry } of group) {
        const name = entry.name in entries ? `${entry.name}-${Object.keys(entries).length}` : entry.name;
        entries[name] = { ...entry, shortKey: key };
      }
    }
  }
  return stored;
}

/**
 * By new key: the functions that nobody has changed, but that get it because they share their key with a changed one.
 */
export function takenAlong(table: Shortcut[], rows: KeyRow[]): Map<string, string[]> {
  const taken = new Map<string, string[]>();
  for (const group of groupsOf(table)) {
    const own = rows.filter(({ entry }) => group.some((shortcut) => shortcut.entry === entry));
    for (const row of own) {
      const { shortKey, stored } = row;
      if (shortKey === stored || isOther(shortKey, row, table)) continue;
      const others = own.filter((other) => other.shortKey !== shortKey).map(({ entry }) => entry.as!);
      if (others.length > 0) taken.set(shortKey, [...new Set(others)]);
    }
  }
  return taken;
}

/** What a key does today, for everybody but the row that wants it; null when it is free. */
export function holderOf(key: string, row: KeyRow, table: Shortcut[], rows: KeyRow[]): string | null {
  if (key === row.stored || isOther(key, row, table)) return null;
  const changed = new Map(rows.map(({ entry, shortKey }) => [entry, shortKey]));
  const all = [...table, ...fixedShortcuts].map(({ keyCap, entry }) => ({
    key: changed.get(entry) ?? keyCap,
    entry,
  }));
  const holder = all.find((each) => each.key === key && each.entry !== row.entry);
  if (holder) return holder.entry.as ?? holder.entry.name;
  return key === LOCK ? 'POS锁屏' : null;
}

/** Works on every screen, over dialogs too. */
export const LOCK = 'CTRL+UP';

/**
 * What every screen needs for typing, going on and leaving, and what fields do with marked text. Some scanners end a
 * code with Ctrl+J.
 */
export const isNeeded = (key: string): boolean =>
  /^(SHIFT\+)?(.|ENTER|ESC|TAB|SPACE|BACKSPACE|UP|DOWN|LEFT|RIGHT|HOME|END)$|^CTRL\+[ACJVXYZ]$/.test(key);
