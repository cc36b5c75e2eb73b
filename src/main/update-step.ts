/*
 * Brings the till up to date before its main window opens. The manifest is fetched first and its
 * version compared with the installed one; only a newer one leads to an optional notice, the
 * downloads, a plan and the installation. Downloads gather in a work folder, and installing begins
 * only when all of them have arrived and been checked. Failures travel up as exceptions and end in
 * the log, so the window opens with or without an update.
 */
import { mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { parseConfigRecord } from '@/host/config-record';
import { replaceFile } from '@/host/replace-file';
import { type Checksums, isAsDescribed } from './checksum';
import { addressFrom, DownloadRefused, download, pathInside } from './download';
import { type Folders, readRecord } from './folders';
import { type FileChange, install, isPlanned, planInstallation } from './installation';
import type { Log } from './log';
import { recordedVersions } from './recorded-versions';
import { updatesFolder } from './updates';
import { isNewer } from './versions';

/** A message with one button. */
export interface Notice {
  title: string;
  message: string;
  detail?: string;
  button: string;
}

interface UpdateStep {
  folders: Folders;
  /** The program's own version. */
  version: string;
  /** Milliseconds without a sign of life after which a server is given up. */
  patience: number;
  log: Log;
  /** Resolves when the button is pressed. */
  show(notice: Notice): Promise<void>;
  /** Opens the main window: how the step ends, whatever happens in it. */
  createWindow(): Promise<void>;
}

/** What the service centre offers. */
interface Manifest {
  /**
   * The url is a prefix to which each filename is appended directly, so "files/" and "a.jar" give
   * "files/a.jar".
   */
  data: { version?: string; url: string; isMust?: boolean; qq?: string; message?: string };
  file?: ManifestFile[];
}

interface ManifestFile extends Checksums {
  filename: string;
  destpath: string;
  /**
   * Entries of type asar are passed over, delete removes the target, and an empty or absent type
   * copies the file.
   */
  type?: '' | 'delete' | 'asar';
}

interface NamedChange extends FileChange {
  /** Folder and name as the update writes them. */
  name: string;
}

export async function updateInit(step: UpdateStep): Promise<void> {
  const work = join(updatesFolder(step.folders), 'file');
  const clear = () => {
    // What could neither be finished nor taken back is left to the next start.
    if (!isPlanned(work)) rmSync(work, { recursive: true, force: true, maxRetries: 5 });
  };
  try {
    // Removes what an interrupted run left. If a plan is still there the folder stays, and
    // creating it again does no harm.
    clear();
    mkdirSync(work, { recursive: true });
    // Clearing follows success and failure alike, and inside the try, so trouble with removing
    // files is logged and doesn't keep the window from opening.
    await update(step, work).finally(clear);
  } catch (failure) {
    step.log('Exception Starting', failure);
  }
  await step.createWindow();
}

async function update(step: UpdateStep, work: string): Promise<void> {
  const { folders, version, log } = step;
  const address = manifestAddress(folders.config);
  if (!address) return log('updateUrl.json names no update server');
  const manifest = await fetchManifest(step, address, work);
  const versions = recordedVersions(folders.config);
  // The record counts before the program's own version: 7.19.9 recorded and 7.0.0 built in give
  // 7.19.9. Without a readable record the own version is used.
  const installed = String(versions?.version || version);
  const offered = String(manifest.data.version || version);
  log(`configVersion= ${offered},oldVersion= ${installed}`);
  if (!isNewer(offered, installed)) return log('Dev or Not Update');

  log('update start jar');
  // Only the boolean true announces an update; the text "true" would install without a notice.
  const announced = manifest.data.isMust === true;
  // Waits for the button without a time limit, and no file of the update is downloaded before it
  // is pressed.
  if (announced) await step.show(announcement(manifest));
  const changes = await fetchFiles(step, manifest, address, work);
  // install receives just the work folder and the configuration folder, so the changes and the
  // version to be recorded must be in the plan by then.
  planInstallation(work, changes, { version: offered });
  try {
    install(work, folders.config);
  } catch (failure) {
    log('jar rename:', String(failure));
    throw failure;
  }
  // Reached only when install didn't throw, so these lines report changes that were made.
  for (const { name, source } of changes) log(`${name} file ${source ? 'copy' : 'delete'} success！`);
  if (announced) await step.show({ title: '更新信息', message: '更新成功，请重新启动！', button: '确定' });
}

function manifestAddress(config: string): string | undefined {
  const { update } = readRecord(config, 'updateUrl.json') as { update?: { url?: string } };
  return update?.url;
}

async function fetchFile(
  step: UpdateStep,
  address: string,
  file: string,
  name: string,
  signal?: AbortSignal,
) {
  try {
    await download(address, file, { patience: step.patience, signal });
  } catch (failure) {
    // Only a refusal by the server is logged with the file's name; silence or an abort is just
    // passed on.
    if (failure instanceof DownloadRefused) step.log(`服务器下载更新文件失败！文件名：${name}`);
    throw failure;
  }
}

async function fetchManifest(step: UpdateStep, address: string, work: string): Promise<Manifest> {
  const name = 'updateConfig';
  const file = join(work, name);
  await fetchFile(step, address, file, name);
  const text = readFileSync(file, 'utf8');
  const manifest = parseConfigRecord(text) as Manifest | null;
  if (!manifest?.data) throw new Error('the update manifest holds no data');
  // Saved after the check for data, so a damaged manifest doesn't replace the copy from an earlier
  // start. The copy is also renewed when the version turns out not to be newer.
  replaceFile(join(step.folders.config, name), text);
  return manifest;
}

/** Downloads all files of the update; the first that fails ends the others. */
async function fetchFiles(
  step: UpdateStep,
  { data, file = [] }: Manifest,
  address: string,
  work: string,
): Promise<NamedChange[]> {
  const others = new AbortController();
  // All downloads start at once. As the callback is async, even a path refused before its download
  // becomes a rejected promise and not an exception thrown from map.
  const fetched = file
    .filter(({ type }) => type !== 'asar')
    .map(async ({ filename, destpath, type, ...described }, index): Promise<NamedChange> => {
      // Worked out before the download, so an entry that leads out of the program is never
      // requested.
      const target = targetOf(step.folders.program, destpath, filename);
      // The position names the file, as 0, 1, 2 after the asar entries are dropped; equal file
      // names for different folders can't overwrite each other here.
      const source = join(work, String(index));
      await fetchFile(step, addressFrom(address, data.url + filename), source, filename, others.signal);
      if (!(await isAsDescribed(source, described))) throw new Error(`${filename} is not what was announced`);
      step.log(`${filename}Download success!`);
      // A missing folder is noticed here, while the old files are still untouched. A deletion
      // doesn't need its folder to exist.
      if (type !== 'delete') findFolder(step, target);
      // The missing source is what marks a deletion for the later steps, although an answer was
      // downloaded for it.
      return { name: destpath + filename, target, source: type === 'delete' ? undefined : source };
    });
  try {
    return await Promise.all(fetched);
  } catch (failure) {
    others.abort();
    // Promise.all rejects at the first failure while other downloads may still be writing. They
    // must have ended before the caller clears the work folder.
    await Promise.allSettled(fetched);
    throw failure;
  }
}

function findFolder({ log }: UpdateStep, target: string): void {
  try {
    statSync(dirname(target));
  } catch (failure) {
    log('jar stat:', String(failure));
    throw failure;
  }
}

/** The server names folder and file; neither leads out of where it belongs. */
const targetOf = (program: string, destpath: string, filename: string) =>
  pathInside(program, pathInside(resolve(program, destpath), filename));

function announcement({ data: { qq, message } }: Manifest): Notice {
  const lines = ['系统优化升级 ', '点击立即更新之后，请稍等!', '更新完毕会自动启动 POS'];
  // The contact and the server's own message are optional and come last, each on its own line.
  if (qq) lines.push(`如有问题请及时联系QQ:${qq}`);
  if (message) lines.push(message);
  return {
    title: 'TVL POS 更新信息',
    message: '请点击立即更新！',
    detail: lines.join('\n'),
    button: '立即更新',
  };
}
