/*
 * Builds a small page, serves it by the page host in a process of its own and opens it in a
 * browser. The configuration must be written and the page built before the host starts, and the
 * browser needs the address from the host's first message. All files lie in one temporary folder,
 * which goes last, after the browser and the host.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { findBrowser } from '../scripts/browser.mjs';
import { prepare, program, root } from '../scripts/prepare.mjs';

/** A page that holds nothing but the connection to the store backend, served by a real page host. */
export interface BridgePage {
  page: Page;
  close(): Promise<void>;
}

/**
 * Each key of `config` is a file name and its value the content: { 'a.json': { b: 1 } } becomes
 * config/a.json holding {"b":1}.
 */
export async function openBridgePage(config: Record<string, object>): Promise<BridgePage> {
  const folder = mkdtempSync(join(tmpdir(), 'till-bridge-'));
  const at = (name: string) => join(folder, name);
  for (const name of ['config', 'data']) mkdirSync(at(name));
  for (const [name, record] of Object.entries(config)) {
    writeFileSync(join(at('config'), name), JSON.stringify(record));
  }
  await prepare();
  // Without a configuration file the alias '@' has to be given here.
  await build({
    configFile: false,
    logLevel: 'warn',
    root: join(import.meta.dirname, 'bridge-page'),
    resolve: { alias: { '@': join(root, 'src') } },
    build: { outDir: at('page'), emptyOutDir: true },
  });
  // The 'ipc' channel carries the messages both ways, and closing it is how the host is told to
  // end.
  const host: ChildProcess = fork(join(program, 'node/host.js'), {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    env: {
      ...process.env,
      TILL_ROOT: folder,
      TILL_CONFIG: at('config'),
      TILL_DATA: at('data'),
      TILL_PAGE: at('page'),
      TILL_VERSION: '1.0.0',
    },
  });
  host.send({ calls: [] });
  const [{ ready }] = await once(host, 'message');
  const browser: Browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
  const page = await browser.newPage();
  await page.goto(ready.address);
  return {
    page,
    async close() {
      await browser.close();
      // Listening starts before the channel is closed, so the exit can't be missed.
      const ended = once(host, 'exit');
      host.disconnect();
      await ended;
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
