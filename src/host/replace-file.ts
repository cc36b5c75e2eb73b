import { closeSync, fsyncSync, openSync, rmSync, writeFileSync } from 'node:fs';
import { renamePatiently } from '../../scripts/rename.mjs';

/**
 * Written beside its place, flushed and renamed over it: a power cut leaves the old file or the new one, never
 * half of one. `beside` is for those who look there for what a cut has left.
 */
export function replaceFile(
  path: string,
  content: string | Uint8Array,
  beside = `${path}.${process.pid}.new`,
): void {
  try {
    const file = openSync(beside, 'w');
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renamePatiently(beside, path);
  } catch (failure) {
    rmSync(beside, { force: true });
    throw failure;
  }
}
