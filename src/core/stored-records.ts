/** Records in the browser's storage, as JSON texts; the session's unless said otherwise. */
interface StoredRecord {
  type?: 'localStorage' | 'sessionStorage';
  name: string;
  data: unknown;
}

/** Without data, what was stored before stays. `readStoredJson` reads it again. */
export function saveData({ type = 'sessionStorage', name, data }: StoredRecord): void {
  if (data) globalThis[type].setItem(name, JSON.stringify(data));
}
