import { cpSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Request } from 'playwright-core';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { addParameters, logIn, type ServedTill } from './served-till';

declare global {
  interface Window {
    /** What is planned for the next two seconds, with its time. */
    ahead: Map<unknown, number>;
    /** What was told in passing. */
    told: string[];
  }
}

/** A till that tells what happens in it. */
export interface FollowedTill extends ServedTill {
  /** An empty cart, in a shop with these parameters that is as it was in the beginning. */
  begin(parameters?: Record<string, string>): Promise<void>;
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
  /^(cal|valid|verifyPrepare|show|view|split|goodsSalesQuery|autoGet|batchCheck|rechargePromotion|pointWithdrawList)/i,
  /^(addExchangeGoodsByBarCode|createLastPrintData|returnDisableAccountBook|preSaleGivenTicketUsed|goodsTicketGet)/,
  /^(submitPromotion|useTickets|batchUseTickets|updateSmgGoodInfo|modifyRemarks|editSendHomeStockUpRemarks)/,
  /^(write|note|report|collectGarbage|start|program|memory|usbPrinters|unreadable|setItem)/,
];

/** The manager, who may do everything, works at it. */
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
  for (const end of ['requestfinished', 'requestfailed'])
    page.on(end as 'requestfinished', (request) => asked.delete(request));

  // Nobody hears any more what the page before has asked.
  page.on('domcontentloaded', () => asked.clear());

  await page.addInitScript(followPage);
  await logIn(page, '9001');
  const shop = rememberShop(till.folder);

  const isCalm = (within: number) =>
    page.evaluate((within) => {
      const soon = performance.now() + within;
      const isBusy = document.querySelector('#showloading') !== null;
      return !isBusy && [...window.ahead.values()].every((time) => time > soon);
    }, within);
  async function rest(within = 2000) {
    for (let calm = 0; calm < 2; ) {
      calm = (await isCalm(within)) && asked.size === 0 ? calm + 1 : 0;
      if (calm === 0) await wait(20);
    }
  }

  const shown = () =>
    page.evaluate(() => {
      const fields = [...document.querySelectorAll('input')].map(({ value }) => value);
      const open = document.querySelectorAll('dialog[open]').length;
      // An empty cart shows the last order, which is none of this customer's.
      const lines = document.querySelectorAll('.cart .row').length;
      const [cart, all] = ['.cart', 'main'].map((part) => document.querySelector<HTMLElement>(part)?.innerText);
      return { open, lines, all: [location.hash, open, lines, all!.replace(cart ?? '', ''), ...fields].join('\n') };
    });
  let emptyCart = '';
  let parametersNow = '';

  /** Takes back by keys what the cashier has opened and entered. False: something of it stays. */
  async function goBack(): Promise<boolean> {
    for (const seen = new Set<string>(); ; ) {
      const { open, lines, all } = await shown();
      if (all === emptyCart) return true;
      if (seen.has(all)) return false;
      seen.add(all);
      if (open > 0 || !all.startsWith('#/collect/index')) await press('Escape');
      else if (await page.locator('.about').count()) await press('F4', 'Delete', 'Enter');
      else if (lines > 0) await press('Control+Delete');
      // What was said of the last code goes with the next one.
      else await scan('1184');
      await rest(100);
    }
  }

  /** The next operator finds nothing of this one. False: something lies over the screen that doesn't go. */
  async function changeOperator(): Promise<boolean> {
    if ((await shown()).open > 0) return false;
    const click = (name: string) => page.getByRole('button', { name }).last().click({ timeout: 1000 });
    try {
      await click('功能');
      await click('退出登录');
      await click('确定');
    } catch (e) {
      console.log('STUCK', String(e).split('\n')[0], (await shown()).all.replace(/\s+/g, '|').slice(0, 200));
      return false;
    }
    await logIn(page, '9001');
    await rest();
    if ((await shown()).all !== emptyCart) console.log('DIFF', (await shown()).all.replace(/\s+/g, '|').slice(0, 300));
    return (await shown()).all === emptyCart;
  }

  return {
    ...till,
    moved,
    rest,
    async begin(parameters = {}) {
      const wanted = JSON.stringify(parameters);
      const isSameShop = wanted === parametersNow;
      if (!isSameShop || !(await goBack()) || moved.length > 0) {
        const G = ((globalThis as any).G ??= { restore: 0, reload: 0 }); G.restore++;
        shop.restore(parameters);
        if (!isSameShop || !(await changeOperator())) { G.reload++; if (isSameShop) G.same = (G.same ?? 0) + 1;
          await page.reload();
          await logIn(page, '9001');
          await rest();
          emptyCart = (await shown()).all;
          parametersNow = wanted;
        }
      }
      moved.length = 0;
      await page.evaluate(() => {
        window.told.length = 0;
      });
    },
    texts: () =>
      page.evaluate(() =>
        [
          document.body.innerText,
          ...window.told,
          ...[...document.querySelectorAll('input')].map(({ value }) => value),
        ].join('\n'),
      ),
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
  const ahead = new Map<unknown, number>();
  const told: string[] = [];
  Object.assign(window, { ahead, told });
  /** Those that come later than in two seconds only clean up. */
  const follow = (plan: (act: () => void) => unknown, act: () => void, wait: number) => {
    const planned = plan(() => {
      ahead.delete(planned);
      act();
    });
    if (wait < 2000) ahead.set(planned, performance.now() + wait);
    return planned as number;
  };
  const { setTimeout: later, clearTimeout: forget, requestAnimationFrame: draw } = window;
  window.setTimeout = ((act: (...given: unknown[]) => void, wait = 0, ...given: unknown[]) =>
    follow((then) => later(then, wait), () => act(...given), wait)) as typeof window.setTimeout;
  window.clearTimeout = ((timer: number) => {
    ahead.delete(timer);
    forget(timer);
  }) as typeof window.clearTimeout;
  window.requestAnimationFrame = (act) => follow((then) => draw(then), () => act(performance.now()), 0);
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes]))
      if (node instanceof HTMLElement && node.matches('[popover][role=status]'))
        told.push(node.textContent ?? '');
  }).observe(document, { childList: true, subtree: true });
}

/** The shop's books and the till's files as they are now, to be put back. */
function rememberShop(folder: string) {
  const [files, keptFiles, keptBooks] = ['config', 'kept-config', 'kept.db'].map((name) => join(folder, name)) as [
    string,
    string,
    string,
  ];
  cpSync(files, keptFiles, { recursive: true });
  const db = openSqlite(join(folder, 'store.db'));
  db.exec(`vacuum into '${keptBooks}'`);
  db.exec(`attach '${keptBooks}' as kept; pragma foreign_keys = off`);
  const tables = db.prepare(`select name from sqlite_master where type = 'table'`).pluck().all();
  return {
    restore(parameters: Record<string, string>) {
      rmSync(files, { recursive: true });
      cpSync(keptFiles, files, { recursive: true });
      db.transaction(() => {
        for (const table of tables)
          db.exec(`delete from main.${table}; insert into main.${table} select * from kept.${table}`);
        addParameters(db, parameters);
      }).immediate();
    },
    close: () => db.close(),
  };
}
