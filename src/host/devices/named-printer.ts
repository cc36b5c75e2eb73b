import type { HostOperations } from '../host-api';

/** What a system's printers can do, told by name. */
interface SystemPrinters {
  list(): string[] | Promise<string[]>;
  /** To the default printer without a name. */
  print(bytes: Buffer, name?: string): Promise<void>;
}

/** Reading the system's list is slow: a name found in it holds for five minutes. */
const nameHolds = 300_000;

/** The name is looked up here: the page would have to wait for the list before it can send the slip. */
export function namedPrinter({ list, print }: SystemPrinters): HostOperations['printRaw'] {
  let found = '';
  let readAt = 0;

  async function isInstalled(name: string): Promise<boolean> {
    if (!found || Date.now() - readAt >= nameHolds) {
      found = (await list()).includes(name) ? name : '';
      readAt = Date.now();
    }
    return found === name;
  }

  return async (bytes, name) => {
    const isDefault = !(await isInstalled(name));
    try {
      await print(Buffer.from(bytes, 'base64'), isDefault ? undefined : name);
      return { success: true, isDefault };
    } catch (failure) {
      return { success: false, isDefault, err: (failure as Error).message };
    }
  };
}
