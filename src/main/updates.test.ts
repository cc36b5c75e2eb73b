/*
 * Takes the updater from the first byte it fetches to the next start of the till, against a test
 * server and a real temporary folder that plays the installed program. Tests that need an
 * installation begin with `layOut`, fetch and install through `update`, and let `startAgain` put
 * in place what was only planned. Disk calls run through a counter, so that a test can make the
 * disk fail at a chosen step. Folder, server and counter are shared, so the tests must run one
 * after another.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import type * as files from 'node:fs';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { openFolders } from './folders';
import { install, installPlanned, planInstallation } from './installation';
import { keptBack } from './resource-package';
import { CUT_OFF, openUpdateServer } from './update-server-fixture';
import { programUpdates, type UpdateKind, updatesFolder } from './updates';

/** The disk fails after `left` more changes: once, or for good where it `stays` so. */
const disk = vi.hoisted(() => ({ left: Number.POSITIVE_INFINITY, stays: false }));

// The replacement holds for the updater's modules and for this file alike, so `layOut` spends
// counted steps too. It must therefore run while `left` is still large.
vi.mock('node:fs', async (original) => {
  const real = await original<typeof files>();
  const counted =
    <F extends (...args: never[]) => unknown>(act: F) =>
    (...args: Parameters<F>) => {
      disk.left--;
      // With `left` at 2, two calls succeed and bring it to 0; the third brings it to -1 and
      // throws. The fourth, at -2, throws only where the failure `stays`. A single failure lets
      // the updater's own cleaning up run on a working disk, a lasting one doesn't.
      if (disk.stays ? disk.left < 0 : disk.left === -1) throw new Error('the power is gone');
      return act(...args);
    };
  // The dying test can stop only at calls named here. A change made through any other function
  // passes uncounted, and no failure is tried at it.
  const changes = ['openSync', 'writeFileSync', 'renameSync', 'rmSync', 'mkdirSync'] as const;
  // A real flush would only cost time here.
  const fsyncSync = () => {};
  return {
    ...real,
    fsyncSync,
    ...Object.fromEntries(changes.map((name) => [name, counted(real[name] as never)])),
  };
});

const program = mkdtempSync(join(tmpdir(), 'till-updates-'));
/**
 * The data folder lies inside the program folder, so removing the program also removes
 * `data/updates` with all plans and fetched files.
 */
const folders = { program, config: join(program, 'data/config'), data: join(program, 'data') };
let server: Awaited<ReturnType<typeof openUpdateServer>>;

beforeAll(async () => {
  server = await openUpdateServer();
});
afterAll(() => {
  server.close();
  rmSync(program, { recursive: true });
});
// A test that ends early would otherwise leave the disk failing, and the next `layOut` would break
// on it.
afterEach(() => Object.assign(disk, { left: Number.POSITIVE_INFINITY, stays: false }));

const archive = (entries: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(entries).map(([name, text]) => [name, strToU8(text)])));

/**
 * The package brings a file for each of these under `resources/config` with a different text, so
 * an overwritten one shows at once.
 */
const own = {
  'data/config/posRegister.json': '{"pos.node":"north","pos.shopId":"s1"}',
  'data/config/shortcut.json': 'own keys',
  'data/config/posOnlinePayData.json': '[{"open":1}]',
  'data/config/qom-pos.properties': 'own parameters',
  'data/config/printTpl_sales.json': 'a slip that the shop has edited',
};
/**
 * The library is at 7.19.9 and the scripts at 7.19.1. No `fileVersion` is recorded, so the updater
 * takes 0.0.0 for the extra files and finds any offered version above that newer.
 */
const old = {
  ...own,
  'data/config/update.json': '{"version":"7.19.9","asarVersion":"7.19.1","devlope_de":false}',
  'data/config/version': 'var base_pos={"version":"7.19.1"}',
  'data/config/config': 'old',
  'config/config': 'old',
  'config/printTpl_sales.json': 'the slip as it came',
  'lib/store.jar': 'old',
  'pages/a.js': 'old',
  'pages/b.js': 'old',
  'resources/till/a.js': 'old',
  'resources/till/b.js': 'old',
};

/**
 * Null stands for a file that isn't there, which keeps it apart from an empty one.
 */
const read = (name: string) =>
  existsSync(join(program, name)) ? readFileSync(join(program, name), 'utf8') : null;

/**
 * Brings folder and server back to the same start, whatever the test before has done. Answers that
 * a test replaced or deleted are set again, but those it added under other names stay.
 */
