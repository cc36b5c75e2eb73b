/** How long the page lets the store take for an answer. */
import { setting } from '../settings';
import { silentStore } from './silent-store';

/** Those that wait for a customer's thumb, tell the cashier that they take long, or work through long lists. */
const minutesOf: Record<string, number> = {
  scanpay: 3,
  refund: 3,
  queryManyScanpay: 3,
  queryManyRefund: 3,
  init: 3,
  initGlobalCfg: 3,
  stopCheck: 3,
  synPosAndTableData: 10,
  autoPrepaidH2DB: 10,
  InitH2DB: 10,
  repairH2DB: 10,
  repairSynH2DB: 30,
  changePos: 5,
  FlushData: 30,
  printPopData: 10,
  printAllPopData: 10,
  printPriceLable: 10,
  printAllPriceLable: 10,
};

/** In seconds; without a number it waits for ever. */
export function patienceWith(methodName: string): number | undefined {
  // The store's own loop ends with the run.
  if (methodName === 'synCommandProcess') return undefined;
  const minutes = minutesOf[methodName];
  return minutes === undefined ? setting('storePatience') : minutes * 60;
}

/** Seconds for each question so soon after a silence, in milliseconds: a store that lives answers it by then. */
const afterSilence = 5;
const soon = 10_000;

/** What is to be done gets its whole time. */
const asksOnly = /^(query|get|find|select|search|count|is|check|validate|init)/i;

let silentAt = Number.NEGATIVE_INFINITY;

export function noteSilence(): void {
  silentAt = performance.now();
}

/** Of a question that has failed. */
export function noteIfSilent(failure: unknown): void {
  if ((failure as Error).message === silentStore) noteSilence();
}

/** The same for a call that the page stands still for: the cashier stands there through one silence, not through five. */
export function patienceNow(methodName: string): number | undefined {
  const patience = patienceWith(methodName);
  const isShort =
    asksOnly.test(methodName) && !(methodName in minutesOf) && performance.now() - silentAt < soon;
  return isShort ? Math.min(patience ?? afterSilence, afterSilence) : patience;
}
