/** What a package of the folder `resources` changes, and which of the till's own files it leaves alone. */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseConfigRecord } from '@/host/config-record';
import { pathInside } from './download';
import { copiedDefaults, type Folders, isSameFile } from './folders';
import type { FileChange } from './installation';
import type { Log } from './log';

const keptFiles = ['qom-pos.properties', 'posRegister.json'];
const keptFolders = ['locales', 'logs', 'db', 'jdk', 'printer', 'bluebird', 'java', 'pos_common'];

/** Files of the till's own configuration folder that it writes itself: registration, money on its way, keys, versions. */
const ownConfig = /^(pos\w+|shortcut|update)\.json$/;

const updateAddress = 'updateUrl.json';

/** On Windows a file has one name, in whatever letters it is written. */
const plain = (name: string, platform = process.platform) =>
  platform === 'win32' ? name.toLowerCase() : name;

/** The protected file or folder in an entry's path, because of which it isn't installed. Null: it may be. */
export function keptBack(name: string, platform = process.platform): string | null {
  const isOne = (names: string[], candidate: string) =>
    names.some((kept) => plain(kept, platform) === plain(candidate, platform));
  const folders = name.split('/');
  const file = folders.pop()!;
  for (const folder of folders) {
    if (folder.includes('.asar') && !folder.includes('.asar.')) return null;
    if (isOne(keptFolders, folder)) return folder;
  }
  return isOne(keptFiles, file) ? file : null;
}

/** `record` is where the new version's own record can be written meanwhile. */
export function resourceFiles(
  entries: { name: string; file: string }[],
  version: string,
  record: string,
  folders: Folders,
  log: Log,
): FileChange[] {
  const { program, config } = folders;
  const changes = entries.flatMap(({ name, file: source }): FileChange[] => {
    const kept = keptBack(name);
    if (kept) {
      log(`当前文件${kept}删除`);
      return [];
    }
    const [, inResources] = /^resources\/(.+)/.exec(name) ?? [];
    if (!inResources) return [];
    const [, inConfig] = /^config\/(.+)/.exec(inResources) ?? [];
    if (!inConfig) return [{ source, target: pathInside(join(program, 'resources'), inResources) }];
    const shipped = { source, target: pathInside(join(program, 'config'), inConfig) };
    const own = { source, target: pathInside(config, inConfig) };
    const copied = { source, target: pathInside(copiedDefaults(folders), inConfig) };
    const staysOwn = ownConfig.test(plain(inConfig)) || isOurs(inConfig, { shipped, own, copied });
    return staysOwn ? [shipped] : [shipped, own, copied];
  });
  // The version comes last, whatever the package itself says of it.
  writeFileSync(record, `var base_pos=${JSON.stringify({ version })}`, { flush: true });
  const versions = [join(program, 'config'), config].map((folder) => join(folder, 'version'));
  return [...changes, ...versions.map((target) => ({ source: record, target }))];
}

type Places = Record<'shipped' | 'own' | 'copied', { source: string; target: string }>;

/** The till's own file stays: the shop has edited it, or its address for updates would be lost. */
function isOurs(name: string, { shipped, own, copied }: Places): boolean {
  if (!existsSync(own.target)) return false;
  if (plain(name) === plain(updateAddress)) return !namesAddress(shipped.source);
  return !isSameFile(existsSync(copied.target) ? copied.target : shipped.target, own.target);
}

function namesAddress(file: string): boolean {
  const record = parseConfigRecord(readFileSync(file, 'utf8')) as { update?: { url?: string } } | null;
  return Boolean(record?.update?.url);
}
