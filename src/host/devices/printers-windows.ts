/** USB printers by their device files, and the spooler's raw jobs. */
import koffi from 'koffi';
import type { UsbDevice } from '../host-api';
import { namedPrinter } from './named-printer';
import type { PrinterOperations } from './printers';
import { usbPrinterWriter } from './usb-printer-writer';

/** A printer without paper takes nothing: after so many milliseconds the cashier hears of it. */
const patience = 20_000;

/**
 * Loaded as soon as the module is, which is why `printers.ts` imports it on Windows only.
 */
const setup = koffi.load('setupapi.dll');
const kernel = koffi.load('kernel32.dll');
const spooler = koffi.load('winspool.drv');

const listDevices = setup.func(
  'intptr_t __stdcall SetupDiGetClassDevsW(const uint8_t *kind, str16 enumerator, intptr_t window, uint32_t flags)',
);
/**
 * Answers false once `place`, counted from 0, is past the last interface; that ends the loop in
 * `usbPrinters`.
 */
const nextInterface = setup.func(
  'bool __stdcall SetupDiEnumDeviceInterfaces(intptr_t list, void *device, const uint8_t *kind, uint32_t place, uint8_t *found)',
);
const interfaceDetail = setup.func(
  'bool __stdcall SetupDiGetDeviceInterfaceDetailW(intptr_t list, const uint8_t *found, uint8_t *detail, uint32_t size, void *needed, uint8_t *device)',
);
const deviceProperty = setup.func(
  'bool __stdcall SetupDiGetDeviceRegistryPropertyW(intptr_t list, const uint8_t *device, uint32_t property, void *type, uint8_t *text, uint32_t size, void *needed)',
);
const endList = setup.func('bool __stdcall SetupDiDestroyDeviceInfoList(intptr_t list)');

const openFile = kernel.func(
  'intptr_t __stdcall CreateFileW(str16 path, uint32_t access, uint32_t share, void *security, uint32_t creation, uint32_t flags, intptr_t template)',
);
const writeFile = kernel.func(
  'bool __stdcall WriteFile(intptr_t file, const uint8_t *bytes, uint32_t length, _Out_ uint32_t *written, void *overlapped)',
);
const cancelWrites = kernel.func('bool __stdcall CancelIoEx(intptr_t file, void *overlapped)');
const closeFile = kernel.func('bool __stdcall CloseHandle(intptr_t file)');

/**
 * The layout belongs to level 4 of `EnumPrintersW`; another level in `systemPrinters` would need
 * another record.
 */
const printerName = koffi.struct({ name: 'str16', server: 'str16', attributes: 'uint32_t' });
// Registered under its name for the prototype of `StartDocPrinterW` below, so it must come before
// that.
koffi.struct('RawDocument', { name: 'str16', outputFile: 'str16', type: 'str16' });
const enumPrinters = spooler.func(
  'bool __stdcall EnumPrintersW(uint32_t flags, str16 name, uint32_t level, uint8_t *list, uint32_t size, _Out_ uint32_t *needed, _Out_ uint32_t *count)',
);
const defaultPrinter = spooler.func(
  'bool __stdcall GetDefaultPrinterW(uint8_t *name, _Inout_ uint32_t *length)',
);
const openPrinter = spooler.func(
  'bool __stdcall OpenPrinterW(str16 name, _Out_ intptr_t *printer, void *defaults)',
);
const startDocument = spooler.func(
  'uint32_t __stdcall StartDocPrinterW(intptr_t printer, uint32_t level, const RawDocument *document)',
);
const startPage = spooler.func('bool __stdcall StartPagePrinter(intptr_t printer)');
const writePrinter = spooler.func(
  'bool __stdcall WritePrinter(intptr_t printer, const uint8_t *bytes, uint32_t length, _Out_ uint32_t *written)',
);
const endPage = spooler.func('bool __stdcall EndPagePrinter(intptr_t printer)');
const endDocument = spooler.func('bool __stdcall EndDocPrinter(intptr_t printer)');
const closePrinter = spooler.func('bool __stdcall ClosePrinter(intptr_t printer)');

/** The device interface of USB printers, {28d78fad-5a12-11d1-ae5b-0000f803a8c2}. */
const usbPrinterInterface = Buffer.from('ad8fd728125ad111ae5b0000f803a8c2', 'hex');
/**
 * Two flags in one: 0x02 for devices that are plugged in now, 0x10 for a search by interface
 * instead of by setup class.
 */
const presentInterfaces = 0x12;
const property = { description: 0x00, service: 0x04, friendlyName: 0x0c, location: 0x0d };

const is32Bit = process.arch === 'ia32';

/** Beside everything else that the host does: a printer may take its time. */
const inBackground = (call: { async(...args: unknown[]): unknown }, ...args: unknown[]) =>
  new Promise<unknown>((resolve, reject) => {
    // Rejects only when the call itself can't be made. A Windows function that fails still
    // resolves, with false or 0, so callers must check the answer.
    call.async(...args, (failure: unknown, answer: unknown) => (failure ? reject(failure) : resolve(answer)));
  });

/** A record that begins with its own size, as these functions want it. */
function sizedRecord(size: number, length = size): Buffer {
  // `size` is what Windows checks, `length` what is reserved: the detail record says 8 but has
  // 2048 bytes, to leave room for the path behind it.
  const record = Buffer.alloc(length);
  record.writeUInt32LE(size);
  return record;
}

/**
 * The buffers are larger than their text, so it ends at the first NUL.
 */
