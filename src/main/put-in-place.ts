import { copyFileSync, existsSync, rmSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { renamePatiently } from '../../scripts/rename.mjs';
import type { Log } from './log';

/** A file that an update brings or, without a source, takes away. */
export interface FileChange {
  /** Folder and name as the update writes them. */
  name: string;
  target: string;
  source?: string;
}

const attempt = (log: Log, heading: string, act: () => void) => {
  try {
    act();
  } catch (failure) {
    log(heading, String(failure));
    throw failure;
  }
};

/** Makes all the changes or none: when one fails, the files are as they were before. */
export function putInPlace(changes: FileChange[], log: Log): void {
  const arriving = ({ target }: FileChange) => `${target}.new`;
  const former = ({ target }: FileChange) => `${target}.old`;
  const begun: FileChange[] = [];
  try {
    // What takes long or may lack room comes first; what follows are renamings.
    for (const change of changes) {
      const { source, target } = change;
      if (source) {
        attempt(log, 'jar stat:', () => statSync(dirname(target)));
        copyFileSync(source, arriving(change));
      }
      rmSync(former(change), { force: true });
      if (existsSync(target)) copyFileSync(target, former(change));
    }
    for (const change of changes) {
      begun.push(change);
      if (change.source) attempt(log, 'jar rename:', () => renamePatiently(arriving(change), change.target));
      else rmSync(change.target, { force: true });
    }
  } catch (failure) {
    for (const change of begun.reverse()) {
      if (existsSync(former(change))) copyFileSync(former(change), change.target);
      else rmSync(change.target, { force: true });
    }
    throw failure;
  } finally {
    for (const change of changes) {
      rmSync(arriving(change), { force: true });
      rmSync(former(change), { force: true });
    }
  }
  for (const { name, source } of changes) log(`${name} file ${source ? 'copy' : 'delete'} success！`);
}
