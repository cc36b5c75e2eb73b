import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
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

function install() {
  const doing = 'Installing what is missing';
  const args = ['install', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'];
  const npm = process.env.npm_execpath;
  if (npm?.endsWith('.js')) run(doing, process.execPath, [npm, ...args]);
  else run(doing, 'npm', args, { shell: process.platform === 'win32' });
}

/** Installs and builds what is missing or stale. Two starts at once don't do it twice. */
export async function prepare() {
  const name = `till-prepare-${createHash('sha1').update(root).digest('hex')}`;
  while (!isInstalled() || !isBuilt()) {
    const letGo = await hold(name);
    if (letGo === null) {
      await callHolder(name);
      continue;
    }
    if (!isInstalled()) install();
    if (!isBuilt()) run('Building', process.execPath, [join(root, 'scripts/build.mjs')]);
    letGo();
    return;
  }
}
