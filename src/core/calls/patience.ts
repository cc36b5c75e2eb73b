/** How long the page lets the store take for an answer. */
import { setting } from '../settings';
import { silentStore } from './silent-store';

/** Methods that wait for a customer's thumb, tell the cashier that they take long, or work through long lists. */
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

/** For `soon` milliseconds after a silence a question gets only so many seconds: a store that lives answers by then. */
const afterSilence = 5;
const soon = 10_000;

/** Only questions are cut short: what the store is told to do gets its whole time. */
const asksOnly = /^(query|get|find|select|search|count|is|check|validate|init)/i;

let silentAt = Number.NEGATIVE_INFINITY;

export function noteSilence(): void {
  silentAt = performance.now();
}

export function noteIfSilent(failure: unknown): void {
  if ((failure as Error).message === silentStore) noteSilence();
}

/** As `patienceWith`, for calls that the page stands still for: the cashier waits through one silence, not five. */
export function patienceNow(methodName: string): number | undefined {
  const patience = patienceWith(methodName);
  const isShort =
    asksOnly.test(methodName) && !(methodName in minutesOf) && performance.now() - silentAt < soon;
  return isShort ? Math.min(patience ?? afterSilence, afterSilence) : patience;
}