function layOut(): void {
  rmSync(program, { recursive: true, force: true, maxRetries: 5 });
  const { address } = server;
  const file = { url: `${address}/`, destpath: 'pages/' };
  // Script package and library are fetched from `data.url`, hence `/all/`. The others get the node
  // from `posRegister.json` added to their own address, hence `/north/`. The offer 7.19.10 beats
  // 7.19.9 only because the parts are compared as numbers.
  const manifest = {
    data: { url: `${address}/all/`, fileVersion: '7.19.10' },
    asarFile: { version: '7.19.10', filename: 'script.zip', destpath: 'pages/' },
    jarFile: { version: '7.20.0', filename: 'store.jar', destpath: 'lib/' },
    upgradeFile: { version: '7.20.0', url: `${address}/`, filename: 'resources.zip' },
    downloadFile: ['a.js', 'b.js'].map((filename) => ({ ...file, filename })),
  };
  const texts = {
    ...old,
    'data/config/updateConfig': `var updateConfig=${JSON.stringify(manifest)}`,
    'data/config/updateUrl.json': JSON.stringify({ update: { url: `${address}/updateConfig` } }),
  };
  for (const [name, text] of Object.entries(texts)) {
    mkdirSync(dirname(join(program, name)), { recursive: true });
    writeFileSync(join(program, name), text);
  }
  // `replace` changes only the first match, so `data/config/shortcut.json` becomes
  // `resources/config/shortcut.json`.
  const fromPackage = Object.keys(own).map((name) => [name.replace('data', 'resources'), 'from the package']);
  Object.assign(server.answers, {
    '/all/script.zip': archive({ 'a.js': 'new', 'b.js': 'new' }),
    '/all/store.jar': 'new',
    '/north/a.js': 'new',
    '/north/b.js': 'new',
    '/north/resources.zip': archive({
      ...Object.fromEntries(fromPackage),
      'resources/config/config': 'new',
      'resources/till/a.js': 'new',
      'resources/till/b.js': 'new',
      'resources/till/db/store': 'new',
      'elsewhere/c.js': 'new',
    }),
  });
}

/** Windows takes its time with files. */
const stride = process.platform === 'win32' ? 7 : 1;

/**
 * Each call makes an updater that has nothing prepared, as after a restart. With `libraryRuns`
 * set, the library is only planned by `installUpdate` and reaches its place in `startAgain`.
 */
const updater = (patience = 5000) => programUpdates({ folders, patience, log: () => {}, libraryRuns: true });

/**
 * Fetching and installing must use the same updater, since `installUpdate` takes what
 * `fetchUpdate` left in its memory and throws if there is nothing.
 */
async function update(kind: UpdateKind, patience?: number): Promise<unknown> {
  const { dueUpdate, fetchUpdate, installUpdate } = updater(patience);
  if (!dueUpdate(kind)) return 'not due';
  await fetchUpdate(kind);
  return installUpdate(kind);
}

const startAgain = () => installPlanned(updatesFolder(folders), folders.config, () => {});

async function updateAndStart(kind: UpdateKind): Promise<void> {
  await update(kind);
  startAgain();
}

const recorded = (field: string) => JSON.parse(read('data/config/update.json')!)[field];

/** The files of each update, and how its version is recorded. */
const updates: [UpdateKind, string[], () => unknown, string][] = [
  ['asarFile', ['pages/a.js', 'pages/b.js'], () => recorded('asarVersion'), '7.19.10'],
  ['downloadFile', ['pages/a.js', 'pages/b.js'], () => recorded('fileVersion'), '7.19.10'],
  ['jarFile', ['lib/store.jar'], () => recorded('version'), '7.20.0'],
  [
    'upgradeFile',
    ['resources/till/a.js', 'resources/till/b.js', 'config/config', 'data/config/config'],
    () => /"([\d.]+)"/.exec(read('data/config/version')!)?.[1],
    '7.20.0',
  ],
];

