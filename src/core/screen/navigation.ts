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

/** What screens leave for the one that they open. */
export interface Left {
  /** Whom the cashier serves next, by his mobile number. */
  verifyMobile: string;
  /** The sale that comes back for others, and whether "all" of it does. */
  exchangeSalesId: string;
  exchangeSalesType: string;
  /** An order ahead whose goods are handed out at the cashier's. */
  preGoodsSalesId: string;
  /** The document that its records show first. */
  orderSalesId: string;
  exchangeNo: string;
  preSalesNo: string;
  takeOutNo: string;
  rechargeFailNo: string;
  rechargeCardNo: string;
  repaymentNo: string;
  cardSalesNo: string;
  serviceSalesNo: string;
  superMemberSalesNo: string;
  exchangedSalesNo: string;
  /** Gift cards whose unpaid orders are looked for, and whether this till's alone. */
  notPayCardNos: string;
  showCurrentMachine: string;
  mallOrderNo: string;
  phoneOrderNo: string;
  /** Whose records are shown. */
  deductionMobile: string;
  depositText: string;
  creditMemberId: string;
  /** The cards of a sale, as `cards-of-sale.ts` writes them. */
  settlementAndwriteOffConfig: string;
}

const untaken = new Set<keyof Left>();

export function leave(key: keyof Left, value: string): void {
  localStorage.setItem(key, value);
  untaken.add(key);
}

/** Drops what was left for a screen that doesn't open: whoever goes there later comes for something else. */
export function takeAllLeft(): void {
  untaken.forEach(takeLeft);
}

/** What another screen has left under this key for the one that opens now; empty for nothing. It counts once. */
export function takeLeft(key: keyof Left): string {
  const left = localStorage.getItem(key) ?? '';
  localStorage.removeItem(key);
  untaken.delete(key);
  return left;
}
