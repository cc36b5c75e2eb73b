import { whyNotOpened } from '../backend/machine-code';

/** A secret in the protected store that the operating system keeps for the till's user account. */
export async function readCredential(name: string): Promise<string | null> {
  try {
    const { AsyncEntry } = await import('@napi-rs/keyring');
    // Where no such service runs, the fall-back would forget everything at the next start of the machine.
    return await new AsyncEntry('till', name, { linux: { store: 'secret-service' } }).getPassword();
  } catch (failure) {
    throw new Error('the protected credential store of this machine is not available', {
      cause: whyNotOpened(failure),
    });
  }
}