test.each(updates)(
  '%s: whatever step the till dies at, its next start has the old version or the new one',
  async (kind, names, version, offered) => {
    let steps = 0;
    // First the disk stays broken until the restart, then a second round has it fail just once at
    // each step.
    for (const stays of [true, false]) {
      for (let at = 0; at === 0 || at < steps; at += stride) {
        layOut();
        // An undisturbed run counts the steps: if 1e6 has sunk to 999,960, there were 40. The
        // folder is then laid out again, because that run has already installed the update.
        if (at === 0) {
          disk.left = 1e6;
          await updateAndStart(kind);
          steps = 1e6 - disk.left;
          layOut();
        }
        Object.assign(disk, { left: at, stays });
        await updateAndStart(kind).catch(() => {});
        // The disk works again before the restart, which must finish or undo whatever the broken
        // run left behind.
        disk.left = Number.POSITIVE_INFINITY;
        startAgain();
        const state = names.map(read);
        const isNew = version() === offered;
        // A mixture gives a set of two texts and fails. Only extra files may be mixed, as they are
        // placed one by one, and only while their version is unrecorded; once it is recorded, all
        // must be new.
        if (isNew || kind !== 'downloadFile')
          expect(new Set(state), `${at} of ${steps}`).toEqual(new Set([isNew ? 'new' : 'old']));
        else for (const text of state) expect(['old', 'new']).toContain(text);
        for (const [name, text] of Object.entries(own)) expect(read(name)).toBe(text);
        // Recording a version must keep the other fields of `update.json`.
        expect(recorded('devlope_de')).toBe(false);
      }
    }
    // If the counter missed the updater's calls, the loop would end after its first round and
    // prove nothing.
    expect(steps).toBeGreaterThan(5);
    layOut();
    await updateAndStart(kind);
    expect([version(), ...names.map(read)]).toEqual([offered, ...names.map(() => 'new')]);
    expect(await update(kind)).toBe('not due');
    // The package holds this file, but it must not get into the program.
    expect(read('resources/till/db/store')).toBeNull();
  },
  120_000,
);

// The two paths with `../../out` would both end beside the program folder: `pages/../../out` and
// `resources/../../out` each climb one level above it.
test.each<[string, UpdateKind, () => void]>([
  ['stays silent', 'upgradeFile', () => Object.assign(server.answers, { '/north/resources.zip': null })],
  ['breaks off', 'jarFile', () => Object.assign(server.answers, { '/all/store.jar': CUT_OFF })],
  ['lacks the file', 'asarFile', () => delete server.answers['/all/script.zip']],
  ['sends no archive', 'asarFile', () => Object.assign(server.answers, { '/all/script.zip': 'text' })],
  [
    'packs a file that leads out of its folder',
    'asarFile',
    () =>
      Object.assign(server.answers, { '/all/script.zip': archive({ 'a.js': 'new', '../../out': 'new' }) }),
  ],
  [
    'packs one that leads out of the resources',
    'upgradeFile',
    () =>
      Object.assign(server.answers, {
        '/north/resources.zip': archive({ 'resources/till/a.js': 'new', 'resources/../../out': 'new' }),
      }),
  ],
  ['names another folder', 'jarFile', () => rename('"destpath":"lib/"', '"destpath":"../"')],
  ['names another checksum', 'jarFile', () => rename('"destpath":"lib/"', '"destpath":"lib/","md5":"00"')],
])('a server that %s changes nothing', async (fault, kind, prepare) => {
  layOut();
  prepare();
  // Only the silent server needs the short patience; the other faults show without waiting.
  await expect(update(kind, fault === 'stays silent' ? 200 : undefined)).rejects.toThrow();
  startAgain();
  // `old` includes `update.json` and `version`, so this also proves that no new version was
  // recorded.
  expect(Object.fromEntries(Object.keys(old).map((name) => [name, read(name)]))).toEqual(old);
  expect(read('../out')).toBeNull();
});

/**
 * Replaces the first match only, and `from` must match the manifest's JSON to the letter,
 * including the order of keys. Without a match the manifest stays as it was and the test runs on
 * the ordinary offer.
 */
function rename(from: string, to: string): void {
  writeFileSync(join(folders.config, 'updateConfig'), read('data/config/updateConfig')!.replace(from, to));
}

test.each<[string, () => void]>([
  ['is missing', () => delete server.answers['/north/a.js']],
  ['breaks off', () => Object.assign(server.answers, { '/north/a.js': CUT_OFF })],
  ['never comes', () => Object.assign(server.answers, { '/north/a.js': null })],
])('where one extra file %s the others are placed, and all come again', async (_, prepare) => {
  layOut();
  prepare();
  expect(await update('downloadFile', 200)).toBe('part');
  // The version stays unrecorded after a partial update. That alone makes the extra files due
  // again, including `b.js`, which is already in place.
  expect([read('pages/a.js'), read('pages/b.js'), recorded('fileVersion')]).toEqual([
    'old',
    'new',
    undefined,
  ]);
  expect(updater().dueUpdate('downloadFile')).toBe('7.19.10');
});

test('extra files that wait for their turn at the server come at the first login', async () => {
  layOut();
  const names = ['c.js', 'd.js', 'e.js', 'f.js'];
  const files = names.map((filename) => ({ url: `${server.address}/`, destpath: 'pages/', filename }));
  // Cutting off the brackets turns the list into bare items, which go in front of `a.js` and
  // `b.js`.
  rename('"downloadFile":[', `"downloadFile":[${JSON.stringify(files).slice(1, -1)},`);
  for (const name of names) server.answers[`/north/${name}`] = 'new';
  // Six files at 150 ms each take about 900 ms, more than the patience of 400. They arrive only if
  // a sign of life from one file renews the wait of the others.
  server.turns.each = 150;
  const end = await update('downloadFile', 400).finally(() => {
    server.turns.each = 0;
  });
  expect([end, recorded('fileVersion'), ...names.map((name) => read(`pages/${name}`))]).toEqual([
    'all',
    '7.19.10',
    ...names.map(() => 'new'),
  ]);
});

