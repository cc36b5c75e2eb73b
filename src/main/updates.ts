/** The updates that a till takes between two installers. One road for all; how they differ stands in the table. */
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { unzipSync } from 'fflate';
import { parseConfigRecord } from '@/host/config-record';
import { replaceFile } from '@/host/replace-file';
import { type Checksums, isAsDescribed } from './checksum';
import { addressFrom, DownloadRefused, download, pathInside } from './download';
import { type Folders, readRecord } from './folders';
import {
  type FileChange,
  hasJustFailed,
  install,
  isPlanned,
  planInstallation,
  putFile,
} from './installation';
import type { Log } from './log';
import { programVersion, recordedVersions, recordVersions, type Versions } from './recorded-versions';
import { resourceFiles } from './resource-package';
import { isNewer, isSameRelease } from './versions';

/** Named as in the manifest: script package, extra files, the folder `resources`, the store backend's library. */
export type UpdateKind = 'asarFile' | 'downloadFile' | 'upgradeFile' | 'jarFile';

interface OfferedFile extends Checksums {
  filename: string;
  destpath: string;
}

interface Offer extends OfferedFile {
  version?: string;
  url: string;
}

/** What the service centre offers. */
interface Manifest {
  data?: { url: string; fileVersion?: string };
  asarFile?: Offer;
  jarFile?: Offer;
  upgradeFile?: Offer;
  downloadFile?: Offer[];
}

interface Update {
  offered(manifest: Manifest): string | undefined;
  /** Where the installed version is recorded; without it `config/version` says it. */
  recordedAs?: keyof Versions;
  /** Only an update with the library's own major and minor version fits. */
  fitsLibrary?: true;
  files(manifest: Manifest): (OfferedFile & { folder: string })[];
}

/** The address ends with the registration node. */
const inNode = (folder: string, node: string) => `${folder}${node}/`;

const updates = (node: () => string): Record<UpdateKind, Update> => ({
  asarFile: {
    offered: ({ asarFile }) => asarFile?.version,
    recordedAs: 'asarVersion',
    fitsLibrary: true,
    files: ({ data, asarFile }) => [{ ...asarFile!, folder: data!.url }],
  },
  downloadFile: {
    offered: ({ data }) => data?.fileVersion,
    recordedAs: 'fileVersion',
    fitsLibrary: true,
    files: ({ downloadFile }) => downloadFile!.map((file) => ({ ...file, folder: inNode(file.url, node()) })),
  },
  upgradeFile: {
    offered: ({ upgradeFile }) => upgradeFile?.version,
    files: ({ upgradeFile }) => [{ ...upgradeFile!, folder: inNode(upgradeFile!.url, node()) }],
  },
  jarFile: {
    offered: ({ jarFile }) => jarFile?.version,
    recordedAs: 'version',
    files: ({ data, jarFile }) => [{ ...jarFile!, folder: data!.url }],
  },
});

interface UpdaterOptions {
  folders: Folders;
  /** Milliseconds without a sign of life after which a server is given up. */
  patience: number;
  log: Log;
  /** The running program holds the library open. */
  libraryRuns: boolean;
}

interface Fetched {
  changes: FileChange[];
  versions: Versions;
  /** Some of the extra files could not be had. */
  isPart: boolean;
}

/** Each update has a folder of its own, from the first byte until it is in place. */
export const updatesFolder = ({ data }: Pick<Folders, 'data'>) => join(data, 'updates');

