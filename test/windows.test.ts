import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, connect, type Page } from 'puppeteer-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { findBrowser, onPath } from '../scripts/browser.mjs';

const program = join(import.meta.dirname, '..');
const missing = ['Xvfb', 'openbox', 'xdotool'].filter((tool) => !onPath(tool));
const canTry = process.env.CI !== undefined || missing.length === 0;

/** The till as a cashier starts it, on a screen of its own. */
describe.runIf(canTry)(`windows${canTry ? '' : ` (not tried: no ${missing.join(', ')})`}`, () => {
  const folder = mkdtempSync(join(tmpdir(), 'till-windows-'));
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
  const pressCloseOfFrame = () =>
    xdotool('search', '--onlyvisible', '--name', 'POS收银系统', 'windowactivate', '--sync', 'key', 'alt+F4');
  const displays = async () => (await browser.pages()).filter((each) => each.url().endsWith('opyIndex.html'));

  /** The running processes of this till whose command holds the text. */
  const processes = (text: string) =>
    readdirSync('/proc').filter((pid) => {
      try {
        const belongs = readFileSync(`/proc/${pid}/environ`, 'utf8').includes(
          `TILL_DATA=${environment.TILL_DATA}`,
        );
        return belongs && readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(text);
      } catch {
        return false;
      }
    });

  /** Looks into the till's own browser from outside. */
  async function lookInside(): Promise<void> {
    const portFile = join(folder, 'data/browser/DevToolsActivePort');
    await vi.waitFor(async () => {
      const [port] = readFileSync(portFile, 'utf8').split('\n');
      browser = await connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null });
      page = (await browser.pages()).find((each) => each.url().startsWith('http'))!;
      expect(page).toBeDefined();
    }, 60_000);
    await page.waitForSelector('input[type=password]', { visible: true });
  }

  beforeAll(async () => {
    const engine = join(folder, 'engine');
    writeFileSync(engine, `#!/bin/sh\nexec "${findBrowser()}" --remote-debugging-port=0 "$@"\n`, {
      mode: 0o755,
    });
    environment.TILL_BROWSER = engine;
    const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1280x900x24'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    helpers.push(screen);
    environment.DISPLAY = `:${String((await once(screen.stdout!, 'data'))[0]).trim()}`;
    helpers.push(spawn('openbox', { env: environment, stdio: 'ignore' }));
    till = npmStart();
    await lookInside();
  });

  afterAll(async () => {
    await browser?.disconnect();
    for (const pid of processes('start.mjs')) process.kill(Number(pid));
    await vi.waitFor(() => expect(processes('start.mjs')).toEqual([]), 60_000);
    for (const helper of helpers) helper.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });

  test('opens maximised, and the close button of its frame does nothing', async () => {
    expect(await state()).toBe('maximized');
    pressCloseOfFrame();
    await wait(1000);
    expect(await page.evaluate(() => document.visibilityState)).toBe('visible');
  });

  test("the page's buttons minimise and toggle full screen; a second start brings the window back and ends", async () => {
    await press('maximizePos');
    await expect.poll(state).toBe('fullscreen');
    await press('minimizePos');
    await expect.poll(state).toBe('minimized');
    const [code] = await once(npmStart(), 'exit');
    expect(code).toBe(0);
    await expect.poll(state).toBe('fullscreen');
    await press('maximizePos');
    await expect.poll(state).toBe('maximized');
  });

  test('the customer display opens once, and again after it was closed', async () => {
    await page.evaluate(() => {
      window.tillShell?.('open-userwindow', true);
      window.tillShell?.('open-userwindow', true);
    });
    await expect.poll(displays).toHaveLength(1);
    await wait(1000);
    const [display] = await displays();
    expect(await displays()).toHaveLength(1);
    await display?.close();
    await press('openTwoScr');
    await expect.poll(displays).toHaveLength(1);
    await (await displays())[0]?.close();
  });

  test('a page host that is killed comes back, and the page is loaded anew', async () => {
    await page.evaluate(() => {
      document.title = 'old page';
    });
    const address = page.url();
    const [host] = processes('host.js');
    process.kill(Number(host), 'SIGKILL');
    await expect.poll(() => page.title()).toBe('POS收银系统');
    await page.waitForSelector('input[type=password]', { visible: true });
    expect(page.url()).toBe(address);
    expect(processes('host.js')).not.toContain(host);
  });

  test('a relaunch finds again what the page has kept; closing ends every process with code 0', async () => {
    await page.evaluate(() => localStorage.setItem('muted', 'true'));
    const ended = once(till, 'exit');
    await page.evaluate(() => window.tillShell?.('relaunch-main-window')).catch(() => {});
    expect((await ended)[0]).toBe(0);
    await lookInside();
    expect(await page.evaluate(() => localStorage.getItem('muted'))).toBe('true');
    await page.evaluate(() => window.tillShell?.('close-main-window')).catch(() => {});
    await expect.poll(() => processes('')).toEqual(processes('openbox'));
  });
});
