/**
 * Texts that are too large for the page's own storage, or must outlive a start, lie in the store backend's
 * database. Nothing here raises: a text that can't be read is empty, so callers expect that.
 */
import { LOCAL_STORAGE } from '@/backend/contract/classes';
import type { LocalStorageUtils } from '@/backend/contract/local-storage-utils';
import { decodeAnswer } from './backend';
import { type BackendArgument, bridge } from './bridge';

/** The data of a good answer; undefined otherwise, which the log tells. */
function call(method: keyof LocalStorageUtils, failed: string, ...args: BackendArgument[]): unknown {
  try {
    const answer = bridge().callSync(LOCAL_STORAGE, method, args);
    const { result, data } = decodeAnswer([LOCAL_STORAGE, method], answer ?? '');
    if (result === 'success') return data;
    console.error(failed, ...args);
  } catch (failure) {
    console.error(failed, ...args, failure);
  }
  return undefined;
}

export const localStorageH2 = {
  /** Older versions wrote to the page's own storage, which is asked when the backend has nothing. */
  getItem: (key: string): string => localStorageH2.getItem0(key) || (localStorage.getItem(key) ?? ''),

  getItem0: (key: string): string => (call('getItem', 'localStorageH2查询数据失败', key) as string) ?? '',

  setItem(key: string, value: string): void {
    call('setItem', 'localStorageH2保存数据失败', key, value);
  },

  removeItem(key: string): void {
    call('removeItem', 'localStorageH2删除数据失败', key);
    localStorage.removeItem(key);
  },

  allItems: (): Record<string, string> | '' =>
    (call('allItems', 'localStorageH2查询数据失败') as Record<string, string>) ?? '',

  clear(): void {
    call('clear', 'localStorageH2删除数据失败');
  },
};
