import { resolve } from 'node:path';
import { chosenStore } from './chosen-store';
import type { StoreConnection } from './connection';
import { whyNotOpened } from './machine-code';

interface Places {
  configFolder: string;
  dataFolder: string;
  programFolder: string;
  programVersion: string;
}

/**
 * How many calls can run at once. A call that the library never ends keeps its thread, and the bridge to Java would
 * only take as many threads as the machine has cores. It reads this number when it loads.
 */
const callsAtOnce = 250;

/**
 * Opens the store backend: the Java library that `backend.json` names, or else the example shop. Raises where a
 * shop's till would sell into the example shop.
 */
export async function openConnection(places: Places): Promise<StoreConnection> {
  const { javaLibrary, isFaulty } = chosenStore(places.configFolder);
  if (javaLibrary.length > 0) {
    process.env.TOKIO_WORKER_THREADS = String(callsAtOnce);
    const { openJavaLibrary } = await import('./java-library').catch((failure) => {
      throw whyNotOpened(failure);
    });
    return openJavaLibrary(javaLibrary.map((path) => resolve(places.programFolder, path)));
  }
  if (isFaulty) throw new Error('backend.json is missing or damaged: the store backend is unknown');
  const { openStore } = await import('./store');
  const store = openStore(places);
  return {
    call: async (className, methodName, args) => store.call(className, methodName, args),
    jvmHeapInUse: () => null,
    close: () => store.close(),
  };
}
