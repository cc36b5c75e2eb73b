/*
 * Uses up service cards at a till with a printer and checks the screen, the slip and the shop's
 * database against each other. All the tests share one till, started on a folder that was filled
 * beforehand with a parameter of its own. The screen carries over too: the second test scans into
 * the service screen that the first has opened, and the third has to leave it with Escape before
 * it can sell.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, serveTillWithPaper, shopWith } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  // In this shop nobody changes what a use of a money card costs.
  till = await serveTillWithPaper(shopWith({ 'pos.service.edit.useMoney': 'false' }));
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

const WIPES = '6999030200037';
const NAPPIES = '6999030200013';

/** What the shop has on its shelves, the uses that are left in the box, and what became of the reservation. */
function books(): unknown[] {
  // A second connection beside the running till's own; as it is opened for reading, it can't
  // change what the till has stored.
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const column = (sql: string) => db.prepare(sql).pluck().all();
  // The order is fixed: wipes, nappies, uses left, status. Sorting by bar code downwards puts
  // …0037 before …0013, so the wipes come first.
  const found = [
    ...column(`select quantity from goods where barCode in ('${WIPES}', '${NAPPIES}') order by barCode desc`),
    ...column(`select balance from serviceCard where serviceNo = '66000004'`),
    ...column(`select status from servicePreserve where authCode = 'YY0002'`),
  ];
  db.close();
  return found;
}

const technician = (shown: string) =>
  expect.poll(() => till.page.getByLabel('服务技师').inputValue()).toBe(shown);

test('a mother shows the code of her reservation and gets the next use of her box with its goods', async () => {
  const { page, press, scan, readPaper } = till;
  await press('Alt+x');
  await page.getByPlaceholder('扫描服务卡、预约码，或输入手机号').waitFor();
  // No other card of hers takes the place of an expired one.
  await scan('66000005');
  await page.getByText('该服务卡已过期').waitFor();
  await scan('YY0002');
  await page.getByText('宝宝成长礼盒').waitFor();
  expect(await page.getByText('洗衣服务储值卡').count()).toBe(0);
  const [wipes, nappies] = books() as number[];

  await press('Enter');
  const dialog = page.locator('#service_write_off');
  await technician('【2002】周强');
  // Goods scanned now aren't taken for a number of uses, and the next Enter only says so.
  await scan(NAPPIES);
  await press('Enter');
  await page.getByText('刚才的输入没有录入').waitFor();
  await page.waitForTimeout(1000);
  // Of the nappies she has to choose one size.
  await press('Enter');
  await dialog.getByText('必选分组如下：纸尿裤任选一款').waitFor();
  await press('Control+1', 'Enter');
  await page.getByText('已核销 1次，剩余 1次').waitFor();

  // One use takes two packs of wipes and one of nappies off the shelves, and leaves one use in the
  // box.
  expect(books()).toEqual([wipes! - 2, nappies! - 1, 1, '40']);
  await expect
    .poll(readPaper)
    .toMatch(/服务消费凭证.*宝宝成长礼盒.*本次使用：1.0次.*剩余：1.0次.*技师：2002 周强/s);
});

test('a use that took the rest of a card comes back as it was, at a fixed price too', async () => {
  const { page, press, scan, readPaper } = till;
  const dialog = page.locator('#service_write_off');
  await scan('66000001');
  await page.getByText('洗衣服务储值卡').waitFor();
  await press('F8');
  await dialog.waitFor();
  await page.keyboard.type('20');
  await dialog.getByText('还需另补20.00元').waitFor();
  await press('F3');
  await page.keyboard.type('吴');
  await press('Enter');
  await technician('【2003】吴倩');
  await press('Enter');
  // The card gives all it has, 480.00, and 20.00 is owed besides. Taking the use back must
  // therefore restore 480.00, without the 20.00.
  await page.getByText('已核销 480.00元，剩余 0.00元').waitFor();
  await expect.poll(readPaper).toContain('技师：2003 吴倩');

  await press('F12');
  await dialog.waitFor();
  await page.keyboard.type('480');
  await press('Enter');
  await page.getByText('已撤销 480.00元，剩余 480.00元').waitFor();
});

test('an Enter too many at the payment doesn’t use up the card that was paid for', async () => {
  const { page, press, scan } = till;
  await press('Escape', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('F4');
  await scan('13900000004');
  await page.locator('aside').getByText('张伟').waitFor();
  await press('Shift+F3');
  await scan('FW001');
  await page.locator('.row').getByText('洗衣服务单次卡').waitFor();
  await press('F8');
  await page.getByText('确认收款').waitFor();
  // These are two separate presses, not a double press: the page's keyboard waits between equal
  // keys. The first confirms the payment, the second is the one too many.
  await press('Enter', 'Enter');
  const dialog = page.locator('#service_write_off');
  await dialog.getByText('使用后剩余').waitFor();
  await page.waitForTimeout(1000);
  // Had the second Enter counted, the use would be written off by now. The open dialog shows that
  // it still waits for an Enter of its own.
  expect(await dialog.isVisible()).toBe(true);
  await press('Enter');
  await page.getByText('已核销 1次，剩余 0次').waitFor();
});