export function programUpdates({ folders, patience, log, libraryRuns }: UpdaterOptions) {
  const { program, config } = folders;
  const table = updates(() => String(readRecord(config, 'posRegister.json')['pos.node'] || 'wrpz'));
  const workOf = (kind: UpdateKind) => join(updatesFolder(folders), kind);
  const prepared = new Map<UpdateKind, Fetched>();
  let progress = { received: 0, total: 0 };

  const manifestAddress = () => {
    const { update } = readRecord(config, 'updateUrl.json') as { update?: { url?: string } };
    return update?.url;
  };
  const readManifest = (): Manifest => {
    try {
      return readRecord(config, 'updateConfig') as Manifest;
    } catch {
      return {};
    }
  };
  const fetchFile = async (address: string, file: string, name: string, clocks?: Set<NodeJS.Timeout>) => {
    progress = { received: 0, total: 0 };
    const onProgress = (received: number, total: number) => {
      progress = { received, total };
    };
    try {
      await download(address, file, { patience, clocks, onProgress });
    } catch (failure) {
      const refused = failure instanceof DownloadRefused;
      log(refused ? `服务器下载更新文件失败！文件名：${name}` : `服务器下载更新文件失败:${failure}`);
      throw failure;
    }
  };

  /** Puts each file in place by itself: those that are there stay when a later one fails. */
  const installOneByOne = ({ changes, versions, isPart }: Fetched): 'all' | 'nothing' | 'part' => {
    const failures = changes.flatMap(({ source, target }) => {
      try {
        statSync(dirname(target));
        putFile(source!, target);
        return [];
      } catch (failure) {
        log(`文件更新失败:${failure}`);
        return [failure];
      }
    });
    rmSync(workOf('downloadFile'), { recursive: true, force: true, maxRetries: 5 });
    if (failures.length > 0) throw failures[0];
    if (isPart) return 'part';
    recordVersions(config, versions);
    log('file change success！');
    return changes.length > 0 ? 'all' : 'nothing';
  };

  /** What one file of the update changes, once it is fetched and checked. */
  const fetchChanges = async (
    kind: UpdateKind,
    offered: OfferedFile & { folder: string },
    place: number,
    clocks: Set<NodeJS.Timeout>,
  ) => {
    const { folder, filename, destpath, ...described } = offered;
    const [source, unpacked] = ['fetched', 'unpacked'].map((name) =>
      join(workOf(kind), `${name}-${place}`),
    ) as [string, string];
    const targetOf = (name: string) => pathInside(program, pathInside(resolve(program, destpath), name));
    const itself = kind === 'upgradeFile' ? [] : [{ source, target: targetOf(filename) }];
    await fetchFile(addressFrom(manifestAddress()!, folder + filename), source, filename, clocks);
    if (!(await isAsDescribed(source, described))) throw new Error(`${filename} is not what was announced`);
    log(`${filename} Download success!`);
    if (kind === 'upgradeFile') {
      const version = readManifest().upgradeFile!.version!;
      return resourceFiles(unpack(source, unpacked), version, `${unpacked}-version`, folders, log);
    }
    if (kind !== 'asarFile') return itself;
    return [
      ...itself,
      ...unpack(source, unpacked).map(({ name, file }) => ({ source: file, target: targetOf(name) })),
    ];
  };

  return {
    /** The manifest afresh, in place of the one that the last start has left. */
    async fetchUpdateConfig(): Promise<void> {
      const address = manifestAddress();
      if (!address) return;
      const file = join(updatesFolder(folders), 'updateConfig');
      mkdirSync(dirname(file), { recursive: true });
      await fetchFile(address, file, 'updateConfig');
      const text = readFileSync(file, 'utf8');
      rmSync(file);
      if (!parseConfigRecord(text)) throw new Error('the update manifest holds no record');
      replaceFile(join(config, 'updateConfig'), text);
    },

    /** The version that is offered, when the till should have it. */
    dueUpdate(kind: UpdateKind): string | null {
      if (hasJustFailed(workOf(kind))) return null;
      if (kind === 'downloadFile' && !existsSync(join(config, 'posRegister.json'))) return null;
      const { offered, recordedAs, fitsLibrary } = table[kind];
      const manifest = readManifest();
      const recorded = recordedVersions(config) ?? {};
      const running = programVersion(config);
      const library = String(recorded.version || running);
      const installed = recordedAs
        ? String(recorded[recordedAs] || (recordedAs === 'version' ? library : '0.0.0'))
        : running;
      const version = offered(manifest) || '0.0.0';
      log(`${kind}: configVersion= ${version},oldVersion= ${installed},jarVersion=${library}`);
      const fits = !fitsLibrary || isSameRelease(version, library);
      // An update that is planned comes with the next start, and can't come sooner.
      return fits && isNewer(version, installed) && !isPlanned(workOf(kind)) ? version : null;
    },

    /** Fetches, checks and unpacks what is offered, apart from the program. */
    async fetchUpdate(kind: UpdateKind): Promise<void> {
      const { offered, recordedAs, files } = table[kind];
      const manifest = readManifest();
      const version = offered(manifest)!;
      const work = workOf(kind);
      prepared.delete(kind);
      rmSync(work, { recursive: true, force: true, maxRetries: 5 });
      mkdirSync(work, { recursive: true });

      // Side by side, so several silent files cost no more time than one. The shared clocks let a server send them in turn.
      const clocks = new Set<NodeJS.Timeout>();
      const fetched = await Promise.allSettled(
        files(manifest).map((file, place) => fetchChanges(kind, file, place, clocks)),
      );
      const failure = fetched.find((each) => each.status === 'rejected');
      // Extra files don't need each other: those that were fetched are installed all the same.
      if (failure && kind !== 'downloadFile') throw failure.reason;
      const changes = fetched.flatMap((each) => (each.status === 'fulfilled' ? each.value : []));
      // Until a library version is recorded, the program's own stands in for it: now it is written down.
      const library = recordedVersions(config)?.version ? {} : { version: programVersion(config) };
      const versions = recordedAs ? { ...library, [recordedAs]: version } : {};
      prepared.set(kind, { changes, versions, isPart: failure !== undefined });
    },

    updateProgress: () => progress,

    installUpdate(kind: UpdateKind): 'all' | 'nothing' | 'part' {
      const update = prepared.get(kind);
      if (!update) throw new Error(`${kind} was not fetched`);
      prepared.delete(kind);
      const work = workOf(kind);
      if (kind === 'downloadFile') return installOneByOne(update);
      planInstallation(work, update.changes, update.versions);
      if (kind === 'upgradeFile' || (kind === 'jarFile' && libraryRuns)) return 'all';
      install(work, config);
      log(`${kind} change success！`);
      return 'all';
    },
  };
}

interface Unpacked {
  /** Folders and name as the archive writes them. */
  name: string;
  file: string;
}

/** No name in an archive leads out of the folder into which it is unpacked. */
function unpack(archive: string, folder: string): Unpacked[] {
  const entries = Object.entries(unzipSync(readFileSync(archive)));
  return entries
    .filter(([name]) => !name.endsWith('/'))
    .map(([name, content]) => {
      const file = pathInside(folder, name);
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, content, { flush: true });
      return { name, file };
    });
}
