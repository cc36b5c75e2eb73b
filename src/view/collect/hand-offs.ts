/** What other screens leave for the cashier screen before they open it. */
import type { Cashier } from './cashier';
import { queryMsMember } from './member/member-lookup';

interface HandOff {
  /** Where it is left in the browser's storage. */
  key: string;
  start(cashier: Cashier, left: string): unknown;
}

/** In the order in which they are taken up. */
const handOffs: HandOff[] = [
  // The member of a voucher that was verified, and is to be used now.
  { key: 'verifyMobile', start: queryMsMember },
];

/** Each is gone before its work starts, so that nothing is done twice, and the next waits until that is done. */
export async function takeHandOffs(cashier: Cashier): Promise<void> {
  for (const { key, start } of handOffs) {
    const left = localStorage.getItem(key);
    localStorage.removeItem(key);
    if (left) await start(cashier, left);
  }
}
