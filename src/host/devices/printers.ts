/** Receipt printers as this machine's system knows them. */
import type { HostOperations } from '../host-api';

export type PrinterOperations = Pick<HostOperations, 'usbPrinters' | 'writeToUsbPrinter' | 'printRaw'>;

export const printers: PrinterOperations =
  process.platform === 'win32'
    ? (await import('./printers-windows')).windowsPrinters
    : (await import('./printers-linux')).linuxPrinters(process.env);
