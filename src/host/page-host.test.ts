/*
 * Runs a real page host over a temporary folder and talks to it in raw HTTP. The host started in
 * `beforeAll` is shared by the tests, and `own` carries its key; `ask` sends a request and
 * collects status, headers and body. The last two tests start further hosts and close them
 * themselves.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type PageHost, startPageHost } from './page-host';

const folder = mkdtempSync(join(tmpdir(), 'till-page-'));
mkdirSync(join(folder, 'page', 'assets'), { recursive: true });
writeFileSync(join(folder, 'page', 'index.html'), '<title>收银</title>');
writeFileSync(join(folder, 'page', 'assets', 'page.js'), '');
// Lies in the program folder but outside the page folder, so neither the page's own paths nor
// `/adverts/` may hand it out.
writeFileSync(join(folder, 'secret.txt'), 'not for the page');
writeFileSync(join(folder, 'poster.svg'), '<svg/>');

let host: PageHost;
let own: Record<string, string>;

beforeAll(async () => {
  host = await startPageHost({
    pageFolder: join(folder, 'page'),
    programFolder: folder,
    services: {
      '/backend': async (body) => ({ text: body === null ? null : JSON.stringify(body) }),
      '/broken': async () => {
        throw new Error('a fault');
      },
    },
  });
  own = { 'till-key': host.key };
});

afterAll(() => host.close());

/** Sends the path and the headers as they stand: a browser, or `fetch`, would tidy them up. */
const ask = (path: string, headers: Record<string, string> = {}, body?: string, port = host.port) =>
  new Promise<{ status?: number; headers: Record<string, unknown>; body: string }>((resolve, reject) => {
    const method = body === undefined ? 'GET' : 'POST';
    request({ host: '127.0.0.1', port, path, method, headers }, (answer) => {
      text(answer).then(
        (said) => resolve({ status: answer.statusCode, headers: answer.headers, body: said }),
        reject,
      );
    })
      .on('error', reject)
      .end(body);
  });

test('the address of this start opens the page, and nothing that browsers would send to other ports', async () => {
  // Cuts the address down to path and query, as `ask` adds machine and port itself.
  const page = await ask(host.address.slice(host.address.indexOf('/?')));
  expect([page.status, page.body]).toEqual([200, '<title>收银</title>']);
  expect(page.headers['content-security-policy']).toContain("default-src 'self'");
  expect(page.headers).not.toHaveProperty('set-cookie');
  // Sent without a key, which files under `/assets/` don't need.
  expect((await ask('/assets/page.js')).status).toBe(200);
});

test('of the folder with the shop’s data the page gets pictures and films only', async () => {
  expect(await ask(`/adverts/poster.svg?key=${host.key}`)).toMatchObject({ status: 200, body: '<svg/>' });
  expect((await ask('/adverts/poster.svg')).status).toBe(403);
  // The key is right here, so the 404 comes from looking for the file. In `secret.txt?.svg` the
  // ending belongs to the query, and URL parsing resolves `%2e%2e`, which leaves
  // `/page/index.html`, a path that the page folder doesn't have.
  for (const path of ['secret.txt', 'secret.txt?.svg', '%2e%2e/page/index.html', 'none.png'])
    expect((await ask(`/adverts/${path}`, own)).status, path).toBe(404);
});

test('the page is heard', async () => {
  const origin = `http://127.0.0.1:${host.port}`;
  // The service sends back what it was given, so the Chinese name and the emoji show that text
  // survives both ways.
  const answer = await ask('/backend', { ...own, origin }, '{"name":"王芳🍎"}');
  expect([answer.status, answer.body]).toEqual([200, '{"name":"王芳🍎"}']);
  // The body `null` makes the service reply with a null text, for which the host sends 204.
  expect(await ask('/backend', own, 'null')).toMatchObject({ status: 204, body: '' });
});

// Each request is built in a function because `host` and `own` are still unset when this table is
// read; `beforeAll` runs later.
test.each<[string, () => [path: string, headers: Record<string, string>]]>([
  ['without the key', () => ['/backend', {}]],
  ['with a wrong key', () => ['/backend', { 'till-key': `${host.key}x` }]],
  ['with the key in a cookie', () => ['/backend', { cookie: `key=${host.key}; till-key=${host.key}` }]],
  ['from another page in the same browser', () => ['/backend', { ...own, origin: 'http://shop.example' }]],
  [
    'from a page of another program on this machine',
    () => ['/backend', { ...own, origin: 'http://127.0.0.1:1' }],
  ],
  ['from a page without an origin of its own', () => ['/backend', { ...own, origin: 'null' }]],
  [
    'under a name that somebody pointed at this machine',
    () => ['/backend', { ...own, host: `shop.example:${host.port}` }],
  ],
  ['for the page with a wrong key', () => ['/?key=guess', {}]],
])('a request %s gets 403', async (_, request) => {
  const [path, headers] = request();
  expect((await ask(path, headers)).status).toBe(403);
  // The key is checked before the method matters, so a POST is refused like the GET above.
  expect((await ask(path, headers, '{}')).status).toBe(403);
});

test('files beside the page, unknown requests and faults give no answer of their own', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // In the first two, URL parsing resolves the dots and leaves `/secret.txt`, which isn't in the
  // page folder. The third keeps its encoded slash and so reaches the file lookup as one segment.
  for (const path of ['/../secret.txt', '/%2e%2e/secret.txt', '/..%2fsecret.txt', '/none.js']) {
    expect((await ask(path, own)).status).toBe(404);
  }
  expect((await ask('/toString', own, '{}')).status).toBe(404);
  expect((await ask('/broken', own, '{}')).status).toBe(500);
  // Reading the body fails before the service is called, and the host turns that into 500 as it
  // does a fault of the service itself.
  expect((await ask('/backend', own, 'no JSON')).status).toBe(500);
  // A bare number is JSON too, and the service gets it as it is.
  expect((await ask('/backend', own, '1')).status).toBe(200);
});

test('strangers leave one line in the log, however malformed their requests are', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const fresh = await startPageHost({ pageFolder: folder, programFolder: folder, services: {} });
  // Calls logged before this point must not count below.
  log.mockClear();
  // `//` can't be parsed as a URL and ends as a fault, while `/backend` is refused for want of a
  // key. Both ways lead to the same book of strangers, which stays quiet for a minute after its
  // first line.
  for (const path of ['//', '/assets/%E0%A4%A', '/backend', `/?key=${'x'.repeat(9999)}`])
    await ask(path, { host: `127.0.0.1:${fresh.port}` }, undefined, fresh.port);
  expect(log.mock.calls.join().length).toBeLessThan(200);
  expect(log).toHaveBeenCalledTimes(1);
  fresh.close();
});

test('the next host takes port and key over; where the port is gone, so is the key', async () => {
  const options = { pageFolder: folder, programFolder: folder, services: {} };
  // `host` still listens on its port, so this one has to take a free port and make a new key.
  const beside = await startPageHost({ ...options, former: host });
  expect(beside.port).not.toBe(host.port);
  expect(beside.key).not.toBe(host.key);
  beside.close();
  // `beside` is closed, so its port can be had again; with the same port the key is kept, and the
  // address is the same.
  const next = await startPageHost({ ...options, former: beside });
  expect(next.address).toBe(beside.address);
  next.close();
});
