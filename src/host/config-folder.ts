import { existsSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { HostApi } from './host-api';
import { replaceFile } from './replace-file';

type ConfigFolder = Pick<
  HostApi,
  'readConfigFile' | 'writeConfigFile' | 'deleteConfigFile' | 'setAsideConfigFile'
>;

/** The files of the configuration folder, by their plain names: none leads out of the folder. */
export function configFolder(folder: string): ConfigFolder {
  const placeOf = (name: string) => {
    if (!/^\w[\w.-]*$/.test(name)) throw new Error(`not a file of the configuration folder: ${name}`);
    return join(folder, name);
  };
  return {
    readConfigFile: (name) => {
      const place = placeOf(name);
      return existsSync(place) ? readFileSync(place, 'utf8') : null;
    },
    writeConfigFile: (name, text) => replaceFile(placeOf(name), text),
    deleteConfigFile: (name) => rmSync(placeOf(name), { force: true }),
    setAsideConfigFile: (name) => {
      const place = placeOf(name);
      if (!existsSync(place)) return null;
      const aside = `${name}.damaged-${new Date().toISOString().replace(/\D/g, '')}`;
      renameSync(place, placeOf(aside));
      console.error(`${name} is damaged and now lies beside its place as ${aside}`);
      return aside;
    },
  };
}
