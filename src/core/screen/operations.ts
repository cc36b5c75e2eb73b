/** An operation that others may call by its name: quick keys, buttons of the frame, parts of a screen. */
export type NamedOperation = (...args: never[]) => unknown;

type Operations = Record<string, NamedOperation>;

/** What the frame around the screens offers on every screen, then what the screen shown offers. */
const offers: Operations[] = [];

/** Offers operations until the returned function is called. The newest offer of a name counts. */
export function offerOperations(operations: Operations): () => void {
  offers.push(operations);
  return () => {
    const place = offers.indexOf(operations);
    if (place >= 0) offers.splice(place, 1);
  };
}

const find = (name: string) => offers.findLast((operations) => Object.hasOwn(operations, name))?.[name];

export const hasOperation = (name: string): boolean => find(name) !== undefined;

/** For what only some screens offer. */
export const runIfOffered = (name: string, ...args: unknown[]): unknown =>
  hasOperation(name) ? runOperation(name, ...args) : undefined;

/** Runs an operation of the screen shown; an unknown name does nothing and says so in the log. */
export function runOperation(name: string, ...args: unknown[]): unknown {
  const operation = find(name);
  if (!operation) {
    console.warn(`no operation "${name}" on the screen shown`);
    return undefined;
  }
  return (operation as (...given: unknown[]) => unknown)(...args);
}
