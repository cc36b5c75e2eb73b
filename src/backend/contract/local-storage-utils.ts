/** Texts that are too large for the page's own storage. */
export interface LocalStorageUtils {
  getItem(key: string): string | null;
  setItem(key: string, value: string): boolean;
  removeItem(key: string): boolean;
  allItems(): Record<string, string>;
  clear(): boolean;
}
