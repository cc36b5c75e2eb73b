/** All that a record says, ids too. Each value stands on a line of its own, so that no text runs over two of them. */
const words = new WeakMap<object, string>();

const valuesOf = (value: unknown): unknown[] =>
  typeof value === 'object' && value !== null ? Object.values(value).flatMap(valuesOf) : [value ?? ''];

function wordsOf(row: object): string {
  const known = words.get(row);
  if (known !== undefined) return known;
  const text = valuesOf(row).join('\n').toLowerCase();
  words.set(row, text);
  return text;
}

/** The rows that hold the text anywhere, in their order. */
export function matching<Row extends object>(
  rows: Row[],
  text: string,
  searched?: (row: Row) => string,
): Row[] {
  if (searched) return rows.filter((row) => searched(row).includes(text.trim()));
  const wanted = text.trim().toLowerCase();
  return wanted ? rows.filter((row) => wordsOf(row).includes(wanted)) : rows;
}
