/*
 * Keeps text by key in the storedText table, in the manner of the browser's localStorage.
 */
import type { LocalStorageUtils } from '@/backend/contract/local-storage-utils';
import type { Answering } from '../answer';
import { all, change, first } from '../database';
import type { Shop } from '../records/shop/shop';

export const localStorageUtils = ({ db }: Shop): Answering<LocalStorageUtils> => ({
  // A missing key gives null and not undefined, as localStorage does.
  getItem: (key) =>
    first<{ value: string }>(db, 'select value from storedText where key = ?', key)?.value ?? null,
  // An existing key gets the new value in place of the old one; true means that a row was written.
  setItem: (key, value) => change(db, 'insert or replace into storedText values (?, ?)', key, value) > 0,
  // True even if the key wasn't there, since the result of the delete isn't looked at.
  removeItem: (key) => {
    change(db, 'delete from storedText where key = ?', key);
    return true;
  },
  allItems: () =>
    Object.fromEntries(
      all<{ key: string; value: string }>(db, 'select * from storedText').map(({ key, value }) => [
        key,
        value,
      ]),
    ),
  clear: () => {
    change(db, 'delete from storedText');
    return true;
  },
});
