import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isDamaged } from './config-folder';
import type { HostApi } from './host-api';
import type { Places } from './places';

/** Compares the till's configuration folder with the files that the program is shipped with. */
export const shippedFiles = ({
  programFolder,
  configFolder,
}: Places): Pick<HostApi, 'unreadableConfigFiles'> => ({
  unreadableConfigFiles: () =>
    readdirSync(join(programFolder, 'config')).filter((name) => {
      const place = join(configFolder, name);
      const text = existsSync(place) ? readFileSync(place, 'utf8') : '';
      return text === '' || isDamaged(text);
    }),
});
