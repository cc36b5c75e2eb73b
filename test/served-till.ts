import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { openStore } from '@/backend/store';
import { type Db, openSqlite } from '@/backend/store/sqlite.mjs';
import { doublePress } from '@/core/screen/double-press';
import { scanPause } from '@/core/screen/scans';
import { findBrowser } from '../scripts/browser.mjs';
import { openPrintSystem } from './print-system';

/** A till of its own with the example shop, open in a browser. */
export interface ServedTill {
  page: Page;
  /** Types codes as a scanner does: nobody waits for the page between the keys, nor between the codes. */
  scan(...codes: string[]): Promise<void>;
  /** Digits and letters as a hand types them. */
  type(text: string): Promise<void>;
  /** Keys and their combinations, one after the other. */
  press(...keys: string[]): Promise<void>;
  /** A double press of Enter or Escape. */
  pressTwice(key: 'Enter' | 'Escape'): Promise<void>;
  /** The till's data folder; `config` in it holds its configuration files. */
  folder: string;
  close(): Promise<void>;
  /** Ends it as a power cut does: all at once. Its folder stays, for the next start. */
  kill(): Promise<void>;
  /** Ends the page host alone; the till starts a new one, and the page is loaded anew. */
  killHost(): Promise<void>;
}

/** The data folder of an example shop that has these parameters too. */
export function shopWith(parameters: Record<string, string>): string {
  const dataFolder = mkdtempSync(join(tmpdir(), 'till-shop-'));
  openStore({ dataFolder, programVersion: '1.0.0' }).close();
  const db = openSqlite(join(dataFolder, 'store.db'));
  addParameters(db, parameters);
  db.close();
  return dataFolder;
}

export function addParameters(db: Db, parameters: Record<string, string>): void {
  const add = db.prepare(
    `insert or replace into parameter (groupName, itemKey, itemName, itemValue, moreJson)
     values ('qom-pos.properties', ?, '', ?, '{}')`,
  );
  for (const parameter of Object.entries(parameters)) add.run(...parameter);
}

/** A till in a browser of its own. */
export async function visitTill(
  address: string,
): Promise<Pick<ServedTill, 'page' | 'scan' | 'type' | 'press' | 'pressTwice'> & { leave(): Promise<void> }> {
  const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 } });
  const page = await context.newPage();
  await page.goto(address);
  pressByHand(page);
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  return { page, press, ...(await timedKeys(page)), leave: () => browser.close() };
}

