import type { AsyncEntry } from '@napi-rs/keyring';
import { whyNotOpened } from '../backend/machine-code';
import type { HostOperations } from './host-api';

type Credentials = Pick<HostOperations, 'readCredential' | 'writeCredential' | 'deleteCredential'>;

/** Secrets in the protected store that the operating system keeps for the till's user account. */
export const credentials: Credentials = {
  readCredential: (name) => inStore(name, (entry) => entry.getPassword()),
  writeCredential: (name, secret) => inStore(name, (entry) => entry.setPassword(secret)),
  deleteCredential: (name) => inStore(name, async (entry) => void (await entry.deleteCredential())),
};

async function inStore<T>(name: string, use: (entry: AsyncEntry) => Promise<T>): Promise<T> {
  try {
    const { AsyncEntry } = await import('@napi-rs/keyring');
    // Where no such service runs, the fall-back would forget everything at the next start of the machine.
    return await use(new AsyncEntry('till', name, { linux: { store: 'secret-service' } }));
  } catch (failure) {
    throw new Error('the protected credential store of this machine is not available', {
      cause: whyNotOpened(failure),
    });
  }
}
