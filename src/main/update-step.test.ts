/*
 * Runs updateInit against a real local HTTP server and a temporary program folder, then judges it
 * by the files on disk, the log and the notices. Before each test a till at 7.19.9 with three old
 * files is laid out; the test puts a manifest into the server's answers and calls the helper that
 * runs the step. That helper also checks what has to hold after success and failure alike, while
 * the failing cases share one check that nothing was changed.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Answers, openUpdateServer } from './update-server-fixture';
import { type Notice, updateInit } from './update-step';

let program: string;
let server: Awaited<ReturnType<typeof openUpdateServer>>;
let address: string;
let answers: Answers;
/**
 * The callbacks handed to updateInit fill these three, and each run starts by resetting them.
 */
let logged: string;
let shown: Notice[];
let windows: number;

const config = (name: string) => join(program, 'config', name);
const text = (path: string) => readFileSync(join(program, path), 'utf8');
const recordedVersion = () => JSON.parse(text('config/update.json')).version;

beforeEach(async () => {
  program = mkdtempSync(join(tmpdir(), 'till-update-'));
  for (const folder of ['config', 'data', 'lib']) mkdirSync(join(program, folder));
  writeFileSync(join(program, 'lib/a.jar'), 'old a');
  writeFileSync(join(program, 'lib/b.jar'), 'old b');
  writeFileSync(join(program, 'lib/gone.jar'), 'old');
  server = await openUpdateServer();
  ({ address, answers } = server);
  // The server picks its port when it opens, so this record can only be written afterwards.
  writeFileSync(config('updateUrl.json'), JSON.stringify({ update: { url: `${address}/updateConfig` } }));
  // This recorded 7.19.9 takes precedence over the 7.0.0 that the step is given as the program's
  // own version.
  writeFileSync(config('update.json'), '{"version":"7.19.9","devlope_de":false}');
  // Even a file that is to be deleted gets downloaded, so without the empty answer for gone.jar a
  // 404 would end the update.
  Object.assign(answers, { '/files/a.jar': 'new a', '/files/b.jar': 'new b', '/files/gone.jar': '' });
});

afterEach(() => {
  server.close();
  rmSync(program, { recursive: true });
});

/**
 * The file names are appended to url as they are, hence its slash at the end. Entries of data come
 * last and could replace the url.
 */
const offer = (data: object, file: object[]) =>
  `var updateConfig={"data":${JSON.stringify({ url: `${address}/files/`, ...data })},"file":${JSON.stringify(file)}}`;

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

/**
 * One entry for each way of treating a file: a plain copy, a copy with a checksum in capitals, a
 * deletion, and an asar that is skipped. The server has no answer for page.asar, so asking for it
 * would fail the update.
 */
const files = [
  { filename: 'a.jar', destpath: 'lib/' },
  { filename: 'b.jar', destpath: 'lib/', type: '', sha256: sha256('new b').toUpperCase() },
  { filename: 'gone.jar', destpath: 'lib/', type: 'delete' },
  { filename: 'page.asar', destpath: 'lib/', type: 'asar' },
];

async function start(patience = 20_000): Promise<void> {
  logged = '';
  shown = [];
  windows = 0;
  await updateInit({
    folders: { program, config: join(program, 'config'), data: join(program, 'data') },
    version: '7.0.0',
    patience,
    log: (...parts) => {
      logged += `${parts.map((part) => inspect(part)).join(' ')}\n`;
    },
    show: async (notice) => {
      shown.push(notice);
    },
    createWindow: async () => {
      windows += 1;
    },
  });
  // Holds for failed updates too: the till opens exactly once, and no download or plan stays
  // behind.
  expect(windows).toBe(1);
  expect(readdirSync(join(program, 'data/updates'))).toEqual([]);
}

function expectOldFiles(): void {
  expect([text('lib/a.jar'), text('lib/b.jar'), text('lib/gone.jar')]).toEqual(['old a', 'old b', 'old']);
  // Three entries mean that gone.jar is still there and that no temporary copy was left beside the
  // jars.
  expect(readdirSync(join(program, 'lib'))).toHaveLength(3);
  expect(recordedVersion()).toBe('7.19.9');
}

test('a newer version is put in place and recorded, other entries of the record survive', async () => {
  // 7.19.10 is newer than 7.19.9 by its numbers; compared as text it would be the older one.
  answers['/updateConfig'] = offer({ version: '7.19.10' }, files);
  await start();
  expect([text('lib/a.jar'), text('lib/b.jar')]).toEqual(['new a', 'new b']);
  expect(readdirSync(join(program, 'lib')).sort()).toEqual(['a.jar', 'b.jar']);
  expect(JSON.parse(text('config/update.json'))).toEqual({ version: '7.19.10', devlope_de: false });
  expect(text('config/updateConfig')).toBe(answers['/updateConfig']);
  // The manifest doesn't set isMust, so nobody has to press anything.
  expect(shown).toEqual([]);
});

