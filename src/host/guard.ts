import { timingSafeEqual } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

/**
 * Who gets an answer: only the till's own page. It is known by a cookie that no script can read, by the address
 * that it calls and by its origin; other pages in the same browser, and other programs, lack one of the three.
 */
export function pageGuard(port: number, key: string) {
  const address = `127.0.0.1:${port}`;
  // Browsers share cookies among all ports of a machine.
  const name = `till-${port}`;
  return {
    comesFromPage: ({ host, origin }: IncomingHttpHeaders) =>
      host === address && (origin === undefined || origin === `http://${address}`),
    isKey: (given: string) => isSame(given, key),
    hasKey: ({ cookie = '' }: IncomingHttpHeaders) =>
      cookie
        .split('; ')
        .some((pair) => pair.startsWith(`${name}=`) && isSame(pair.slice(name.length + 1), key)),
    cookie: `${name}=${key}; HttpOnly; SameSite=Strict; Path=/`,
  };
}

function isSame(given: string, expected: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(expected)];
  return one.length === other.length && timingSafeEqual(one, other);
}
