/** How long the page lets the store take for an answer. */
import { setting } from '../settings';

/** It waits for a customer's thumb. */
export const provider = 'com.qom.pos.onlinepay.PayMent';
const minutesOfProvider = 3;

/** Those that tell the cashier themselves that they take long, or work through long lists. */
const minutesOf: Record<string, number> = {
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
export function patienceWith(className: string, methodName: string): number | undefined {
  // The store's own loop ends with the run.
  if (methodName === 'synCommandProcess') return undefined;
  const minutes = className === provider ? minutesOfProvider : minutesOf[methodName];
  return minutes === undefined ? setting('storePatience') : minutes * 60;
}
