import { execFileSync } from 'node:child_process';
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { linuxPrinters } from './printers-linux';

let folder: string;
const at = (name: string) => join(folder, name);
const base64 = (text: string) => Buffer.from(text).toString('base64');

function program(name: string, script: string): void {
  writeFileSync(at(name), `#!/bin/sh\n${script}\n`);
  chmodSync(at(name), 0o755);
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'printers-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const printers = (patience?: number) =>
  linuxPrinters({ TILL_USB_PRINTERS: folder, TILL_LP: at('lp') }, patience);

test('bytes reach the device in their order, and nothing else is written to', async () => {
  writeFileSync(at('lp0'), '');
  writeFileSync(at('notes'), '');
  const { usbPrinters, writeToUsbPrinter } = printers();
  expect(usbPrinters()).toMatchObject([{ path: at('lp0'), serviceName: 'usbprint' }]);
  expect(await writeToUsbPrinter(at('lp0'), base64('一'))).toEqual({ success: true });
  expect(await writeToUsbPrinter(at('lp0'), base64('二'))).toEqual({ success: true });
  expect(readFileSync(at('lp0'), 'utf8')).toBe('一二');

  expect(await writeToUsbPrinter(at('notes'), base64('x'))).toMatchObject({ success: false });
  rmSync(at('lp0'));
  expect(await writeToUsbPrinter(at('lp0'), base64('x'))).toMatchObject({ success: false });
  expect(usbPrinters()).toEqual([]);
  expect(readFileSync(at('notes'), 'utf8')).toBe('');
});

test('a device that takes nothing is given up', async () => {
  execFileSync('mkfifo', [at('lp0')]);
  expect(await printers(200).writeToUsbPrinter(at('lp0'), base64('x'))).toEqual({
    success: false,
    err: 'dd: no answer',
  });
});

test('raw jobs go to the named printer or the default one, whatever the name holds', async () => {
  program('lp', `printf '%s|' "$@" > '${at('arguments')}'; cat > '${at('job')}'`);
  program('lpstat', `echo 'XP-58 accepting requests since today'; echo 'Office not accepting requests'`);
  const { systemPrinters, printRaw } = printers();
  expect(await systemPrinters()).toEqual(['XP-58', 'Office']);
  await printRaw(base64('\x1b@小票'), 'a; rm -r $HOME');
  expect(readFileSync(at('arguments'), 'utf8')).toBe('-s|-o|raw|-d|a; rm -r $HOME|');
  expect(readFileSync(at('job'), 'utf8')).toBe('\x1b@小票');
  await printRaw(base64('x'));
  expect(readFileSync(at('arguments'), 'utf8')).toBe('-s|-o|raw|');

  program('lp', 'echo "lp: Error - no default destination available." >&2; exit 1');
  await expect(printRaw(base64('x'))).rejects.toThrow('no default destination');
  rmSync(at('lpstat'));
  expect(await systemPrinters()).toEqual([]);
});
