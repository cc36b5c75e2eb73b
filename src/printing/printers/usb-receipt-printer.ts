import { newQueue } from './print-queue';
import type { ReceiptPrinter } from './receipt-printer';
import { findReceiptPrinter, type UsbPort } from './usb-printer-adapter';

/** Looks for the printer once; a failure makes the next slip look again. */
export function newUsbReceiptPrinter(port: UsbPort): ReceiptPrinter {
  let address = '';
  const find = () => {
    address ||= findReceiptPrinter(port.list());
  };
  return {
    withDriver: false,
    failureText: '[Printer Debug] [无驱动模式] 异步打印失败，重置物理地址缓存',
    inTurn: newQueue(),
    find,
    send: async (blocks) => {
      find();
      try {
        // In one request: a page that the store keeps waiting would leave a slip half printed.
        const { success, err } = await port.write(address, blocks);
        if (!success) throw new Error(`Print failed: ${err}`);
      } catch (failure) {
        address = '';
        throw failure;
      }
    },
  };
}
