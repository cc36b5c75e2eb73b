/** Which store backend this till works with, as its configuration folder tells. */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseConfigRecord } from '@/host/config-record';
import { SHOPS } from './store/example-shop/address';

interface ChosenStore {
  /** The store backend's class path, from the program folder; "lib/*.jar" takes a whole folder. Empty: no library. */
  javaLibrary: string[];
  /** `backend.json` is damaged, holds an unknown key, or is gone though the till belongs to a shop. */
  isFaulty: boolean;
}

export function chosenStore(configFolder: string): ChosenStore {
  const read = (name: string) => readRecord(join(configFolder, name));
  if (!existsSync(join(configFolder, 'backend.json'))) {
    return { javaLibrary: [], isFaulty: belongsToShop(read('posRegister.json')) };
  }
  const { javaLibrary, ...unknown } = read('backend.json');
  const paths = [javaLibrary]
    .flat()
    .filter((path): path is string => typeof path === 'string' && path !== '');
  return { javaLibrary: paths, isFaulty: paths.length === 0 || Object.keys(unknown).length > 0 };
}

/** The example shop registers tills too, but only ever for its own chain. */
const belongsToShop = (registration: Record<string, unknown>) =>
  Boolean(registration['pos.code']) && !SHOPS.some(({ id }) => id === registration['pos.shopId']);

function readRecord(file: string): Record<string, unknown> {
  try {
    return parseConfigRecord(readFileSync(file, 'utf8')) ?? {};
  } catch {
    return {};
  }
}
