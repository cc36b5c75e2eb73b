import { renameSync } from 'node:fs';

const pause = 50;
const patience = 5000;

/**
 * Renames a file or folder, over what is there. A virus scanner holds what is new for a while, and until then Windows
 * lets nobody rename it.
 *
 * @param {string} from
 * @param {string} to
 */
export function renamePatiently(from, to) {
  for (const begun = performance.now(); ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (failure) {
      const { code } = /** @type {NodeJS.ErrnoException} */ (failure);
      const isHeld = ['EPERM', 'EACCES', 'EBUSY'].includes(code ?? '');
      if (!isHeld || performance.now() - begun > patience) throw failure;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pause);
    }
  }
}
