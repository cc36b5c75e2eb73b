import type { Request } from 'playwright-core';
import { join } from 'node:path';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { addParameters, logIn, type ServedTill } from './served-till';

declare global {
  interface Window {
    /** What is planned for the next two seconds. */
    ahead: Set<unknown>;
    /** What was told in passing. */
    told: string[];
  }
}

/** What the page has asked for, and the arguments. */
export interface Call {
  name: string;
  args: unknown[];
}

/** A till that tells what happens in it. */
export interface FollowedTill extends ServedTill {
  /** All that was asked of the store and of the machine. */
  calls: Call[];
  /** Waits until the last press has had all its effects: nothing is asked, and nothing comes up any more. */
  rest(): Promise<void>;
  /** All that the cashier can read, or could since the page was loaded. */
  texts(): Promise<string>;
  /** Loads the page anew, up to an empty cart, in a shop as it was in the beginning. */
  enter(parameters?: Record<string, string>): Promise<void>;
}

/** The manager, who may do everything, works at it. */
export async function followTill(till: ServedTill): Promise<FollowedTill> {
  const { page } = till;
  await logIn(page, '9001');
  const shop = rememberShop(till.folder);
  await page.addInitScript(() => {
    const ahead = new Set<unknown>();
    const told: string[] = [];
    Object.assign(window, { ahead, told });
    const { setTimeout: later, clearTimeout: forget } = window;
    window.setTimeout = ((act: () => void, wait = 0, ...given: []) => {
      if (wait >= 2000) return later(act, wait, ...given);
      const timer = later(() => {
        ahead.delete(timer);
        act(...given);
      }, wait);
      ahead.add(timer);
      return timer;
    }) as typeof window.setTimeout;
    window.clearTimeout = ((timer: number) => {
      ahead.delete(timer);
      forget(timer);
    }) as typeof window.clearTimeout;
    new MutationObserver((changes) => {
      for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes]))
        if (node instanceof HTMLElement && node.matches('[popover][role=status]'))
          told.push(node.textContent ?? '');
    }).observe(document, { childList: true, subtree: true });
  });

  const calls: Call[] = [];
  const asked = new Set<Request>();
  page.on('request', (request) => {
    asked.add(request);
    if (request.method() === 'POST') calls.push(...callsIn(request.postDataJSON()));
  });
  for (const end of ['requestfinished', 'requestfailed'])
    page.on(end as 'requestfinished', (request) => asked.delete(request));

  const isCalm = () =>
    page.evaluate(
      () =>
        new Promise<boolean>((seen) => {
          const look = () => seen(window.ahead.size === 0 && !document.querySelector('#showloading'));
          requestAnimationFrame(() => requestAnimationFrame(look));
        }),
    );
  async function rest() {
    for (let calm = 0; calm < 2; ) calm = (await isCalm()) && asked.size === 0 ? calm + 1 : 0;
  }

  return {
    ...till,
    calls,
    rest,
    texts: () =>
      page.evaluate(() =>
        [
          document.body.innerText,
          ...window.told,
          ...[...document.querySelectorAll('input')].map(({ value }) => value),
        ].join('\n'),
      ),
    async enter(parameters = {}) {
      shop.restore(parameters);
      await page.reload();
      await logIn(page, '9001');
      await rest();
    },
  };
}

function callsIn(body: Record<string, unknown> | Record<string, unknown>[]): Call[] {
  return [body].flat().map(({ methodName, operation, args }) => ({
    name: (methodName ?? operation) as string,
    args: args as unknown[],
  }));
}

/** The shop's books as they are now, to be put back. */
function rememberShop(folder: string) {
  const db = openSqlite(join(folder, 'store.db'));
  const kept = join(folder, 'kept.db');
  db.exec(`vacuum into '${kept}'`);
  db.exec(`attach '${kept}' as kept; pragma foreign_keys = off`);
  const tables = db.prepare(`select name from sqlite_master where type = 'table'`).pluck().all();
  return {
    restore(parameters: Record<string, string>) {
      db.transaction(() => {
        for (const table of tables)
          db.exec(`delete from main.${table}; insert into main.${table} select * from kept.${table}`);
        addParameters(db, parameters);
      }).immediate();
    },
    close: () => db.close(),
  };
}
