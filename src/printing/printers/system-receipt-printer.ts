/** The receipt printer as the system knows it by name. */

import { toBase64 } from '@/core/calls/base64';
import { hostLater } from '@/core/host';
import { setting } from '@/core/settings';
import type { RawPrintResult } from '@/host/host-api';
import { newQueue } from './print-queue';
import type { ReceiptPrinter } from './receipt-printer';

/** Prints on the printer of that name; on the default one where the system doesn't know it. */
export type PrintRaw = (bytes: Uint8Array, name: string) => Promise<RawPrintResult>;

export const printRaw: PrintRaw = (bytes, name) => hostLater().printRaw(toBase64(bytes), name);

export function newSystemReceiptPrinter(print: PrintRaw): ReceiptPrinter {
  let isDefault = false;
  return {
    withDriver: true,
    get failureText() {
      return `[Printer Debug] [有驱动模式] ${isDefault ? '默认打印机' : ''}打印失败: `;
    },
    inTurn: newQueue(),
    find: () => {},
    send: async (blocks) => {
      for (const job of blocks) {
        const printed = await print(job, setting('posPrintName'));
        isDefault = printed.isDefault;
        if (!printed.success) throw new Error(printed.err);
      }
    },
  };
}
