/** The receipt printer on the USB port, without a system driver. */

import { toBase64 } from '@/core/calls/base64';
import { host, hostLater } from '@/core/host';
import type { PrintResult, UsbDevice } from '@/host/host-api';

export interface UsbPort {
  list(): UsbDevice[];
  /** The answer comes when the device has taken all blocks. */
  write(path: string, blocks: Uint8Array[]): Promise<PrintResult>;
}

export const usbPort: UsbPort = {
  list: () => host().usbPrinters(),
  write: (path, blocks) => hostLater().writeToUsbPrinter(path, blocks.map(toBase64)),
};

const isPrinter = ({ serviceName, friendlyName }: UsbDevice) =>
  serviceName === 'usbprint' || friendlyName === 'USB 打印支持';

/** Of several printers the one whose port sorts lowest, so that it is the same one each time. */
export function findReceiptPrinter(devices: UsbDevice[]): string {
  const [first, ...others] = devices.filter(isPrinter);
  if (!first) throw new Error('Can not find printer');
  const port = ({ locationText }: UsbDevice) => locationText.slice(-6);
  return others.reduce((chosen, device) => (port(device) < port(chosen) ? device : chosen), first).path;
}
