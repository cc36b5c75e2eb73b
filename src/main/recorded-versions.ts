/** Which versions the till runs, in its configuration folder. Every writer changes its own field in the file as it is now. */
import { join } from 'node:path';
import { configFolder } from '@/host/config-folder';
import { replaceFile } from '@/host/replace-file';
import { readRecord } from './folders';

export type Versions = Partial<Record<'version' | 'asarVersion' | 'fileVersion', string>>;

/** The installed versions and switches; null when the file is missing or damaged. */
export function recordedVersions(config: string): Record<string, unknown> | null {
  try {
    return readRecord(config, 'update.json');
  } catch {
    return null;
  }
}

export function recordVersions(config: string, versions: Versions): void {
  if (Object.keys(versions).length === 0) return;
  const recorded = recordedVersions(config);
  if (recorded === null) configFolder(config).setAsideConfigFile('update.json');
  replaceFile(join(config, 'update.json'), JSON.stringify({ ...recorded, ...versions }, null, 2));
}

/** The program's files as `config/version` names them. */
export function programVersion(config: string): string {
  try {
    return String(readRecord(config, 'version').version || '0.0.0');
  } catch {
    return '0.0.0';
  }
}
