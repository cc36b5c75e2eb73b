import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../scripts/browser.mjs';

/** A till of its own with the example shop, open in a browser. */
export interface ServedTill {
  page: Page;
  /** The till's data folder; `config` in it holds its configuration files. */
  folder: string;
  close(): Promise<void>;
}

export async function serveTill(): Promise<ServedTill> {
  const folder = mkdtempSync(join(tmpdir(), 'till-served-'));
  const till = spawn(process.execPath, ['scripts/start.mjs', '--serve'], {
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, TILL_DATA: folder, TILL_CONFIG: join(folder, 'config') },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let browser: Browser | undefined;
  async function close() {
    await browser?.close();
    if (till.exitCode === null) {
      till.kill();
      await once(till, 'exit');
    }
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  try {
    const address = await addressOf(till);
    browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
    const context = await browser.newContext({ viewport: { width: 1366, height: 768 } });
    const page = await context.newPage();
    await page.goto(address);
    return { page, folder, close };
  } catch (failure) {
    await close();
    throw failure;
  }
}

async function addressOf(till: ChildProcess): Promise<string> {
  for await (const line of createInterface({ input: till.stdout! })) {
    const address = /http:\S+/.exec(line)?.[0];
    if (address) return address;
  }
  throw new Error('the till ended without an address');
}

/** Types as a cashier does. The first login registers the till. */
export async function logIn(page: Page, loginName = '1001', password = '123456'): Promise<void> {
  const passwordField = page.locator('input[type=password]');
  await page.getByLabel('账号').fill(loginName);
  await passwordField.fill(password);
  await passwordField.press('Enter');
  const register = page.getByRole('button', { name: '立即注册' });
  const operator = page.getByText(`工号:[${loginName}]`);
  await register.or(operator).waitFor();
  if (await register.isVisible()) await register.click();
  await operator.waitFor();
}
