import type { HostOperations, UsbDevice } from '../host-api';

/** The page may write to printers only, and hears why one has taken nothing. */
export const usbPrinterWriter =
  (
    usbPrinters: () => UsbDevice[],
    write: (path: string, bytes: Buffer) => Promise<unknown>,
  ): HostOperations['writeToUsbPrinter'] =>
  async (path, blocks) => {
    try {
      if (!usbPrinters().some((device) => device.path === path)) throw new Error(`${path}: no such printer`);
      for (const block of blocks) await write(path, Buffer.from(block, 'base64'));
      return { success: true };
    } catch (failure) {
      return { success: false, err: (failure as Error).message };
    }
  };
