/** The way from screen to screen for code that belongs to none of them. */
type Open = (address: string) => Promise<unknown>;

let open: Open = () => Promise.reject(new Error('no screens to open yet'));

/** The page's router takes the requests; tests put their own function here. */
export function useNavigation(openAddress: Open): void {
  open = openAddress;
}

/** Resolves when the screen is open. */
export const openScreen = (address: string): Promise<unknown> => open(address);
