/** An operation of a screen that others may call by its name. */
export type NamedOperation = (...args: never[]) => unknown;

let shown: Record<string, NamedOperation> = {};

/** A screen offers its operations while it is shown; the returned function takes exactly these back. */
export function offerOperations(operations: Record<string, NamedOperation>): () => void {
  shown = operations;
  return () => {
    if (shown === operations) shown = {};
  };
}

export const hasOperation = (name: string): boolean => Object.hasOwn(shown, name);

/** Runs an operation of the screen shown; an unknown name does nothing and says so in the log. */
export function runOperation(name: string, ...args: unknown[]): unknown {
  const operation = Object.hasOwn(shown, name) ? shown[name] : undefined;
  if (!operation) {
    console.warn(`no operation "${name}" on the screen shown`);
    return undefined;
  }
  return (operation as (...given: unknown[]) => unknown)(...args);
}