const textAt = (buffer: Buffer, place = 0): string => buffer.toString('utf16le', place).split('\0', 1)[0]!;

function usbPrinters(): UsbDevice[] {
  const list = listDevices(usbPrinterInterface, null, 0, presentInterfaces);
  // No list was made, so there is none to end.
  if (Number(list) === -1) return [];
  const devices: UsbDevice[] = [];
  // Size field 4, GUID 16, flags 4 and a pointer of 4 or 8 bytes: 28 or 32. The device record
  // below adds up to the same.
  const found = sizedRecord(is32Bit ? 28 : 32);
  for (let place = 0; nextInterface(list, null, usbPrinterInterface, place, found); place++) {
    // The fixed part is the size field and one UTF-16 character: 6 bytes when packed on 32-bit,
    // padded to 8 otherwise. The path starts at byte 4 in both cases.
    const detail = sizedRecord(is32Bit ? 6 : 8, 2048);
    const device = sizedRecord(is32Bit ? 28 : 32);
    // A device whose path can't be read is left out, as nothing could be written to it.
    if (!interfaceDetail(list, found, detail, detail.length, null, device)) continue;
    // A property that the device lacks reads as an empty text, which lets `friendlyName` fall back
    // on the description.
    const read = (which: number) => {
      const text = Buffer.alloc(1024);
      return deviceProperty(list, device, which, null, text, text.length, null) ? textAt(text) : '';
    };
    devices.push({
      path: textAt(detail, 4),
      serviceName: read(property.service),
      friendlyName: read(property.friendlyName) || read(property.description),
      locationText: read(property.location),
    });
  }
  endList(list);
  return devices;
}

/**
 * Opens, writes and closes for one block, so `patience` counts anew for each block of a slip.
 */
async function writeToDevice(path: string, bytes: Buffer): Promise<void> {
  // Sharing 3 is reading (1) plus writing (2). Opening only what exists makes an unplugged printer
  // fail here instead of creating a file.
  const [genericWrite, shareAll, openExisting] = [0x40000000, 3, 3];
  const file = openFile(path, genericWrite, shareAll, null, openExisting, 0, 0);
  if (Number(file) === -1) throw new Error(`${path}: does not open`);
  // The write blocks a background thread, so this timer can still fire. Cancelling makes the write
  // answer false, which ends in the error below.
  const timer = setTimeout(() => cancelWrites(file, null), patience);
  try {
    const written = [0];
    const isWritten = await inBackground(writeFile, file, bytes, bytes.length, written, null);
    // A cancelled write may have passed on some bytes; a short count is a failure too.
    if (!isWritten || written[0] !== bytes.length) throw new Error(`${path}: takes no bytes`);
  } finally {
    // Stopped before the handle is closed, or a late cancel could hit a handle that is no longer
    // this file's.
    clearTimeout(timer);
    closeFile(file);
  }
}

function systemPrinters(): string[] {
  // Local printers (2) plus connected network printers (4).
  const localAndConnected = 6;
  const [needed, count] = [[0], [0]];
  // Asked without a buffer first, only to learn how many bytes the list takes.
  enumPrinters(localAndConnected, null, 4, null, 0, needed, count);
  if (needed[0] === 0) return [];
  const list = Buffer.alloc(needed[0]!);
  // Fails if the list has outgrown the buffer since the first call. The empty answer then sends
  // the slip to the default printer.
  if (!enumPrinters(localAndConnected, null, 4, list, list.length, needed, count)) return [];
  // The records hold pointers to names that lie in the same buffer, so they are decoded while
  // `list` is still in use.
  const names: { name: string }[] = koffi.decode(list, koffi.array(printerName, count[0]!));
  return names.map(({ name }) => name);
}

function defaultPrinterName(): string {
  const name = Buffer.alloc(1024);
  // The length is counted in characters, not bytes: 1024 / 2 = 512.
  if (!defaultPrinter(name, [name.length / 2])) throw new Error('no default printer');
  return textAt(name);
}

async function printRaw(bytes: Buffer, name: string): Promise<void> {
  const handle = [0];
  // A network printer that is gone is waited for.
  if (!(await inBackground(openPrinter, name, handle, null))) throw new Error(`${name}: does not open`);
  const [printer] = handle;
  try {
    // With the type RAW the spooler passes the bytes on as they are, so the printer's own control
    // codes survive.
    const document = { name: '小票', outputFile: null, type: 'RAW' };
    // The answer is a job number; 0 means that no job was started.
    if (!(await inBackground(startDocument, printer, 1, document))) throw new Error(`${name}: takes no job`);
    const written = [0];
    const isWritten =
      (await inBackground(startPage, printer)) &&
      (await inBackground(writePrinter, printer, bytes, bytes.length, written));
    // Page and document are ended even when writing has failed, so that the job doesn't stay open;
    // the result is judged afterwards.
    await inBackground(endPage, printer);
    await inBackground(endDocument, printer);
    if (!isWritten || written[0] !== bytes.length) throw new Error(`${name}: takes no bytes`);
  } finally {
    await inBackground(closePrinter, printer);
  }
}

export const windowsPrinters: PrinterOperations = {
  usbPrinters,
  writeToUsbPrinter: usbPrinterWriter(usbPrinters, writeToDevice),
  printRaw: namedPrinter({
    list: systemPrinters,
    // The default printer is looked up anew for each job without a name. As the function is async,
    // a missing one rejects the promise.
    print: async (bytes, name = defaultPrinterName()) => printRaw(bytes, name),
  }),
};
