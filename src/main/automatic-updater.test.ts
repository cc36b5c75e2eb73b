import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UpdaterMessage } from '@/core/shell';
import { listen } from '@/host/listen';
import { automaticUpdater, feedAddress } from './automatic-updater';

const installer = 'the newest till';
const sha512 = (text: string) => createHash('sha512').update(text).digest('base64');
const release = (version: string, checksum: string) =>
  `version: ${version}\npath: till setup.exe\nsha512: ${checksum}\nreleaseDate: '2026-01-01T00:00:00.000Z'\n`;

let program: string;
let server: Server;
let answers: Record<string, string>;
let sent: UpdaterMessage[];
let installed: string[];

beforeEach(async () => {
  program = mkdtempSync(join(tmpdir(), 'till-updater-'));
  for (const folder of ['config', 'data', 'resources']) mkdirSync(join(program, folder));
  answers = { '/feed/wrpz/till%20setup.exe': installer };
  server = createServer(({ url = '' }, response) => {
    if (answers[url] === undefined) response.writeHead(404);
    response.end(answers[url]);
  });
  const port = await listen(server);
  writeFileSync(
    join(program, 'resources/app-update.yml'),
    `provider: generic\nurl: http://127.0.0.1:${port}/feed/\n`,
  );
  writeFileSync(join(program, 'config/posRegister.json'), '{"pos.node":""}');
  sent = [];
  installed = [];
});

afterEach(() => {
  vi.useRealTimers();
  server.close();
  rmSync(program, { recursive: true });
});

const folders = () => ({ program, config: join(program, 'config'), data: join(program, 'data') });

async function check(hears = async () => {}) {
  const updater = automaticUpdater({
    folders: folders(),
    version: '1.0.0',
    patience: 20_000,
    log: () => {},
    sendStatus(message) {
      sent.push(message);
      return message.code === 'install' && hears();
    },
    quitAndInstall: (file) => installed.push(readFileSync(file, 'utf8')),
  });
  await updater.check(feedAddress(folders()));
  return updater;
}

const codes = () => sent.map(({ code }) => code);

test('a newer installer is fetched, reported, and started when the page agrees or after 30 seconds', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  answers['/feed/wrpz/latest.yml'] = release('1.0.1', sha512(installer));
  const updater = await check();
  expect(codes()).toEqual(['checked', 'valid', 'loading', 'install']);
  expect(sent[2]?.pro).toEqual({ percent: 100 });
  vi.advanceTimersByTime(29_999);
  expect(installed).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(installed).toEqual([installer]);
  updater.installNow();
  expect(installed).toHaveLength(2);
});

test('while somebody sells it waits; a page that was loaded anew hears of it again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  answers['/feed/wrpz/latest.yml'] = release('1.0.1', sha512(installer));
  const updater = await check();
  updater.wait();
  vi.advanceTimersByTime(3_600_000);
  expect(installed).toEqual([]);
  await updater.offerAgain();
  expect(codes().slice(-2)).toEqual(['install', 'install']);
  vi.advanceTimersByTime(30_000);
  expect(installed).toEqual([installer]);
});

test('a page that stands still is waited for', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  answers['/feed/wrpz/latest.yml'] = release('1.0.1', sha512(installer));
  let hear = () => {};
  const checking = check(
    () =>
      new Promise((heard) => {
        hear = heard;
      }),
  );
  await vi.waitFor(() => expect(codes()).toContain('install'));
  vi.advanceTimersByTime(60_000);
  hear();
  await checking;
  expect(installed).toEqual([]);
  vi.advanceTimersByTime(30_000);
  expect(installed).toEqual([installer]);
});

test('an installer that fails its checksum is never started', async () => {
  answers['/feed/wrpz/latest.yml'] = release('1.0.1', sha512('something else'));
  const updater = await check();
  expect(codes().slice(-2)).toEqual(['error', 'error']);
  expect(existsSync(join(program, 'data/installer/till setup.exe'))).toBe(false);
  updater.installNow();
  expect(installed).toEqual([]);
});

test.each([
  ['the same version', () => release('1.0.0', sha512(installer)), ['checked', 'invalid', 'invalid']],
  ['no checksum', () => 'version: 2.0.0\npath: till setup.exe\n', ['checked', 'error', 'error']],
  [
    'a path out of its folder',
    () => release('2.0.0', 'x').replace('till', '../till'),
    ['checked', 'valid', 'error', 'error'],
  ],
])('a feed with %s installs nothing', async (_, latest, expected) => {
  answers['/feed/wrpz/latest.yml'] = latest();
  await check();
  expect(codes()).toEqual(expected);
});

test('the feed belongs to the node at which the till is registered', () => {
  writeFileSync(join(program, 'config/posRegister.json'), '{"pos.node":"corvns"}');
  expect(feedAddress(folders())).toMatch(/\/feed\/corvns\/$/);
  rmSync(join(program, 'config/posRegister.json'));
  expect(() => feedAddress(folders())).toThrow('posRegister.json');
});
