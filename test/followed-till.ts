import { cpSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Request } from 'playwright-core';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { addParameters, logIn, type ServedTill } from './served-till';

declare global {
  interface Window {
    /** What was told in passing. */
    told: string[];
    /** Resolves once nothing comes up within so many milliseconds. True: that was so already. */
    calmDown(within: number): Promise<boolean>;
  }
}

/** A till that tells what happens in it, and begins anew in no time. */
export interface FollowedTill extends ServedTill {
  /** An empty cart, in a shop that is as it was in the beginning. */
  begin(wanted?: { operator?: string; parameters?: Record<string, string> }): Promise<void>;
  /**
   * Waits until the last press has had its effects: nothing is asked, and nothing comes up any more, or not within so many
   * milliseconds.
   */
  rest(within?: number): Promise<void>;
  /** What the store and the printer were told to do since the beginning, by the names of their methods. */
  moved: string[];
  /** All that the cashier can read, and what he was told in passing. */
  texts(): Promise<string>;
}

/** By the first words of their names: questions, what only makes up the cart, and what the machine keeps for itself. */
const harmless = [
  /^(query|check|init|get|select|flush|auth|find|list|load|is|ping|pull|has|read|count|heart|sync|match|search|log)/i,
  /^(cal|valid|verifyPrepare|show|view|split|goodsSalesQuery|autoGet|batchCheck|rechargePromotion|pointWithdrawList|refundCash$)/i,
  /^(addExchangeGoodsByBarCode|createLastPrintData|returnDisableAccountBook|preSaleGivenTicketUsed|goodsTicketGet)/,
  /^(submitPromotion|useTickets|batchUseTickets|updateSmgGoodInfo|modifyRemarks|editSendHomeStockUpRemarks)/,
  /^(write|note|report|collectGarbage|start|program|memory|usbPrinters|unreadable|setItem)/,
];

/** The manager, who may do everything, works at it unless somebody else is wanted. */
export async function followTill(till: ServedTill): Promise<FollowedTill> {
  const { page, press, scan } = till;
  const moved: string[] = [];
  const asked = new Set<Request>();
  const own = new URL(page.url()).origin;
  page.on('request', (request) => {
    if (!request.url().startsWith(own)) return;
    asked.add(request);
    if (request.method() === 'POST') moved.push(...movesIn(request.postDataJSON()));
  });
  for (const end of ['requestfinished', 'requestfailed'] as const)
    page.on(end as 'requestfinished', (request) => asked.delete(request));
  // What the page before has asked, nobody hears any more.
  page.on('domcontentloaded', () => asked.clear());
  await page.addInitScript(followPage);
  await logIn(page);
  const shop = rememberShop(till.folder);

  /** Whoever asks the page again and again keeps it busy: it answers once it is calm. */
  async function rest(within = 2000) {
    for (let calm = 0; calm < 2; ) {
      const wasCalm = await page
        .evaluate((within) => window.calmDown(within), within)
        .catch((failure) => {
          // A page that is loaded anew answers no more.
          if (page.isClosed()) throw failure;
          return false;
        });
      if (asked.size > 0) calm = 0;
      else calm = wasCalm ? calm + 1 : 1;
      if (calm < 2) await wait(20);
    }
  }

  const look = () =>
    page.evaluate(() => {
      const textOf = (part: string) => document.querySelector(part)?.textContent ?? '';
      const dialogs = document.querySelectorAll('dialog[open]').length;
      const lines = document.querySelectorAll('.cart .row').length;
      const fields = [...document.querySelectorAll('input')].map(({ value }) => value);
      // An empty cart shows the last order, which is none of this customer's.
      const screen = textOf('main').replace(textOf('.cart'), '');
      return { dialogs, lines, all: [location.hash, dialogs, lines, screen, ...fields].join('\n') };
    });
  /** Who works in what a shop, and what an empty cart looks like there. */
  let now = { wanted: '', look: '' };

  /** Takes back by keys what the cashier has opened and entered. False: something of it stays. */
  async function goBack(): Promise<boolean> {
    for (const seen = new Set<string>(); ; ) {
      const { dialogs, lines, all } = await look();
      if (all === now.look) return true;
      if (seen.has(all)) return false;
      seen.add(all);
      // With another key between them two presses are none of one heavy hand, however quick.
      if (dialogs > 0 || !all.startsWith('#/collect/index')) await press('Shift', 'Escape');
      else if (await page.locator('.about').count()) await press('F4', 'Delete', 'Enter');
      else if (lines > 0) await press('Control+Delete');
      // What was said of the last code goes with the next one.
      else await scan('1184');
      await rest(100);
    }
  }

  /** Whoever logs in finds nothing of the operator before. False: something lies over the screen and doesn't go. */
  async function logInAnew(operator: string): Promise<boolean> {
    if ((await look()).dialogs > 0) return false;
    for (const name of ['功能', '退出登录', '确定']) await page.getByRole('button', { name }).last().click();
    await logIn(page, operator);
    await rest();
    return (await look()).all === now.look;
  }

  return {
    ...till,
    moved,
    rest,
    async begin({ operator = '9001', parameters = {} } = {}) {
      const wanted = JSON.stringify([operator, parameters]);
      const isAsBefore = wanted === now.wanted;
      if (!isAsBefore || !(await goBack()) || moved.length > 0) {
        shop.restore(parameters);
        if (!isAsBefore || !(await logInAnew(operator))) {
          await page.reload();
          await logIn(page, operator);
          await rest();
          now = { wanted, look: (await look()).all };
        }
      }
      moved.length = 0;
      await page.evaluate(() => {
        window.told.length = 0;
      });
    },
    async texts() {
      const entered = await page.evaluate(() => [
        ...window.told,
        ...[...document.querySelectorAll('input')].map(({ value }) => value),
      ]);
      return [await page.locator('body').innerText(), ...entered].join('\n');
    },
    async close() {
      shop.close();
      await till.close();
    },
  };
}

