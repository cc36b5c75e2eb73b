import type { StoreConnection } from '../backend/connection';
import { DATA_SYNC, DATABASE, GLOBAL, LOGIN } from '../backend/contract/classes';
import { inTime } from './in-time';

export interface BackendCall {
  className: string;
  methodName: string;
  args: unknown[];
  /** So many seconds the page waits for its answer; without a number it waits for ever. */
  patience?: number;
  /** The page's name for what can't be taken back: under it the answer is kept, however late it comes. */
  submission?: string;
}

/**
 * After these calls the store backend remembers something for the rest of the run: its open database, the till,
 * the operator, its own loop. A page that outlives its host makes them once only.
 */
const opening = [
  `${DATABASE}.init`,
  `${GLOBAL}.initGlobalCfg`,
  `${GLOBAL}.putContextMap`,
  `${LOGIN}.login`,
  `${DATA_SYNC}.synCommandProcess`,
];

/** Other logins only prove who somebody is. */
export const opensStore = ({ className, methodName, args }: BackendCall): boolean =>
  opening.includes(`${className}.${methodName}`) && (methodName !== 'login' || args[3] === 'login');

/** Makes the calls again that a former host has made; none of them keeps the till from selling. */
export async function openAgain(store: StoreConnection, calls: BackendCall[]): Promise<void> {
  for (const { className, methodName, args, patience } of calls) {
    const made = inTime(patience, store.call(className, methodName, args)).catch(() =>
      console.error(`${methodName} could not be made again`),
    );
    // The loop ends with the run.
    if (methodName !== 'synCommandProcess') await made;
  }
}
