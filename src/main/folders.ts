import { execFile } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { parseConfigRecord } from '@/host/config-record';
import { replaceFile } from '@/host/replace-file';
import { renamePatiently } from '../../scripts/rename.mjs';
import type { Log } from './log';

export interface Folders {
  /** Holds the shipped `config` and `resources`. */
  program: string;
  config: string;
  /** Database, log and browser profile. */
  data: string;
}

/** Makes the folders from the shipped defaults where they are empty. Raises when the till can't write into them. */
export function openFolders({ program, config, data }: Folders): void {
  mkdirSync(data, { recursive: true });
  if (!existsSync(config) || readdirSync(config).length === 0) {
    // Put in place whole, so that a start cut short leaves the folder empty and not half filled.
    const fresh = `${config}.new`;
    rmSync(fresh, { recursive: true, force: true });
    copyWhole(join(program, 'config'), fresh);
    rmSync(config, { recursive: true, force: true });
    renamePatiently(fresh, config);
  }
  for (const folder of [data, config]) tryToWrite(join(folder, 'room'));
  addNewFiles({ program, config, data });
  renewKeys({ program, config, data });
  keepDefaults(join(program, 'config'), config, copiedDefaults({ data }));
}

/** A file, or a folder file by file: what Node has for whole folders fails on Windows in paths with Chinese characters. */
function copyWhole(from: string, to: string): void {
  if (!statSync(from).isDirectory()) {
    replaceFile(to, readFileSync(from));
    return;
  }
  mkdirSync(to, { recursive: true });
  for (const name of readdirSync(from)) copyWhole(join(from, name), join(to, name));
}

/**
 * Copies of the defaults that the till has taken over. A newer program brings others, so only a file that differs from
 * its copy here was changed by the shop.
 */
export const copiedDefaults = ({ data }: Pick<Folders, 'data'>): string => join(data, 'copied-config');

function keepDefaults(shipped: string, own: string, kept: string): void {
  mkdirSync(kept, { recursive: true });
  for (const name of readdirSync(shipped)) {
    const from = join(shipped, name);
    const copy = join(kept, name);
    if (statSync(from).isDirectory()) keepDefaults(from, join(own, name), copy);
    else if (!existsSync(copy) && isSameFile(from, join(own, name))) copyWhole(from, copy);
  }
}

export const isSameFile = (one: string, other: string): boolean =>
  existsSync(one) && existsSync(other) && readFileSync(one).equals(readFileSync(other));

/** Functions that a newer program has moved to other keys move with it, unless the shop has changed its table of keys. */
function renewKeys({ program, config, data }: Folders): void {
  const name = 'shortcut.json';
  const shipped = join(program, 'config', name);
  const [own, copied] = [join(config, name), join(copiedDefaults({ data }), name)];
  if (!isSameFile(own, copied) || isSameFile(own, shipped)) return;
  for (const old of [own, copied]) copyWhole(shipped, old);
}

/** What the till was shipped with before it kept a list of that. */
const FIRST_SHIPPED = [
  'config',
  'config_collect_index',
  'shortcut.json',
  'update.json',
  'updateUrl.json',
  'version',
];

/**
 * A file that is new in a release is added once to the till's configuration. A file that the till has had and lost isn't:
 * its operator is told, because the shop's own settings stood in it.
 */
function addNewFiles({ program, config, data }: Folders): void {
  const list = join(data, 'shipped-config');
  const had = existsSync(list) ? readFileSync(list, 'utf8').split('\n') : FIRST_SHIPPED;
  const shipped = readdirSync(join(program, 'config'));
  const added = shipped.filter((name) => !had.includes(name));
  if (added.length === 0) return;
  for (const name of added)
    if (!existsSync(join(config, name))) copyWhole(join(program, 'config', name), join(config, name));
  replaceFile(list, [...had, ...added].join('\n'));
}

/** On a full disk no sale could be saved. */
function tryToWrite(file: string): void {
  try {
    writeFileSync(file, Buffer.alloc(100_000));
  } finally {
    rmSync(file, { force: true });
  }
}

/** The folders hold password records and customers' numbers: other users of the machine have no business there. */
export function closeToOthers({ config, data }: Folders, log: Log): void {
  for (const folder of [data, config]) {
    if (process.platform === 'win32') {
      // Without his domain, the user's name may mean somebody else on this machine.
      const user = [process.env.USERDOMAIN, userInfo().username].filter(Boolean).join('\\');
      // Besides the user: the system and the administrators.
      const rights = [user, '*S-1-5-18', '*S-1-5-32-544'].map((who) => `${who}:(OI)(CI)F`);
      const close = [folder, '/inheritance:r', '/grant:r', ...rights];
      execFile('icacls', close, { windowsHide: true }, (failure) => failure && log(failure));
      continue;
    }
    try {
      chmodSync(folder, 0o700);
    } catch (failure) {
      log(`${folder} can be read by others`, String(failure));
    }
  }
}

/** The record in a file of the configuration folder. Raises when it can't be read. */
export function readRecord(folder: string, name: string): Record<string, unknown> {
  const record = parseConfigRecord(readFileSync(join(folder, name), 'utf8'));
  if (record === null) throw new Error(`${name} holds no record`);
  return record;
}
