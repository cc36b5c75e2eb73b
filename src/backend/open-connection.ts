import { existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { StoreConnection } from './connection';

interface Places {
  configFolder: string;
  dataFolder: string;
  programFolder: string;
  programVersion: string;
}

/**
 * Opens the store backend: the Java library that `backend.json` names, or else the example shop. A damaged
 * file raises, for a shop's till must never sell into the example shop.
 */
export async function openConnection(places: Places): Promise<StoreConnection> {
  const library = javaLibrary(places.configFolder);
  if (library.length > 0) {
    const { openJavaLibrary } = await import('./java-library');
    return openJavaLibrary(library.map((path) => resolve(places.programFolder, path)));
  }
  const { openStore } = await import('./store');
  const store = openStore(places);
  return {
    call: async (className, methodName, args) => store.call(className, methodName, args),
    jvmHeapInUse: () => null,
    close: () => store.close(),
  };
}

/** The class path: one path or a list, from the program folder; "lib/*.jar" takes a whole folder. */
function javaLibrary(configFolder: string): string[] {
  const file = resolve(configFolder, 'backend.json');
  if (!existsSync(file)) return [];
  try {
    const { javaLibrary = [] }: { javaLibrary?: string | string[] } = JSON.parse(readFileSync(file, 'utf8'));
    return [javaLibrary].flat().filter(Boolean);
  } catch (failure) {
    throw new Error('backend.json is damaged: the store backend is unknown', { cause: failure });
  }
}
