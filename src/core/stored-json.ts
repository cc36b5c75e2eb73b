/**
 * Cleans a stored JSON text before it is read: white space goes, an escaped double quote becomes an
 * apostrophe, and every other backslash goes. Blanks inside an address or a name don't print either.
 */
const transterSpecialChar = (text: string): string =>
  text.replace(/\s/g, '').replace(/\\"/g, "'").replaceAll('\\', '');

export function readStoredJson<T>(storage: Storage, name: string): T | null {
  const text = storage.getItem(name);
  return text ? (JSON.parse(transterSpecialChar(text)) as T) : null;
}
