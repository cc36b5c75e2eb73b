import { timingSafeEqual } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

/**
 * Who gets an answer: only the till's own page. It is known by a key that stands in its address and that it sends
 * along, by the address that it calls and by its origin; other pages in the same browser, and other programs,
 * lack one of the three. The key is no cookie: browsers send those to every port of a machine.
 */
export function pageGuard(port: number, key: string) {
  const address = `127.0.0.1:${port}`;
  return {
    comesFromPage: ({ host, origin }: IncomingHttpHeaders) =>
      host === address && (origin === undefined || origin === `http://${address}`),
    hasKey: (headers: IncomingHttpHeaders, query?: URLSearchParams) =>
      isSame(String(headers['till-key'] ?? query?.get('key')), key),
  };
}

function isSame(given: string, expected: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(expected)];
  return one.length === other.length && timingSafeEqual(one, other);
}