export async function serveTill(
  folder = mkdtempSync(join(tmpdir(), 'till-served-')),
  devices: Partial<Record<'TILL_USB_PRINTERS' | 'TILL_LP', string>> = {},
): Promise<ServedTill> {
  const till = spawn(process.execPath, ['scripts/start.mjs', '--serve'], {
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, TILL_DATA: folder, TILL_CONFIG: join(folder, 'config'), ...devices },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let leave = async () => {};
  async function close() {
    await leave();
    if (till.exitCode === null && till.signalCode === null) {
      till.kill();
      await once(till, 'exit');
    }
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  const children = () =>
    readFileSync(`/proc/${till.pid}/task/${till.pid}/children`, 'utf8').trim().split(' ').map(Number);
  async function kill() {
    for (const id of [till.pid!, ...children()]) process.kill(id, 'SIGKILL');
    await leave();
  }
  try {
    const address = await addressOf(till);
    const visit = await visitTill(address);
    leave = visit.leave;
    const { page } = visit;
    const killHost = async () => {
      for (const id of children()) process.kill(id, 'SIGKILL');
      while (!(await page.goto(address).catch(() => null))) await page.waitForTimeout(100);
    };
    return { ...visit, folder, close, kill, killHost };
  } catch (failure) {
    await close();
    throw failure;
  }
}

/** A cashier looks at the screen before he presses a key again: otherwise it would be a double press. */
function pressByHand({ keyboard }: Page): void {
  const press = keyboard.press.bind(keyboard);
  const type = keyboard.type.bind(keyboard);
  let last = { key: '', at: 0 };
  keyboard.press = async (key, options) => {
    if (key === last.key) await wait(Math.max(0, last.at + doublePress - Date.now()));
    await press(key, options);
    last = { key, at: Date.now() };
  };
  keyboard.type = (text, options) => {
    // Text that no key can write, such as Chinese, comes without presses.
    if (/^[ -~]+$/.test(text)) last = { key: '', at: 0 };
    return type(text, options);
  };
}

/** A till with a printer; `readPaper` gives only whole slips. */
export async function serveTillWithPaper(
  folder = mkdtempSync(join(tmpdir(), 'till-served-')),
): Promise<ServedTill & { readPaper(): string }> {
  const { lp, jobs } = openPrintSystem(folder);
  const till = await serveTill(folder, { TILL_LP: lp });
  return { ...till, readPaper: () => new TextDecoder('gb18030').decode(Buffer.concat(jobs())) };
}

/** Each key says when it was struck, so the pace is a scanner's or a hand's own, however busy the machine is. */
async function timedKeys(page: Page): Promise<Pick<ServedTill, 'scan' | 'type' | 'pressTwice'>> {
  const keys = await page.context().newCDPSession(page);
  const strike = (stroke: { key: string; text?: string }, timestamp: number) => [
    keys.send('Input.dispatchKeyEvent', { type: 'keyDown', ...stroke, timestamp }),
    keys.send('Input.dispatchKeyEvent', { type: 'keyUp', key: stroke.key }),
  ];
  return {
    async scan(...codes) {
      const now = Date.now() / 1000;
      const strokes = codes.flatMap((code) => [...code].map((key) => ({ key, text: key })).concat(enterKey));
      await Promise.all(strokes.flatMap((stroke, place) => strike(stroke, now + place / 1000)));
      // No hand is so fast that its next key would belong to the code, whose last keys are dated ahead.
      await wait(strokes.length + scanPause);
    },
    async type(text) {
      const began = Date.now();
      for (const [place, key] of [...text].entries()) {
        const at = began + place * handPause;
        await Promise.all(strike({ key, text: key }, at / 1000));
        await wait(at + handPause - Date.now());
      }
    },
    async pressTwice(key) {
      // Whatever was pressed before is over.
      await page.waitForTimeout(2 * doublePress);
      const now = Date.now() / 1000;
      for (const after of [0, 0.1]) {
        await Promise.all(strike(key === 'Enter' ? enterKey : { key }, now + after));
        await page.waitForTimeout(100);
      }
    },
  };
}
/** From one character to the next, in milliseconds. */
const handPause = 70;
const enterKey = { key: 'Enter', text: '\r' };

async function addressOf(till: ChildProcess): Promise<string> {
  for await (const line of createInterface({ input: till.stdout! })) {
    const address = /http:\S+/.exec(line)?.[0];
    if (address) return address;
  }
  throw new Error('the till ended without an address');
}

/** Types as a cashier does, up to the open cashier screen. The first login registers the till. */
export async function logIn(page: Page, loginName = '1001', password = '123456'): Promise<void> {
  const passwordField = page.locator('input[type=password]');
  await page.getByLabel('账号').fill(loginName);
  await passwordField.fill(password);
  await page.keyboard.press('Enter');
  const register = page.getByRole('button', { name: '立即注册' });
  const operator = page.getByText(`工号:[${loginName}]`);
  await register.or(operator).waitFor();
  if (await register.isVisible()) await register.click();
  await operator.waitFor();
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
}

/** The cart as the cashier reads it: names with their quantities. */
export const readCart = (page: Page): Promise<string[]> =>
  page
    .locator('.row')
    .evaluateAll((rows) =>
      rows.map(
        (row) => `${row.querySelector('.name')?.textContent} ×${row.querySelector('.count')?.textContent}`,
      ),
    );
