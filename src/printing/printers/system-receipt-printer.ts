/** The receipt printer as the system knows it by name. */

import { toBase64 } from '@/core/calls/base64';
import { hostLater } from '@/core/host';
import { setting } from '@/core/settings';
import { newQueue } from './print-queue';
import type { ReceiptPrinter } from './receipt-printer';

export interface SystemPrinters {
  list(): Promise<string[]>;
  /** To the default printer without a name. */
  printRaw(bytes: Uint8Array, name?: string): Promise<void>;
}

export const systemPrinters: SystemPrinters = {
  list: () => hostLater().systemPrinters(),
  printRaw: (bytes, name) => hostLater().printRaw(toBase64(bytes), name),
};

/** Reading the system's list is slow: a name found in it holds for five minutes. */
const nameHolds = 300_000;

export function newSystemReceiptPrinter(system: SystemPrinters): ReceiptPrinter {
  let found = '';
  let readAt = 0;

  async function isInstalled(name: string): Promise<boolean> {
    if (!found || Date.now() - readAt >= nameHolds) {
      found = (await system.list()).includes(name) ? name : '';
      readAt = Date.now();
    }
    return found === name;
  }

  return {
    withDriver: true,
    get failureText() {
      return `[Printer Debug] [有驱动模式] ${found ? '' : '默认打印机'}打印失败: `;
    },
    inTurn: newQueue(),
    find: () => {},
    send: async (blocks) => {
      const name = setting('posPrintName');
      const isThere = await isInstalled(name);
      for (const job of blocks) await system.printRaw(job, isThere ? name : undefined);
    },
  };
}
