/** The fields of a record that a list names. */
export const pick = <T extends object, Field extends keyof T>(
  record: T,
  fields: readonly Field[],
): Pick<T, Field> => Object.fromEntries(fields.map((field) => [field, record[field]])) as Pick<T, Field>;
