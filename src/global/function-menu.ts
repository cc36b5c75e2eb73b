import { ref } from 'vue';
import { hasOperation } from '@/core/screen/operations';
import type { Shortcut } from '@/core/screen/shortcuts';

/** The menu of all functions that the screen shown has. */
export const functionMenuOpen = ref(false);

export function loadFunctionMenu(): void {
  functionMenuOpen.value = true;
}

/** What the screen shown can do, of its keys. A function that has two keys stands there once. */
export function menuFunctions(keys: readonly Shortcut[]): Shortcut[] {
  const offered = keys.filter(
    ({ entry }) =>
      entry.as && entry.name !== 'loadFunctionMenu' && (entry.type === 'href' || hasOperation(entry.id)),
  );
  return [...new Map(offered.map((shortcut) => [shortcut.entry.name, shortcut])).values()];
}

export const MENU_COLUMNS = 5;

/** Where an arrow key leads in the menu's grid, or the same place where there is nothing. */
export function movedInMenu(place: number, by: number, count: number): number {
  const next = place + by;
  return next >= 0 && next < count ? next : place;
}
