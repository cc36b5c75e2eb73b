let lastId = 0;

/** The time in milliseconds; two documents within the same one still get two ids. */
export function newRequestId(): string {
  lastId = Math.max(Date.now(), lastId + 1);
  return String(lastId);
}
