import { chmodSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { parse } from 'yaml';
import type { UpdaterMessage } from '@/core/shell';
import { isAsDescribed } from './checksum';
import { addressFrom, type DownloadOptions, download, get, pathInside } from './download';
import { type Folders, readRecord } from './folders';
import type { Log } from './log';
import { isNewer } from './versions';

interface UpdaterOptions {
  folders: Folders;
  /** The program's own version. */
  version: string;
  /** Milliseconds without a sign of life after which the feed is given up. */
  patience: number;
  log: Log;
  /** Resolves when the page has heard it. */
  sendStatus(message: UpdaterMessage): unknown;
  /** Ends the program and starts the installer. */
  quitAndInstall(installer: string): void;
}

/** What the feed says of its newest installer. */
interface Release {
  version: string;
  path: string;
  sha512: string;
}

/** Time for the page to answer before the installation starts by itself. */
const installDelay = 30_000;

/** The folder of the till's registration node in the update feed. */
export function feedAddress({ program, config }: Pick<Folders, 'program' | 'config'>): string {
  const { url } = parse(readFileSync(join(program, 'resources', 'app-update.yml'), 'utf8')) as {
    url: string;
  };
  return `${url}${readRecord(config, 'posRegister.json')['pos.node'] || 'wrpz'}/`;
}

/** Looks for a newer installer of the program, fetches it in the background and reports to the page. */
export function automaticUpdater(options: UpdaterOptions) {
  const { folders, version, patience, log, sendStatus } = options;
  const folder = join(folders.data, 'installer');
  let installer: string | undefined;
  let unanswered: NodeJS.Timeout | undefined;
  let waits = false;

  const report = (message: UpdaterMessage) => {
    log(message.text);
    return sendStatus(message);
  };

  const install = (reason: string) => {
    if (!installer) return;
    log(reason);
    options.quitAndInstall(installer);
  };

  const wait = (yes: boolean) => {
    waits = yes;
    clearTimeout(unanswered);
  };

  /** The page may stand still in the middle of a sale, waiting for its store: its time begins when it hears the offer. */
  const offer = async () => {
    wait(false);
    await report({ text: 'Update downloaded.  Will quit and install in 30 seconds.', code: 'install' });
    if (!waits) unanswered = setTimeout(() => install('自动安装并重启'), installDelay);
  };

  const fetchInstaller = (release: Release, address: string): Promise<string> => {
    rmSync(folder, { recursive: true, force: true });
    mkdirSync(folder);
    let shown = -1;
    return downloadInstaller(release, address, folder, {
      patience,
      onProgress(received, total) {
        const percent = total ? Math.min(100, (received / total) * 100) : 0;
        if (Math.floor(percent) === shown) return;
        shown = Math.floor(percent);
        sendStatus({ text: 'Download progress...', code: 'loading', pro: { percent } });
      },
    });
  };

  return {
    async check(address: string): Promise<void> {
      try {
        report({ text: 'Checking for update...', code: 'checked' });
        const release = await newestRelease(address, patience);
        if (!isNewer(release.version, version)) {
          report({ text: 'Update not available.', code: 'invalid' });
          report({ text: JSON.stringify(release), code: 'invalid' });
          return;
        }
        report({ text: 'Update available', code: 'valid' });
        installer = await fetchInstaller(release, address);
        await offer();
      } catch (failure) {
        report({ text: 'Error in auto-updater', code: 'error' });
        report({ text: String(failure), code: 'error' });
      }
    },
    /** The page agrees: no need to wait any longer. */
    installNow: () => install('确认安装并重启'),
    /** Somebody is selling: the page will agree when he has time. */
    wait: () => wait(true),
    /** A page that was loaded anew knows nothing of the installer. */
    offerAgain: async () => installer && offer(),
  };
}

export async function newestRelease(address: string, patience: number): Promise<Release> {
  const answer = await get(addressFrom(address, 'latest.yml'), AbortSignal.timeout(patience));
  if (!answer.ok) throw new Error(`latest.yml: ${answer.status}`);
  const release = parse(await answer.text()) as Partial<Release> | null;
  if (!release?.version || !release.path || !release.sha512)
    throw new Error('latest.yml describes no installer');
  return { version: String(release.version), path: release.path, sha512: release.sha512 };
}

/** Where the installer of an address lies: under the address's last part. */
export const installerFile = (folder: string, address: string): string =>
  pathInside(folder, decodeURIComponent(address.slice(address.lastIndexOf('/') + 1)));

/** Downloads the installer into the folder; one that the feed's checksum doesn't fit is thrown away. */
export async function downloadInstaller(
  { path, sha512 }: Release,
  address: string,
  folder: string,
  options: DownloadOptions,
): Promise<string> {
  const source = addressFrom(address, path);
  const file = installerFile(folder, source);
  await download(source, file, options);
  if (!(await isAsDescribed(file, { sha512 }))) {
    rmSync(file);
    throw new Error(`${path} is not what the update feed describes`);
  }
  chmodSync(file, 0o755);
  return file;
}
