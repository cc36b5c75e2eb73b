import { shallowReactive } from 'vue';
import { endsWithPart } from './ends-with-part';

/**
 * Operations that others call by their name: quick keys, buttons, parts of a screen. Every name is declared once, where
 * it is offered:
 *
 *   declare module '@/core/screen/operations' {
 *     interface Operations {
 *       hideOrder(): void;
 *     }
 *   }
 */
export interface Operations {
  /** Offered by the frame, on every screen. */
  escape(): void;
  redirectPath(address: string, whole?: boolean): void;
  logout(): void;
  loadFunctionMenu(): void;
  /** Chooses what is fetched anew from the back office. */
  posDataSynFunction(): void;
  openHandOver(): void;
}

type Name = keyof Operations;

/** Why operations can't be used now: null for one that can, an empty text where everybody sees why not. */
export type Refusals = { [N in Name]?: () => string | null };

/** What the frame around the screens offers on every screen, then what the screen shown offers. */
const offers = shallowReactive<{ operations: Partial<Operations>; refusals: Refusals }[]>([]);

/**
 * Offers operations until its part of the screen goes, or the returned function is called. The newest offer of a name
 * counts. Keys, buttons and menu ask its refusal first.
 */
export function offerOperations(operations: Partial<Operations>, refusals: Refusals = {}): () => void {
  const offer = { operations, refusals };
  offers.push(offer);
  return endsWithPart(() => {
    const place = offers.indexOf(offer);
    if (place >= 0) offers.splice(place, 1);
  });
}

const offerOf = (name: string) => offers.findLast(({ operations }) => Object.hasOwn(operations, name));
const find = (name: string) => offerOf(name)?.operations[name as Name];

export const refusalOf = (name: string): string | null => offerOf(name)?.refusals[name as Name]?.() ?? null;

export const hasOperation = (name: string): boolean => find(name) !== undefined;

/** Runs an operation by its name in the shop's table of keys, with texts; an unknown name only goes into the log. */
export function runByName(name: string, ...args: unknown[]): unknown {
  const operation = find(name);
  if (!operation) {
    console.warn(`no operation "${name}" on the screen shown`);
    return undefined;
  }
  return (operation as (...given: unknown[]) => unknown)(...args);
}

/** Runs an operation of the screen shown. */
export const runOperation = <N extends Name>(name: N, ...args: Parameters<Operations[N]>) =>
  runByName(name, ...args) as ReturnType<Operations[N]> | undefined;

/** For what only some screens offer. */
export const runIfOffered = <N extends Name>(name: N, ...args: Parameters<Operations[N]>) =>
  hasOperation(name) ? runOperation(name, ...args) : undefined;