function movesIn(body: Record<string, string> | Record<string, string>[]): string[] {
  return [body]
    .flat()
    .map(({ methodName, operation }) => (methodName ?? operation)!)
    .filter((name) => !harmless.some((words) => words.test(name)));
}

/** Runs in the page, before its own program. */
function followPage(): void {
  /** What the page does by itself within the next two seconds, with its time. */
  const ahead = new Map<unknown, number>();
  const told: string[] = [];
  const { setTimeout: later, clearTimeout: forget, requestAnimationFrame: draw } = window;
  const isCalm = (within: number) => {
    const isBusy = document.querySelector('#showloading') !== null;
    const times = [...ahead.values()].map((time) => time - performance.now());
    // What should have come long ago was called off.
    return !isBusy && times.every((time) => time > within || time < -200);
  };
  async function calmDown(within: number): Promise<boolean> {
    if (isCalm(within)) return true;
    while (!isCalm(within)) await new Promise((done) => later(done, 20));
    return false;
  }
  Object.assign(window, { told, calmDown });
  window.setTimeout = ((act: (...given: unknown[]) => void, milliseconds = 0, ...given: unknown[]) => {
    const timer = later(() => {
      ahead.delete(timer);
      act(...given);
    }, milliseconds);
    // What comes later only takes a text away, or looks after the machine.
    if (milliseconds < 2000) ahead.set(timer, performance.now() + milliseconds);
    return timer;
  }) as typeof window.setTimeout;
  window.clearTimeout = ((timer: number) => {
    ahead.delete(timer);
    forget(timer);
  }) as typeof window.clearTimeout;
  window.requestAnimationFrame = (act) => {
    const picture = {};
    ahead.set(picture, performance.now());
    return draw((time) => {
      ahead.delete(picture);
      act(time);
    });
  };
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes]))
      if (node instanceof HTMLElement && node.matches('[popover][role=status]'))
        told.push(node.textContent ?? '');
  }).observe(document, { childList: true, subtree: true });
}

/** The shop's books and the till's files as they are now, to be put back. */
function rememberShop(folder: string) {
  const files = join(folder, 'config');
  const kept = { files: join(folder, 'kept-config'), books: join(folder, 'kept.db') };
  cpSync(files, kept.files, { recursive: true });
  const db = openSqlite(join(folder, 'store.db'));
  db.exec(`vacuum into '${kept.books}'`);
  db.exec(`attach '${kept.books}' as kept; pragma foreign_keys = off`);
  const tables = db.prepare(`select name from sqlite_master where type = 'table'`).pluck().all();
  return {
    restore(parameters: Record<string, string>) {
      rmSync(files, { recursive: true });
      cpSync(kept.files, files, { recursive: true });
      db.transaction(() => {
        for (const table of tables)
          db.exec(`delete from main.${table}; insert into main.${table} select * from kept.${table}`);
        addParameters(db, parameters);
      }).immediate();
    },
    close: () => db.close(),
  };
}