test('a package that cannot be put in place at a start keeps nobody from logging in: it waits for the next day', async () => {
  layOut();
  await update('upgradeFile');
  rmSync(join(program, 'resources/till/b.js'));
  // A folder with something in it now stands where the package has a file.
  mkdirSync(join(program, 'resources/till/b.js/in-the-way'), { recursive: true });
  expect(startAgain()).toEqual([]);
  // Files that could have been replaced must be old as well, since a package goes in as a whole or
  // not at all.
  expect([read('resources/till/a.js'), read('config/config')]).toEqual(['old', 'old']);
  expect(updater().dueUpdate('upgradeFile')).toBeNull();
});

test('a package renews what the shop never touched, also after an installer has brought other defaults', async () => {
  for (const [ownText, after] of [
    ['old', 'new'],
    ['edited by the shop', 'edited by the shop'],
  ] as const) {
    layOut();
    openFolders(folders);
    writeFileSync(join(program, 'config/config'), 'of the installer');
    openFolders(folders);
    // The shop's file gets its text last, so nothing that `openFolders` does can alter it. "old"
    // is the default from before the installer and counts as untouched, though the default now
    // reads differently.
    writeFileSync(join(folders.config, 'config'), ownText);
    await updateAndStart('upgradeFile');
    expect([read('config/config'), read('data/config/config')]).toEqual(['new', after]);
  }
});

test('a package brings a new address for updates, and never takes one away', async () => {
  const address = (url: string) => JSON.stringify({ update: { url } });
  const bring = async (url: string) => {
    layOut();
    // Must follow `layOut`, which sets the ordinary package again.
    server.answers['/north/resources.zip'] = archive({ 'resources/config/updateUrl.json': address(url) });
    await updateAndStart('upgradeFile');
    return read('data/config/updateUrl.json');
  };
  expect(await bring('http://new.example/updateConfig')).toBe(address('http://new.example/updateConfig'));
  expect(await bring('')).toContain(server.address);
});

test('on Windows a protected name is protected in whatever letters it is written', () => {
  for (const name of ['resources/config/posregister.json', 'resources/till/DB/store', 'Logs/a']) {
    expect(keptBack(name, 'win32')).not.toBeNull();
    expect(keptBack(name, 'linux')).toBeNull();
  }
});

test('a script package for another release of the library is not due', () => {
  layOut();
  // 7.20.1 is newer than the installed 7.19.1, so only the comparison with the library's 7.19 can
  // turn it down.
  rename('"asarFile":{"version":"7.19.10"', '"asarFile":{"version":"7.20.1"');
  expect(updater().dueUpdate('asarFile')).toBeNull();
});

test.runIf(process.platform === 'win32')(
  'a file that a program holds open is not replaced, nor is any other of its update',
  async () => {
    layOut();
    const held = join(program, 'lib/store.jar');
    // Windows doesn't let the file of a running program be replaced, so a copied system tool takes
    // the library's place and is started from there.
    copyFileSync(join(process.env.SystemRoot!, 'System32/ping.exe'), held);
    const holder = spawn(held, ['-n', '60', '127.0.0.1'], { stdio: 'ignore' });
    await once(holder, 'spawn');
    const source = join(program, 'new');
    writeFileSync(source, 'new');
    const plan = (work: string) =>
      planInstallation(work, [
        { source, target: join(program, 'pages/a.js') },
        { source, target: held },
      ]);
    // The folder bears the name of an update kind, and the start reports that name once the plan
    // is carried out.
    const work = join(updatesFolder(folders), 'jarFile');
    mkdirSync(work, { recursive: true });
    plan(work);
    expect(() => install(work, folders.config)).toThrow();
    // `a.js` comes first in the plan, so it is the one that might already have been replaced when
    // the held file fails.
    expect(read('pages/a.js')).toBe('old');
    holder.kill();
    // The file is released only when the process has ended, not when `kill` returns.
    await once(holder, 'exit');
    mkdirSync(work, { recursive: true });
    plan(work);
    expect(startAgain()).toEqual(['jarFile']);
    expect([read('pages/a.js'), read('lib/store.jar')]).toEqual(['new', 'new']);
  },
  60_000,
);
