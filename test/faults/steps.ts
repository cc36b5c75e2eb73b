/**
 * Whatever a till does outside itself passes here: each call to the store, each operation on a file. The till can
 * be killed before or after any of them. What it does afterwards reaches nobody.
 */
import type * as Files from 'node:fs';

export const life = {
  /** Steps count while the till is at work. */
  counts: false,
  taken: 0,
  /** The till dies before step n at 2n, after it at 2n + 1. */
  diesAt: Number.POSITIVE_INFINITY,
  dead: false,
  last: '',
};

export function step<T>(name: string, act: () => T): T {
  if (!life.counts) return act();
  const place = 2 * life.taken++;
  dieAt(place, `before ${name}`);
  const result = act();
  dieAt(place + 1, `after ${name}`);
  return result;
}

/** A look at the till from outside is none of its steps. */
export function fromOutside<T>(look: () => T): T {
  const { counts } = life;
  life.counts = false;
  try {
    return look();
  } finally {
    life.counts = counts;
  }
}

function dieAt(place: number, where: string): void {
  if (!life.dead && place === life.diesAt) Object.assign(life, { dead: true, last: where });
  if (life.dead) throw new Error('the till is dead');
}

/** The cashier acts; only a dead till may break over it. */
export function unlessDead(act: () => void): void {
  try {
    act();
  } catch (failure) {
    onlyDead(failure);
  }
}

export function onlyDead(failure: unknown): void {
  if (!life.dead) throw failure;
}

/** The file system as the till has it. A text arrives on the disk in two halves. */
export function filesInSteps(files: typeof Files): typeof Files {
  const inSteps = Object.fromEntries(
    (['readFileSync', 'fsyncSync', 'renameSync', 'rmSync'] as const).map((name) => [
      name,
      (...args: unknown[]) => step(name, () => (files[name] as (...given: unknown[]) => unknown)(...args)),
    ]),
  );
  /** The till writes one file at a time: what is still open was left by a till that has died. */
  let written: number | null = null;
  const openSync = (...args: Parameters<typeof files.openSync>) =>
    step('openSync', () => {
      if (!life.counts) return files.openSync(...args);
      if (written !== null) files.closeSync(written);
      written = files.openSync(...args);
      return written;
    });
  const closeSync = (file: number) =>
    step('closeSync', () => {
      files.closeSync(file);
      if (file === written) written = null;
    });
  const writeFileSync = (file: number, text: string) => {
    if (!life.counts) return files.writeFileSync(file, text);
    const half = Math.floor(text.length / 2);
    step('the first half of a file', () => files.writeSync(file, text.slice(0, half)));
    step('the second half of a file', () => files.writeSync(file, text.slice(half)));
  };
  return {
    ...files,
    ...inSteps,
    openSync,
    closeSync,
    writeFileSync: writeFileSync as typeof files.writeFileSync,
  };
}
