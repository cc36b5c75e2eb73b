/**
 * A value that is there already, or still to come. An `await` would let the page go on with its work first, and after a
 * slip that is often a row of questions to the store: what is there already goes to the printer before them.
 */
export type Soon<T> = T | Promise<T>;

export const andThen = <T, R>(given: Soon<T>, step: (given: T) => R): Soon<R> =>
  given instanceof Promise ? given.then(step) : step(given);

/** `otherwise` for a step that fails, now or later. */
export function orElse<T>(step: () => Soon<T>, otherwise: (failure: unknown) => T): Soon<T> {
  try {
    const given = step();
    return given instanceof Promise ? given.catch(otherwise) : given;
  } catch (failure) {
    return otherwise(failure);
  }
}
