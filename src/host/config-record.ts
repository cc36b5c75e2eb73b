/**
 * Some files of the configuration folder are JSON, others assign a JSON record to a name ("var base_pos={…}").
 * Both are read as data, never run.
 */
export function parseConfigRecord(text: string): Record<string, unknown> | null {
  const from = text.indexOf('{');
  const to = text.lastIndexOf('}');
  if (from < 0 || to < from) return null;
  return JSON.parse(text.slice(from, to + 1));
}
