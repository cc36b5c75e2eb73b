import { needBrowser } from './browser.mjs';
import { prepare } from './prepare.mjs';

const { DISPLAY, WAYLAND_DISPLAY } = process.env;
if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY && !process.argv.includes('--serve')) {
  console.log('There is no display here: the till opens no windows and waits for a browser instead.');
  process.argv.push('--serve');
}
await prepare();
if (!process.argv.includes('--serve')) needBrowser();
await import('../dist/node/main.js');
