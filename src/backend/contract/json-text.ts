/** A record or list on its way through the backend: JSON text that remembers what it holds. */
export type JsonText<T> = string & { readonly __holds: T };

export const toJson = <T>(value: T): JsonText<T> => JSON.stringify(value) as JsonText<T>;

export const fromJson = <T>(text: JsonText<T>): T => JSON.parse(text) as T;
