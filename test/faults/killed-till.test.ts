/**
 * The whole till, killed with signal 9 while a customer pays with his phone, and started again. Store and payment
 * provider run in the test's own process, so they see each step of the till as it comes.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openStore } from '@/backend/store';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { app, type ShopPayWay } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { listen } from '@/host/listen';
import { posOnlinePayDataEnv } from '@/services/payments/payment-journal';
import { setParameters } from '@/view/collect/checkout/checkout-fixture';
import { logIn, type ServedTill, serveTill } from '../served-till';
import { type Books, chargedButUnbooked, completeFromRecords, disagreements, storedSales } from './books';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const folder = mkdtempSync(join(tmpdir(), 'store-'));
const store = openStore({ dataFolder: folder, programVersion: '1.0.0' });

/** What befalls the next call of a method: the till is killed before or after it, or the answer takes its time. */
let incident: { method: string; what: 'killBefore' | 'killAfter' | 'late' } | null = null;
let killed: Promise<void> | null = null;
/** The whole till, or its page host alone. */
let victim: 'kill' | 'killHost' = 'kill';
let kills = 0;

const service = createServer(async (request, response) => {
  const { className, methodName, args } = (await json(request)) as {
    className: string;
    methodName: string;
    args: unknown[];
  };
  const what = incident?.method === methodName ? incident.what : null;
  if (what) incident = null;
  if (what === 'killBefore') return kill(response);
  const data = store.call(className, methodName, args);
  if (what === 'killAfter') return kill(response);
  setTimeout(() => response.end(JSON.stringify({ code: 0, msg: '', data })), what === 'late' ? 3000 : 0);
});

function kill(response: ServerResponse): void {
  kills++;
  killed = till[victim]();
  response.destroy();
}

/** The shop's printer, and all that came out of it. */
const printer = { TILL_LP: join(folder, 'lp') };
const paper = join(folder, 'paper');

let till: ServedTill;
let customers = 0;
let journal: () => string;

const books: Books = {
  read(query) {
    const db = openSqlite(join(folder, 'store.db'), { readOnly: true });
    try {
      return query(db);
    } finally {
      db.close();
    }
  },
  journal: () => (existsSync(journal()) ? JSON.parse(readFileSync(journal(), 'utf8')) : []),
};

beforeAll(async () => {
  writeFileSync(printer.TILL_LP, `#!/bin/sh\ncat >> '${paper}'\n`, { mode: 0o755 });
  till = await serveTill(undefined, printer);
  const config = join(till.folder, 'config');
  journal = () => join(config, posOnlinePayDataEnv);
  const debug = { javaDebug: true, javaDebugPort: await listen(service) };
  writeFileSync(join(config, 'update.json'), JSON.stringify(debug));
  await till.page.reload();
  await logIn(till.page);
  // The sales records run in this process, with the same store and journal.
  useHost(configFolder(config) as HostApi);
  useBridge({
    callSync: (...call) => store.call(call[0], call[1], [...call[2]]),
    callAsync: (className, method, args, answered) =>
      answered(null, store.call(className, method, [...args])),
  });
  const wechat = { type: 'wxpay', name: '微信支付', able: 'true', onlineType: 'online' };
  app.shopPayWays = [wechat] as ShopPayWay[];
  // Nothing is at work any more when a till that was killed is back.
  setParameters({ storePatience: '1' });
});

afterAll(async () => {
  console.log(`${customers} sales, ${kills} whole tills killed with signal 9`);
  await till?.close();
  service.close();
  store.close();
  rmSync(folder, { recursive: true });
});

/** Goods scanned, WeChat chosen, the customer's code scanned. */
async function payWithPhone(): Promise<void> {
  customers++;
  const { page, scan } = till;
  await scan('1184');
  await page.getByText('共 1 件').waitFor();
  await page.keyboard.press('F8');
  await page.locator('#submit_results_money').waitFor();
  await page.keyboard.press('F12');
  await page.keyboard.press('F2');
  await scan('130000000000000000');
}

/**
 * Finishes each payment that the till names after its start, one press for each. A payment that the provider has never
 * heard of may stay there: it could still be on its way to him.
 */
async function finishNamed(): Promise<void> {
  const { page } = till;
  const named = page.getByLabel('尚未入账的手机收款').getByRole('listitem');
  const unbooked = chargedButUnbooked(books);
  for (const salesNo of unbooked) await named.filter({ hasText: salesNo }).waitFor();
  for (const _ of unbooked) await page.keyboard.press('Control+PageDown');
  for (const salesNo of unbooked) await named.filter({ hasText: salesNo }).waitFor({ state: 'detached' });
  expect(chargedButUnbooked(books)).toEqual([]);
  for (const salesNo of unbooked)
    await expect.poll(() => existsSync(paper) && readFileSync(paper, 'latin1')).toContain(salesNo);
}

test.each([
  ['settlementSales', 'killBefore', 'kill'],
  ['settlementSales', 'killAfter', 'kill'],
  ['scanpay', 'killBefore', 'kill'],
  ['scanpay', 'killAfter', 'kill'],
  ['updateSalesPayParam', 'killBefore', 'kill'],
  ['updateSalesPayParam', 'killAfter', 'kill'],
  ['checkGoodsSalesPaySuccess', 'killBefore', 'kill'],
  ['scanpay', 'killAfter', 'killHost'],
  ['updateSalesPayParam', 'killBefore', 'killHost'],
] as const)(
  '%s, %s, %s: sales, charges and journal agree when the till is back',
  async (method, what, whom) => {
    killed = null;
    victim = whom;
    incident = { method, what };
    await payWithPhone().catch(() => {});
    await expect.poll(() => killed).not.toBeNull();
    await killed;

    if (method === 'updateSalesPayParam') expect(books.journal()).not.toEqual([]);
    if (storedSales(books).length < customers) customers--;
    if (whom === 'kill') till = await serveTill(till.folder, printer);
    await logIn(till.page);
    await finishNamed();
    await completeFromRecords(books, '130000000000000000');
    expect(disagreements(books, customers)).toEqual([]);
    await expect.poll(books.journal).toEqual([]);
  },
);

test('an answer that comes late pays once, however often Enter is pressed', async () => {
  incident = { method: 'scanpay', what: 'late' };
  await payWithPhone();
  const paid = till.page.getByText('收款成功').waitFor();
  for (let press = 0; press < 10; press++) {
    await till.page.keyboard.press('Enter');
    await till.page.waitForTimeout(200);
  }
  await paid;
  expect(disagreements(books, customers)).toEqual([]);
});
