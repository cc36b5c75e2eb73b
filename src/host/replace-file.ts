import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';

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
    moveOver(beside, path);
  } catch (failure) {
    rmSync(beside, { force: true });
    throw failure;
  }
}

/** A virus scanner may hold the old file for a moment. */
function moveOver(from: string, to: string): void {
  for (let attemptsLeft = 5; ; attemptsLeft--) {
    try {
      renameSync(from, to);
      return;
    } catch (failure) {
      if (attemptsLeft === 0) throw failure;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 30);
    }
  }
}
