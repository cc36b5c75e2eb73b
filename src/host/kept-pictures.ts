/** Pictures that somebody has chosen: the store backend reads them by their paths, which the page can't name. */
import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { extname, join, resolve } from 'node:path';
import type { HostApi } from './host-api';
import type { Places } from './places';
import { replaceFile } from './replace-file';

const MONTH = 31 * 24 * 60 * 60 * 1000;

export function keptPictures({ dataFolder }: Pick<Places, 'dataFolder'>): Pick<HostApi, 'keepPicture'> {
  const folder = resolve(dataFolder, 'pictures');

  function removeOld(): void {
    for (const name of readdirSync(folder)) {
      const path = join(folder, name);
      if (statSync(path).mtimeMs < Date.now() - MONTH) rmSync(path, { force: true });
    }
  }

  let kept = 0;
  return {
    keepPicture(name, bytes) {
      // Of the given name only a plain extension gets into the path: `../../a.jpg` leaves `.jpg`,
      // and a name without one leaves nothing.
      const kind = /^\.\w+$/.exec(extname(name))?.[0] ?? '';
      mkdirSync(folder, { recursive: true });
      // Comes after `mkdirSync`, as reading a folder that isn't there would throw.
      removeOld();
      // Two pictures kept in the same millisecond differ by this number; it starts at 0 with each
      // `keptPictures` call, so the time is needed as well.
      kept += 1;
      const path = join(folder, `${Date.now()}-${kept}${kind}`);
      replaceFile(path, Buffer.from(bytes, 'base64'));
      return path;
    },
  };
}
