/** The way from screen to screen for code that belongs to none of them. */
let open: (address: string) => void = () => {
  throw new Error('no screens to open yet');
};

/** The page's router takes the requests; tests put their own function here. */
export function useNavigation(openAddress: (address: string) => void): void {
  open = openAddress;
}

export const openScreen = (address: string): void => open(address);
