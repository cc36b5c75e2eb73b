import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { renamePatiently } from '../../scripts/rename.mjs';
import { parseConfigRecord } from './config-record';
import type { HostApi } from './host-api';
import { replaceFile } from './replace-file';

type ConfigFolder = Pick<HostApi, 'readConfigFile' | 'writeConfigFile' | 'setAsideConfigFile'>;

/** The files of the configuration folder, by their plain names: none leads out of the folder. */
export function configFolder(folder: string): ConfigFolder {
  const placeOf = (name: string) => {
    if (!/^\w[\w.-]*$/.test(name)) throw new Error(`not a file of the configuration folder: ${name}`);
    return join(folder, name);
  };
  const readConfigFile = (name: string) => {
    const place = placeOf(name);
    return existsSync(place) ? readFileSync(place, 'utf8') : null;
  };
  const setAsideConfigFile = (name: string) => {
    const place = placeOf(name);
    if (!existsSync(place)) return null;
    const aside = `${name}.damaged-${new Date().toISOString().replace(/\D/g, '')}`;
    renamePatiently(place, placeOf(aside));
    console.error(`${name} is set aside as ${aside}`);
    return aside;
  };
  return {
    readConfigFile,
    writeConfigFile: (name, text) => {
      // Whoever looks into the damage finds the file as it was.
      if (isDamaged(readConfigFile(name))) setAsideConfigFile(name);
      replaceFile(placeOf(name), text, placeOf(`${name}.new`));
    },
    setAsideConfigFile,
  };
}

/** Lists are JSON too, though no record. */
export function isDamaged(text: string | null): boolean {
  const reads = (read: (text: string) => unknown) => {
    try {
      return read(text ?? '') !== null;
    } catch {
      return false;
    }
  };
  return Boolean(text) && !reads((list) => JSON.parse(list)) && !reads(parseConfigRecord);
}