test('an announced update waits for its button, and says when it is done', async () => {
  answers['/updateConfig'] = offer({ version: '8.0.0', isMust: true, qq: '10001', message: '新版本' }, files);
  await start();
  // The first notice comes before the download, the second after the installation.
  expect(shown.map(({ title }) => title)).toEqual(['TVL POS 更新信息', '更新信息']);
  expect(shown[0]?.detail?.split('\n').slice(-2)).toEqual(['如有问题请及时联系QQ:10001', '新版本']);
});

test('a file that is already gone counts as deleted', async () => {
  rmSync(join(program, 'lib/gone.jar'));
  answers['/updateConfig'] = offer({ version: '7.20.0' }, files);
  await start();
  expect(recordedVersion()).toBe('7.20.0');
});

// Each row holds the end of the test's name, a text the log must contain, and a function that
// prepares the server. A text beginning with "silent" also shortens the patience.
test.each([
  ['is absent', 'ECONNREFUSED', () => server.close()],
  ['accepts and stays silent', 'silent for 200 ms', () => Object.assign(answers, { '/updateConfig': null })],
  ['knows no manifest', '服务器下载更新文件失败！文件名：updateConfig', () => undefined],
  [
    'sends half a manifest',
    'Exception Starting',
    () => Object.assign(answers, { '/updateConfig': 'var updateConfig={"data":{"ver' }),
  ],
  [
    'offers what is installed',
    'Dev or Not Update',
    () => Object.assign(answers, { '/updateConfig': offer({ version: '7.19.9' }, files) }),
  ],
  [
    'lacks one of three files',
    '服务器下载更新文件失败！文件名：b.jar',
    () => {
      answers['/updateConfig'] = offer({ version: '7.20.0' }, files);
      // The other two files can still be fetched, but installing waits for all of them, so a.jar
      // stays old as well.
      delete answers['/files/b.jar'];
    },
  ],
  [
    'falls silent in a file',
    'silent for 200 ms',
    () => {
      // With null the server takes the request and never answers, so only the patience ends the
      // wait.
      Object.assign(answers, { '/updateConfig': offer({ version: '7.20.0' }, files), '/files/b.jar': null });
    },
  ],
  [
    'names a file outside of its folder',
    'leads out of',
    () => {
      answers['/updateConfig'] = offer({ version: '7.20.0' }, [
        ...files,
        { filename: '../../x', destpath: 'lib/' },
      ]);
      // The address /files/../../x comes down to /x. Because the server answers there, a 404 can't
      // be what stops the update; the path check must.
      answers['/x'] = 'out';
    },
  ],
  ...['../', '/', 'lib/../../'].map((destpath): [string, string, () => void] => [
    `names the folder ${destpath} outside of the program`,
    'leads out of',
    () => {
      // The name a.jar exists on the server, so the folder is the only thing wrong with the entry.
      answers['/updateConfig'] = offer({ version: '7.20.0' }, [...files, { filename: 'a.jar', destpath }]);
    },
  ]),
  [
    'sends another file than the manifest describes',
    'a.jar is not what',
    () => {
      // The server sends "new a" under a checksum made from "new b".
      const described = { filename: 'a.jar', destpath: 'lib/', sha256: sha256('new b') };
      answers['/updateConfig'] = offer({ version: '7.20.0' }, [described, ...files.slice(1)]);
    },
  ],
  [
    'names a folder that is not there',
    'jar stat:',
    () => {
      answers['/updateConfig'] = offer({ version: '7.20.0' }, [
        ...files,
        { filename: 'a.jar', destpath: 'libs/' },
      ]);
    },
  ],
])('a server that %s: the till opens with its old files', async (_, line, prepare) => {
  // Runs only now because address and answers are set anew before each test.
  prepare();
  // An undefined argument selects the default of 20 seconds; the silent servers are given up after
  // 200 ms.
  await start(line.startsWith('silent') ? 200 : undefined);
  expectOldFiles();
  expect(logged).toContain(line);
});

test('a server that was asked in safety cannot lead to one that is not safe', async () => {
  const asked: string[] = [];
  // Stands in for the network: it notes each address asked for and answers with a redirect to the
  // local server, which does offer a newer version. Following it would add a second address to the
  // list or install the files.
  vi.stubGlobal('fetch', async (wanted: string) => {
    asked.push(wanted);
    return new Response(null, { status: 302, headers: { location: `${address}/updateConfig` } });
  });
  answers['/updateConfig'] = offer({ version: '7.20.0' }, files);
  writeFileSync(config('updateUrl.json'), '{"update":{"url":"https://update.example/updateConfig"}}');
  // The stub is removed even when an expectation inside the run fails, or later tests would get it
  // too.
  await start().finally(() => vi.unstubAllGlobals());
  expect(asked).toEqual(['https://update.example/updateConfig']);
  expect(logged).toContain('not safe');
  expectOldFiles();
});
