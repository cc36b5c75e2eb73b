/*
 * Brings installation and build up to date, then starts the built program, detached for windows on
 * Windows and otherwise inside this process.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { needBrowser } from './browser.mjs';
import { hasOwnStore, prepare, program } from './prepare.mjs';

const { DISPLAY, WAYLAND_DISPLAY } = process.env;
if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY && !process.argv.includes('--serve')) {
  console.log('There is no display here: the till opens no windows and waits for a browser instead.');
  process.argv.push('--serve');
}
await prepare({ needsDatabase: !hasOwnStore() });
const main = join(program, 'node/main.js');
const withWindows = !process.argv.includes('--serve');
if (withWindows) needBrowser();
if (withWindows && process.platform === 'win32') {
  // Whoever closes the console must not end a sale.
  spawn(process.execPath, [main], { detached: true, stdio: 'ignore' }).unref();
} else {
  // Shares this process's `argv`, a pushed `--serve` included. `import()` needs a URL: the drive
  // letter of a Windows path would pass for a scheme.
  await import(pathToFileURL(main).href);
}
