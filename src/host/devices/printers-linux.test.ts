/*
 * Runs the Linux printer operations against a fresh temporary folder in which plain files or a
 * pipe serve as devices and shell scripts as `lp` and `lpstat`. The scripts leave their arguments
 * and input in the same folder, where the tests read them back. `dd` and `mkfifo` are the system's
 * own, so a Unix machine is needed.
 */
import { execFileSync } from 'node:child_process';
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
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

/**
 * A function, because `folder` exists only once `beforeEach` has run.
 */
const printers = (patience?: number) =>
  linuxPrinters({ TILL_USB_PRINTERS: folder, TILL_LP: at('lp') }, patience);

test('bytes reach the device in their order, and nothing else is written to', async () => {
  writeFileSync(at('lp0'), '');
  writeFileSync(at('notes'), '');
  const { usbPrinters, writeToUsbPrinter } = printers();
  expect(usbPrinters()).toMatchObject([{ path: at('lp0'), serviceName: 'usbprint' }]);
  expect(await writeToUsbPrinter(at('lp0'), [base64('一'), base64('二')])).toEqual({ success: true });
  expect(readFileSync(at('lp0'), 'utf8')).toBe('一二');

  // The name doesn't fit `lp` and digits, so the path is refused before `dd` starts.
  expect(await writeToUsbPrinter(at('notes'), [base64('x')])).toMatchObject({ success: false });
  rmSync(at('lp0'));
  expect(await writeToUsbPrinter(at('lp0'), [base64('x')])).toMatchObject({ success: false });
  expect(usbPrinters()).toEqual([]);
  expect(readFileSync(at('notes'), 'utf8')).toBe('');
});

test('a device that takes nothing is given up', async () => {
  // Opening a pipe that nobody reads blocks, so `dd` hangs until it is killed after 200 ms.
  execFileSync('mkfifo', [at('lp0')]);
  expect(await printers(200).writeToUsbPrinter(at('lp0'), [base64('x')])).toEqual({
    success: false,
    err: 'dd: no answer',
  });
});

test('raw jobs go to the named printer, or to the default one when the system lacks it', async () => {
  program('lp', `printf '%s|' "$@" > '${at('arguments')}'; cat > '${at('job')}'`);
  const named = 'a;$HOME';
  // Each run adds "x" and a line break, two characters, so half the length of `lists` is the
  // number of runs.
  program(
    'lpstat',
    `echo x >> '${at('lists')}'; echo '${named} accepting requests'; echo 'Office not accepting'`,
  );
  // One `printRaw` for the whole test, since the name it has found lives in its closure.
  const { printRaw } = printers();
  const sentTo = async (name: string) => {
    expect(await printRaw(base64('\x1b@小票'), name)).toMatchObject({ success: true });
    return readFileSync(at('arguments'), 'utf8');
  };
  // Only the date is faked: the child processes still need real timers.
  vi.useFakeTimers({ toFake: ['Date'] });
  const timesRead = () => readFileSync(at('lists'), 'utf8').length / 2;
  expect([await sentTo(named), await sentTo(named), timesRead()]).toEqual([
    ...Array(2).fill(`-s|-o|raw|-d|${named}|`),
    1,
  ]);
  expect(readFileSync(at('job'), 'utf8')).toBe('\x1b@小票');
  // 301 s is past the five minutes. An absent name is never held, so both slips read the list: 1 +
  // 2 = 3.
  vi.setSystemTime(Date.now() + 301_000);
  // A name that the list lacks may be there at the next slip.
  expect([await sentTo('XP-58'), await sentTo('XP-58'), timesRead()]).toEqual([
    ...Array(2).fill('-s|-o|raw|'),
    3,
  ]);
  vi.useRealTimers();

  program('lp', 'echo "lp: Error - no default destination available." >&2; exit 1');
  rmSync(at('lpstat'));
  expect(await printRaw(base64('x'), named)).toEqual({
    success: false,
    isDefault: true,
    err: 'lp: Error - no default destination available.',
  });
});
