/*
 * Drives one served till through the addresses of the route table in a browser. The first test
 * needs no page: it holds the shipped table of keys against the routes and key sets. The second
 * opens the addresses in turn, gathers page errors, and notes which screens have a field for
 * members; that list must match the `customers` table, from which the third test then works. The
 * tests share the page and its one login, so each `open` has to clear what the screen before left
 * behind.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { keySets, readShortcuts } from '@/core/screen/shortcuts';
import { routes } from '@/view/routes';
import { isNeeded } from '@/view/shortcuts/shortcut-table';
import shipped from '../config/shortcut.json';
import { logIn, type ServedTill, serveTillWithPaper } from './served-till';

let till: ServedTill;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till.close());

/**
 * Routes whose meta has `access` give an empty array, which flatMap drops, so they are neither
 * opened nor allowed as the target of a key.
 */
const addresses = routes.flatMap(({ path, meta }) => ('access' in meta ? [] : path));

test('the table of keys names screens and key sets that are there, and no key that is needed for typing', () => {
  const table = readShortcuts(shipped);
  const opened = table.flatMap(({ entry: { id, param } }) => (id === 'redirectPath' ? param![0]! : []));
  // A key may open an address with a query, so '/a?b=1' is looked up as '/a'. Screens that no key
  // opens are fine: only the table's addresses must be among the routes.
  expect(addresses).toEqual(expect.arrayContaining(opened.map((address) => address.replace(/\?.*/, ''))));
  expect(['all', ...Object.keys(keySets)]).toEqual(
    expect.arrayContaining(table.flatMap(({ entry }) => entry.ctrl ?? [])),
  );
  expect(table.filter(({ keyCap }) => isNeeded(keyCap))).toEqual([]);
});

const [chen, liu, gao, tang, lin, he, su] = [
  '13900000001',
  '13900000002',
  '13912345678',
  '13900000014',
  '13900000011',
  '13900000009',
  '13900000023',
];
const none = '没有查找到数据';

/** The customers who come to each screen, and what is seen of them there that wasn't before. */
const customers: Record<string, Record<string, string>> = {
  '/pay/sale-data': { [gao]: '共 1 张' },
  '/pay/sale-data-selfpay': { [liu]: none },
  '/pay/sale-delivery': { [liu]: '共 1 张' },
  '/sales/sales-exchange-form': { [gao]: '共 1 张' },
  '/sales/sales-exchange-record': { [liu]: none },
  '/exchangeGoods/form': { [gao]: '共 1 张' },
  '/exchangeGoods/list': { [liu]: none },
  '/pay/goodssale-sendhome': { [gao]: '共 1 张' },
  '/pay/takeout-sendhome': { [liu]: '共 4 张' },
  '/deposit/form': { [gao]: '共 1 张' },
  '/deposit/list': { [gao]: '共 4 张' },
  '/pre/activity-order': { [liu]: '共 1 张' },
  '/pre/goods-order': { [liu]: '共 2 张' },
  '/pre/activity-list': { [liu]: '共 1 张' },
  '/pre/pre-order-pick': { [chen]: none },
  '/pay/websale-data': { [liu]: '共 1 张' },
  '/pay/phonesale-data': { [liu]: '共 1 张' },
  '/pay/recharge-fail': { [liu]: '共 1 张' },
  '/pay/card-list': { [liu]: none },
  '/creditOrder/repayment': { [su]: '苏敏' },
  '/point/exchange': { [su]: '苏敏' },
  '/point/withdraw': { [chen]: '陈静' },
  '/supermember/index': { [liu]: '刘洋', [gao]: '高翔' },
  '/supermember/renew': { [liu]: '刘洋', [gao]: '高翔' },
  '/supermember/list': { [tang]: '共 1 个' },
  '/supermember/sale': { [tang]: '共 1 张' },
  '/service/index': { [lin]: '林芳' },
  '/service/list': { [lin]: '共 1 张' },
  '/service/order': { [lin]: '共 3 张' },
  '/deduction/ticket': { [he]: '何丽', [liu]: '刘洋' },
  '/deduction/list': { [he]: '共 2 张' },
  // A cashier is asked before he leaves a customer here.
  '/thirdParty/ticket-data': { [liu]: '刘洋' },
};

async function open(address: string): Promise<void> {
  const { page, press } = till;
  // Only the hash changes, so the page isn't loaded anew and the login holds.
  await page.evaluate((path) => {
    location.hash = path;
  }, address);
  await page.waitForTimeout(300);
  await page.locator('button', { hasText: '功能' }).waitFor();
  // The dialogs are counted once, and each gets one Escape; the count isn't read again in between.
  for (let left = await page.locator('dialog[open]').count(); left > 0; left--) await press('Escape');
}

const memberFields = () => till.page.getByRole('main').getByPlaceholder(/会员|手机/);

test('every screen opens by its address, and its key set has all that its buttons name', async () => {
  const { page } = till;
  const said: string[] = [];
  const findMembers: string[] = [];
  page.on('pageerror', ({ message }) => said.push(message));
  page.on('console', (line) => line.type() === 'error' && said.push(line.text()));
  for (const address of addresses) {
    // The address goes in before its screen opens, so an error stands right behind the screen it
    // came from: ['/a', 'failure', '/b']. The list equals `addresses` only if nothing was said in
    // between.
    said.push(address);
    await open(address);
    // Some lead back to the cashier's when nothing was chosen there.
    if (page.url().endsWith(address) && (await memberFields().count()) > 0) findMembers.push(address);
  }
  expect(said).toEqual(addresses);
  // There F4 gives the goods another receiver.
  const others = ['/collect/index', '/pay/sale-sendhome'];
  // Both sides are sorted, as the routes have an order of their own. A new screen with a member
  // field fails here until it has a row in `customers`.
  expect(findMembers.toSorted()).toEqual([...Object.keys(customers), ...others].toSorted());
});

test('on every screen F4, a mobile and Enter find the member', async () => {
  const { page, press, scan } = till;
  const find = async (mobile: string) => {
    // At the pace of a hand; the rest of the number needs no time.
    for (const key of ['F4', mobile[0]!]) await page.keyboard.press(key, { delay: 70 });
    // The field must already have the focus, or this gives up after three seconds: that is how F4
    // itself is tested. `fill` replaces the digit typed before.
    await memberFields().and(page.locator(':focus')).fill(mobile, { timeout: 3000 });
    await press('Enter');
  };
  for (const mobile of [gao, chen]) {
    await open('/collect/index');
    await find(mobile);
    await scan('6999010300016');
    await page.getByText('共 1 件').waitFor();
    await press('F8');
    await page.locator('#payReceivedMoney').waitFor();
    await press('Enter');
    await page.getByText('收款成功').waitFor();
  }
  const missed: string[] = [];
  // A screen is opened once for all its customers, so the second is looked for while the first is
  // still there. A text that doesn't come is noted and the round goes on; a field that F4 didn't
  // reach ends the test.
  for (const [address, coming] of Object.entries(customers)) {
    await open(address);
    for (const [mobile, seen] of Object.entries(coming)) {
      await find(mobile);
      await page
        .getByRole('main')
        .getByText(seen)
        .first()
        .waitFor({ timeout: 3000 })
        .catch(() => missed.push(`${address} ${mobile}`));
    }
  }
  expect(missed).toEqual([]);
});
