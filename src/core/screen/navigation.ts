/** The way from screen to screen for code that belongs to none of them. */
type Open = (address: string) => Promise<unknown>;

let open: Open = () => Promise.reject(new Error('no screens to open yet'));
let isKnown = (_address: string): boolean => false;

/** The page's router takes the requests; tests put their own functions here. */
export function useNavigation(openAddress: Open, hasAddress = isKnown): void {
  open = openAddress;
  isKnown = hasAddress;
}

/** Nobody is sent to a screen that this till doesn't have. */
export const hasScreen = (address: string): boolean => isKnown(address);

/** Resolves when the screen is open. */
export const openScreen = (address: string): Promise<unknown> => open(address);

/** What another screen has left under this key for the one that opens now; empty for nothing. It counts once. */
export function takeLeft(key: string): string {
  const left = localStorage.getItem(key) ?? '';
  localStorage.removeItem(key);
  return left;
}
