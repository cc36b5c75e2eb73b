/** A record or list on its way through the backend: JSON text that remembers what it holds. */
export type JsonText<T> = string & { readonly __holds: T };

/** The same of what the store itself has sent, on its way back to it: `asItCame` writes it. */
export type JsonBack<T> = JsonText<T> & { readonly __asItCame: true };

export const toJson = <T>(value: T): JsonText<T> => JSON.stringify(value) as JsonText<T>;

/** Reads records as a Java library does: a null in them counts as missing. */
export const fromJson = <T>(text: JsonText<T>): T =>
  JSON.parse(text, (name, value) => (value === null && name ? undefined : value)) as T;
