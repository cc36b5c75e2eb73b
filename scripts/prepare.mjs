import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { callHolder, hold } from './one-holder.mjs';

export const root = fileURLToPath(new URL('..', import.meta.url));

const readText = (path) => {
  try {
    return readFileSync(join(root, path), 'utf8');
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

/** The database module is compiled for one release of Node. */
function fitsNode() {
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

const isBuilt = () => readText('dist/inputs') === inputsOfBuild();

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
  // What it compiles is for the Node that it finds first.
  const env = { ...process.env, PATH: [dirname(process.execPath), process.env.PATH].join(delimiter) };
  const all = [...args, '--no-audit', '--no-fund', '--loglevel=error'];
  if (program?.endsWith('.js')) run(doing, process.execPath, [program, ...all], { env });
  else run(doing, 'npm', all, { env, shell: process.platform === 'win32' });
}

function install() {
  if (!isInstalled()) npm('Installing what is missing', 'install', '--include=dev');
  if (fitsNode()) return;
  npm(`Installing the database module for Node ${process.version}`, 'rebuild', 'better-sqlite3');
  // This process can't load it any more: it has met the old one.
  const load = `process.dlopen({ exports: {} }, ${JSON.stringify(databaseModule)})`;
  run('Trying the database module', process.execPath, ['-e', load]);
}

/** Installs and builds what is missing or stale. Two starts at once don't do it twice. */
export async function prepare() {
  const name = `till-prepare-${createHash('sha1').update(root).digest('hex')}`;
  while (!isInstalled() || !fitsNode() || !isBuilt()) {
    const letGo = await hold(name);
    if (letGo === null) {
      console.error('Another start installs or builds: waiting for it …');
      await callHolder(name);
      continue;
    }
    install();
    if (!isBuilt()) run('Building', process.execPath, [join(root, 'scripts/build.mjs')]);
    letGo();
    return;
  }
}
