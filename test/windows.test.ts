/*
 * Starts the whole till with npm on a virtual screen and handles it from two sides: xdotool sends
 * keys through the window system, puppeteer looks into the pages. One till, with one data folder,
 * serves all tests, so their order counts. Tests that open a customer display close it again,
 * since later ones count windows and displays. The last test relaunches the till and then ends it,
 * so nothing that needs a running till can follow it.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, connect, type Page } from 'puppeteer-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { findBrowser, onPath } from '../scripts/browser.mjs';

const program = join(import.meta.dirname, '..');
const missing = ['Xvfb', 'openbox', 'xdotool'].filter((tool) => !onPath(tool));
/**
 * On CI the tests run even without the tools, so a missing one fails there instead of being
 * skipped.
 */
const canTry = process.env.CI !== undefined || missing.length === 0;

/** The till as a cashier starts it, on a screen of its own. */
describe.runIf(canTry)(`windows${canTry ? '' : ` (not tried: no ${missing.join(', ')})`}`, () => {
  const folder = mkdtempSync(join(tmpdir(), 'till-windows-'));
  // The folder is new for each run, so this variable also marks the processes that belong to this
  // till.
  const environment: NodeJS.ProcessEnv = { ...process.env, TILL_DATA: join(folder, 'data') };
  const helpers: ChildProcess[] = [];
  let till: ChildProcess;
  let browser: Browser;
  let page: Page;

  const npmStart = () =>
    spawn('npm', ['--prefix', program, 'start'], { cwd: folder, env: environment, stdio: 'ignore' });
  const xdotool = (...args: string[]) =>
    execFileSync('xdotool', args, { env: environment, encoding: 'utf8' });
  const state = async () => (await browser.getWindowBounds(await page.windowId())).windowState;
  const press = (id: string) => page.evaluate((it) => document.getElementById(it)?.click(), id);
  const pressIn = (title: string, ...keys: string[]) =>
    xdotool('search', '--onlyvisible', '--name', title, 'windowactivate', '--sync', 'key', ...keys);
  // Without its first letter the name fits both copyIndex.html and newCopyIndex.html.
  const displays = () => browser.targets().filter((each) => /^http.*opyIndex\.html/.test(each.url()));
  const closeDisplay = async () => (await displays()[0]?.page())?.close();
  const windows = () => xdotool('search', '--onlyvisible', '--name', '.').trim().split('\n').length;

  /** The running processes of this till whose command holds the text. */
  const processes = (text: string) =>
    readdirSync('/proc').filter((pid) => {
      try {
        // Children inherit the environment, so what the till starts is found too, unless it is
        // given another one.
        const belongs = readFileSync(`/proc/${pid}/environ`, 'utf8').includes(
          `TILL_DATA=${environment.TILL_DATA}`,
        );
        return belongs && readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(text);
      } catch {
        // Entries that are no process, and processes that have just ended, can't be read and don't
        // count.
        return false;
      }
    });

  /** Looks into the till's own browser from outside. */
  async function lookInside(): Promise<void> {
    const portFile = join(folder, 'data/browser/DevToolsActivePort');
    // The file may not exist yet, or after a relaunch still name the port of the browser before.
    // Each try reads it anew.
    await vi.waitFor(async () => {
      const [port] = readFileSync(portFile, 'utf8').split('\n');
      browser = await connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null });
    }, 60_000);
    const opened = await browser.waitForTarget((each) => each.url().startsWith('http'), { timeout: 60_000 });
    page = (await opened.page())!;
    await page.waitForSelector('input[type=password]', { visible: true });
  }

  beforeAll(async () => {
    const engine = join(folder, 'engine');
    // Stands in for the browser and adds the debugging port. With 0 the browser picks a free port
    // and writes it to DevToolsActivePort in its profile, where lookInside finds it.
    writeFileSync(engine, `#!/bin/sh\nexec "${findBrowser()}" --remote-debugging-port=0 "$@"\n`, {
      mode: 0o755,
    });
    environment.TILL_BROWSER = engine;
    const screen = spawn('Xvfb', ['-displayfd', '1', '-r', '-screen', '0', '1280x900x24'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    helpers.push(screen);
    // Xvfb picks a free display itself and writes its number once it is ready: "99" and a line
    // break become ":99". This must come before openbox and the till start, as both get their
    // display from here.
    environment.DISPLAY = `:${String((await once(screen.stdout!, 'data'))[0]).trim()}`;
    helpers.push(spawn('openbox', { env: environment, stdio: 'ignore' }));
    // An open folder and a port file without a number, both made before the start, are what the
    // first test looks at afterwards.
    mkdirSync(join(folder, 'data'), { mode: 0o755 });
    writeFileSync(join(folder, 'data/port'), 'damaged');
    till = npmStart();
    await lookInside();
  });

  afterAll(async () => {
    // Disconnecting leaves the browser running; it is the till that has to end it. Screen and
    // folder go only after the start.mjs processes have ended, because these still use them.
    await browser?.disconnect();
    for (const pid of processes('start.mjs')) process.kill(Number(pid));
    await vi.waitFor(() => expect(processes('start.mjs')).toEqual([]), 60_000);
    for (const helper of helpers) helper.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });

  test('an old data folder with a damaged port file opens all the same, and from now on to its user alone', () => {
    expect(statSync(join(folder, 'data')).mode & 0o777).toBe(0o700);
    expect(readFileSync(join(folder, 'data/port'), 'utf8')).toBe(new URL(page.url()).port);
  });

  test('opens maximised, and the close button of its frame does nothing', async () => {
    expect(await state()).toBe('maximized');
    pressIn('POS收银系统', 'alt+F4');
    // Nothing is expected to happen, so there is nothing to poll for: a closing window gets a
    // second to show itself.
    await wait(1000);
    expect(await page.evaluate(() => document.visibilityState)).toBe('visible');
  });

  test("the page's buttons minimise and toggle full screen; a second start brings the window back and ends", async () => {
    await press('maximizePos');
    await expect.poll(state).toBe('fullscreen');
    await press('minimizePos');
    await expect.poll(state).toBe('minimized');
    // The second start has the same data folder and ends by itself, while the first window returns
    // to full screen, its state before it was minimised.
    const [code] = await once(npmStart(), 'exit');
    expect(code).toBe(0);
    await expect.poll(state).toBe('fullscreen');
    await press('maximizePos');
    await expect.poll(state).toBe('maximized');
  });

  /** Developer tools, new windows, task manager and the like would hand the till to whoever stands before it. */
  const ofBrowser = ['ctrl+shift+c', 'ctrl+shift+i', 'ctrl+n', 'ctrl+t', 'ctrl+shift+Delete', 'shift+Escape'];

  test.each([
    ['POS收银系统', 'input'],
    ['TaveloCorvane', 'header'],
  ])('no key of the browser works in the window %s', async (title, drawn) => {
    if (title !== 'POS收银系统') await press('openTwoScr');
    await expect.poll(() => xdotool('search', '--onlyvisible', '--name', title)).not.toBe('');
    // Before a page stands, its keys still go to the browser.
    await ((await displays()[0]?.page()) ?? page).waitForSelector(drawn);
    // Counted only now, so that an open customer display is part of the number.
    const open = windows();
    pressIn(title, ...ofBrowser);
    await wait(1500);
    expect(windows()).toBe(open);
    await closeDisplay();
  });

  test('what the browser opens all the same is closed', async () => {
    await press('openTwoScr');
    await expect.poll(displays).toHaveLength(1);
    const display = await displays()[0]!.page();
    await display!.waitForSelector('header');
    // Takes from the page its means of holding keys back, so the shortcut reaches the browser and
    // the tools really open.
    await display!.evaluate(() => {
      KeyboardEvent.prototype.preventDefault = () => {};
    });
    // Waiting begins before the key is pressed, or tools that are closed quickly could be missed.
    const tools = browser.waitForTarget((target) => target.url().startsWith('devtools:'));
    pressIn('TaveloCorvane', 'ctrl+shift+i');
    await tools;
    // The till and its customer display remain.
    await expect.poll(windows).toBe(2);
    await closeDisplay();
  });

  test('the customer display opens once, and again after it was closed', async () => {
    await page.evaluate(() => {
      window.tillShell?.('open-userwindow', true);
      window.tillShell?.('open-userwindow', true);
    });
    await expect.poll(displays).toHaveLength(1);
    // A second display might come late, so one is counted again after a pause.
    await wait(1000);
    expect(displays()).toHaveLength(1);
    await closeDisplay();
    await press('openTwoScr');
    await expect.poll(displays).toHaveLength(1);
    await closeDisplay();
  });

  test('a sale outlives the page host, and so does its operator', async () => {
    const type = async (...lines: string[]) => {
      for (const line of lines) await page.keyboard.type(`${line}\n`);
    };
    const lines = (count: number) => page.waitForSelector(`::-p-text(共 ${count} 件)`);
    await page.focus('input');
    await type('1001', '123456');
    await page.locator('::-p-text(立即注册)').click();
    await page.waitForSelector('::-p-text(工号:[1001])');
    await page.waitForSelector('input[placeholder=扫描或输入商品条码]');
    await type('1184');
    await lines(1);

    const [host] = processes('host.js');
    process.kill(Number(host), 'SIGKILL');
    // This also holds while no host runs at all, so the poll of `served` below is still needed.
    await expect.poll(() => processes('host.js')).not.toEqual([host]);
    const served = () =>
      page.evaluate(() =>
        fetch(location.href).then(
          ({ ok }) => ok,
          () => false,
        ),
      );
    await expect.poll(served).toBe(true);
    await type('1184');
    // The article scanned before the kill still counts: one and one make 2.
    await lines(2);
    await page.keyboard.press('F5');
    await lines(0);
    const db = openSqlite(join(folder, 'data/store.db'), { readOnly: true });
    // After F5 the sale is in the store, under the operator who logged in before the host was
    // killed.
    expect(db.prepare('select cashierId from heldSale').pluck().all()).toEqual(['op-1001']);
    db.close();
  });

  test('a relaunch finds again what the page has kept; closing ends every process with code 0', async () => {
    await page.evaluate(() => localStorage.setItem('muted', 'true'));
    // Listens before the relaunch is asked for, since an exit that came earlier would never be
    // seen.
    const ended = once(till, 'exit');
    // The page may vanish before it answers, which rejects the call though the relaunch works.
    await page.evaluate(() => window.tillShell?.('relaunch-main-window')).catch(() => {});
    expect((await ended)[0]).toBe(0);
    // Sets `browser` and `page` to the new instance; the old ones are dead.
    await lookInside();
    expect(await page.evaluate(() => localStorage.getItem('muted'))).toBe('true');
    await page.evaluate(() => window.tillShell?.('close-main-window')).catch(() => {});
    // The empty text fits every process with this data folder. Of the helpers only openbox was
    // given that environment, so it alone may be left.
    await expect.poll(() => processes('')).toEqual(processes('openbox'));
  });
});
