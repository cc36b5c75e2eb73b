import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The oldest release of Chromium, Chrome and Edge that can show the till: it tells where the screens stand. */
export const oldestEngine = 143;

/** @param {string} command */
export const onPath = (command) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, command))
    .find((path) => existsSync(path));

function usualPlaces() {
  if (process.platform !== 'win32') {
    return ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'].map(
      onPath,
    );
  }
  const { 'ProgramFiles(x86)': x86, ProgramFiles, LOCALAPPDATA } = process.env;
  const folders = [x86, ProgramFiles, LOCALAPPDATA].filter((folder) => folder !== undefined);
  return ['Microsoft\\Edge\\Application\\msedge.exe', 'Google\\Chrome\\Application\\chrome.exe'].flatMap(
    (program) => folders.map((folder) => join(folder, program)),
  );
}

/**
 * The browser engine that shows the till's windows: the one that TILL_BROWSER names, else the machine's.
 *
 * @returns {string | undefined}
 */
export function findBrowser() {
  const named = process.env.TILL_BROWSER;
  if (named) return existsSync(named) ? named : onPath(named);
  return usualPlaces().find((path) => path !== undefined && existsSync(path));
}

/** Sees to it that there is an engine; where none can be had, says what to install and ends. */
export function needBrowser() {
  if (findBrowser()) return;
  if (process.env.TILL_BROWSER) stop(`TILL_BROWSER names ${process.env.TILL_BROWSER}, which is not there.`);
  if (process.getuid?.() === 0 && onPath('apt-get')) {
    console.error('Installing the browser engine …');
    const apt = (...args) =>
      spawnSync('apt-get', ['-qq', ...args], {
        stdio: ['ignore', 'ignore', 'inherit'],
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      });
    apt('update');
    apt('install', '--no-install-recommends', '-y', 'chromium', 'chromium-sandbox', 'fonts-noto-cjk');
    if (findBrowser()) return;
  }
  stop(
    process.platform === 'win32'
      ? `The till needs Edge or Chrome ${oldestEngine} or newer: please install one, or name another with TILL_BROWSER.`
      : `The till needs Chromium or Chrome ${oldestEngine} or newer: please install one, or name another with TILL_BROWSER.`,
  );
}

function stop(reason) {
  console.error(reason);
  process.exit(1);
}
