import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { delimiter, dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { nodeHasDatabase } from '../src/backend/store/sqlite.mjs';
import { callHolder, hold, nameIn } from './one-holder.mjs';
import { findFolders } from './till-folders.mjs';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** The built program. What it was built from stands beside it: an update brings a program without sources. */
export const program = join(root, 'resources/till');
export const builtFrom = `${program}.inputs`;

const readText = (path) => {
  try {
    return readFileSync(resolve(root, path), 'utf8');
  } catch {
    return '';
  }
};

/** Every package that the lock file asks for is there in its version; those for other systems may be absent. */
function isInstalled() {
  const there = readText('node_modules/.package-lock.json');
  if (there === '') return false;
  const { packages } = JSON.parse(there);
  return Object.entries(JSON.parse(readText('package-lock.json')).packages).every(
    ([path, { version, optional }]) => path === '' || optional || packages[path]?.version === version,
  );
}

const databaseModule = join(root, 'node_modules/better-sqlite3/build/Release/better_sqlite3.node');

/** A shop with a store backend of its own needs no database here. */
export const hasOwnStore = () => existsSync(join(findFolders(root, process.env).config, 'backend.json'));

/** The database module is compiled for one release of Node; newer ones bring their own. */
function hasDatabase() {
  if (nodeHasDatabase) return true;
  try {
    process.dlopen({ exports: {} }, databaseModule);
    return true;
  } catch {
    return false;
  }
}

/** Changes whenever a file that goes into the build does. */
export function inputsOfBuild() {
  const sources = ['src', 'scripts'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true }).map((path) => join(folder, path)),
  );
  const hash = createHash('sha1');
  for (const path of [...sources, 'package-lock.json', 'vite.config.ts', 'vite.node.config.ts'].sort()) {
    const file = path.endsWith('.test.ts')
      ? undefined
      : statSync(join(root, path), { throwIfNoEntry: false });
    if (file?.isFile()) hash.update(`${path} ${file.size} ${file.mtimeMs}\n`);
  }
  return hash.digest('hex');
}

const isBuilt = () => existsSync(program) && readText(builtFrom) === inputsOfBuild();

function run(doing, command, args, options) {
  console.error(`${doing} …`);
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit'],
    ...options,
  });
  if (status === 0) return;
  console.error(`${doing} failed.`);
  process.exit(1);
}

function npm(doing, ...args) {
  const program = process.env.npm_execpath;
  // npm compiles for the Node that it finds first.
  const env = { ...process.env, PATH: [dirname(process.execPath), process.env.PATH].join(delimiter) };
  const all = [...args, '--no-audit', '--no-fund', '--loglevel=error'];
  if (program?.endsWith('.js')) run(doing, process.execPath, [program, ...all], { env });
  else run(doing, 'npm', all, { env, shell: process.platform === 'win32' });
}

function installDatabase() {
  console.error('Node 22.13 and newer need no database module.');
  npm(`Installing the database module for Node ${process.version}`, 'rebuild', 'better-sqlite3');
  // This process has met the old module and can't load the new one any more.
  const load = `process.dlopen({ exports: {} }, ${JSON.stringify(databaseModule)})`;
  run('Trying the database module', process.execPath, ['-e', load]);
}

/**
 * Installs and builds what is missing or stale. Two starts at once don't do it twice.
 *
 * @param {{ needsDatabase?: boolean }} [wish]
 */
export async function prepare({ needsDatabase = true } = {}) {
  const name = nameIn('prepare', root);
  const lacksDatabase = () => needsDatabase && !hasDatabase();
  while (!isInstalled() || lacksDatabase() || !isBuilt()) {
    const letGo = await hold(name);
    if (letGo === null) {
      console.error('Another start installs or builds: waiting for it …');
      await callHolder(name);
      continue;
    }
    // The packages come ready-made but for the database module, which only some tills need.
    if (!isInstalled()) npm('Installing what is missing', 'install', '--include=dev', '--ignore-scripts');
    if (lacksDatabase()) installDatabase();
    if (!isBuilt()) run('Building', process.execPath, [join(root, 'scripts/build.mjs')]);
    letGo();
    return;
  }
}
