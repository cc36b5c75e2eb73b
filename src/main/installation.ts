/**
 * Files that belong together are put in place all or none, whatever ends the program meanwhile: until all is done, a
 * plan stands in the update's own folder, and the next start finishes it.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { replaceFile } from '@/host/replace-file';
import { recordVersions, type Versions } from './recorded-versions';

/** A file that an update brings or, without a source, takes away. */
export interface FileChange {
  target: string;
  source?: string;
}

interface Plan {
  changes: FileChange[];
  /** What `update.json` says when all is done. */
  versions: Versions;
  step: 'ready' | 'begun' | 'failed';
}

const planIn = (folder: string) => join(folder, 'plan.json');

/** From now on the next start makes the changes, unless `install` has made them before. */
export function planInstallation(folder: string, changes: FileChange[], versions: Versions = {}): void {
  replaceFile(planIn(folder), JSON.stringify({ changes, versions, step: 'ready' } satisfies Plan));
}

export const isPlanned = (folder: string): boolean => existsSync(planIn(folder));

/** When a change fails, the files are as they were before, and this raises. */
export function install(folder: string, config: string): void {
  const plan: Plan = JSON.parse(readFileSync(planIn(folder), 'utf8'));
  const { changes, versions } = plan;
  const former = (place: number) => join(folder, `former-${place}`);
  const enter = (step: Plan['step']) => {
    plan.step = step;
    replaceFile(planIn(folder), JSON.stringify(plan));
  };
  let failure: unknown;
  try {
    if (plan.step === 'ready') {
      changes.forEach(({ target }, place) => {
        if (existsSync(target)) putFile(target, former(place));
      });
      enter('begun');
    }
    if (plan.step === 'begun') {
      changes.forEach(change);
      recordVersions(config, versions);
    }
  } catch (reason) {
    failure = reason;
    if (plan.step === 'begun') enter('failed');
  }
  if (plan.step === 'failed') {
    failure ??= new Error('taken back by the run after the one that failed');
    changes.forEach(({ target }, place) => {
      change({ target, source: existsSync(former(place)) ? former(place) : undefined });
    });
  }
  // The plan goes first: what is left of a folder that is half deleted must not be put in place.
  rmSync(planIn(folder));
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  if (failure) throw failure;
}

function change({ target, source }: FileChange): void {
  if (source) putFile(source, target);
  else rmSync(target, { force: true });
}

export function putFile(source: string, target: string): void {
  mkdirSync(dirname(target), { recursive: true });
  replaceFile(target, readFileSync(source));
}

/** Makes the changes that earlier runs have left to be done. Answers the names of the updates that are now in place. */
export function installPlanned(updates: string, config: string, failed: (reason: unknown) => void): string[] {
  if (!existsSync(updates)) return [];
  return readdirSync(updates).filter((name) => {
    const folder = join(updates, name);
    if (!isPlanned(folder)) return false;
    try {
      install(folder, config);
      return true;
    } catch (reason) {
      failed(reason);
      writeFileSync(failureOf(folder), '');
      return false;
    }
  });
}

const failureOf = (folder: string) => `${folder}.failed`;
const day = 24 * 60 * 60 * 1000;

/** An update that has failed waits for a day: tried again at each login, it would keep everybody from logging in. */
export function hasJustFailed(folder: string): boolean {
  const failure = statSync(failureOf(folder), { throwIfNoEntry: false });
  return failure !== undefined && Date.now() - failure.mtimeMs < day;
}
