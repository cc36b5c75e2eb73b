/** The kernel's USB printer devices, and the print system through its own programs. */
import { execFile } from 'node:child_process';
import { readdirSync, readFileSync, realpathSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { UsbDevice } from '../host-api';
import { namedPrinter } from './named-printer';
import type { PrinterOperations } from './printers';
import { usbPrinterWriter } from './usb-printer-writer';

/**
 * TILL_USB_PRINTERS names another folder of printer devices, and TILL_LP another `lp`, beside which its
 * `lpstat` lies. A printer without paper takes nothing: after `patience` milliseconds the cashier hears of it.
 */
export function linuxPrinters(environment: NodeJS.ProcessEnv, patience = 20_000): PrinterOperations {
  const { TILL_USB_PRINTERS: deviceFolder = '/dev/usb', TILL_LP: lp = 'lp' } = environment;
  const lpstat = lp === 'lp' ? 'lpstat' : join(dirname(lp), 'lpstat');
  const run = (program: string, args: string[], input: Buffer = Buffer.alloc(0)) =>
    runWithin(patience, program, args, input);
  const usbPrinters = () => devicesIn(deviceFolder);

  return {
    usbPrinters,
    writeToUsbPrinter: usbPrinterWriter(usbPrinters, (path, bytes) =>
      run('dd', [`of=${path}`, 'conv=notrunc,nocreat', 'oflag=append', 'bs=64K', 'status=none'], bytes),
    ),
    printRaw: namedPrinter({
      list: async () => {
        // Without a print system there is no list, and the job itself tells what is wrong.
        const list = await run(lpstat, ['-a']).catch(() => '');
        return list.split('\n').flatMap((line) => line.split(' ', 1));
      },
      print: async (bytes, name) => {
        await run(lp, ['-s', '-o', 'raw', ...(name ? ['-d', name] : [])], bytes);
      },
    }),
  };
}

function devicesIn(folder: string): UsbDevice[] {
  try {
    return readdirSync(folder)
      .filter((name) => /^lp\d+$/.test(name))
      .map((name) => ({ serviceName: 'usbprint', path: join(folder, name), ...description(name) }));
  } catch {
    return [];
  }
}

/** What the kernel tells of the printer behind a device file; the file's name where it tells nothing. */
function description(name: string): Pick<UsbDevice, 'friendlyName' | 'locationText'> {
  try {
    const port = realpathSync(`/sys/class/usbmisc/${name}/device`);
    const product = readFileSync(join(dirname(port), 'product'), 'utf8').trim();
    return { friendlyName: product, locationText: basename(port) };
  } catch {
    return { friendlyName: name, locationText: name };
  }
}

/**
 * A program of its own can be stopped while a device keeps it waiting; a write of this process could not,
 * and would hold the process itself when it is to end.
 */
function runWithin(patience: number, program: string, args: string[], input: Buffer): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = {
      timeout: patience,
      killSignal: 'SIGKILL',
      env: { ...process.env, LC_ALL: 'C' },
    } as const;
    const child = execFile(program, args, options, (failure, output, complaint) => {
      if (!failure) resolve(output);
      else reject(new Error(failure.killed ? `${program}: no answer` : complaint.trim() || failure.message));
    });
    // A program that ends early says why by its exit.
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });
}
