/*
 * Redeems group-buying vouchers on a served till and checks the outcome on the screen, on the
 * printed slip and in the store's database. The tests share one till and run in order: the second
 * starts from the screen where the first stops, while the third reloads the page and logs in
 * afresh for each row. A voucher is scanned, a customer is looked up, and only then does a
 * confirming key redeem it; much of the checking is about keys that come too early or too often.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { scanPause } from '@/core/screen/scans';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page);
});
afterAll(() => till?.close());

const FORMULA = '6999030100047';
const [first, second] = ['880000000501', '880000000502'];

/** Tins on the shelf, and the codes that have left it. */
function books(): { stock: number; codes: unknown[] } {
  // Opened and closed on each call, so every look shows the books as they stand at that moment.
  // pluck() gives bare values instead of rows, and the order by lets the codes be compared as a
  // plain list.
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const column = (sql: string) => db.prepare(sql).pluck().all();
  const [stock] = column(`select quantity from goods where barCode = '${FORMULA}'`) as number[];
  const codes = column(`select code from soldCode where code like '8800000005%' order by code`);
  db.close();
  return { stock: stock!, codes };
}

test('two tins are chosen by scanner for a voucher: one goes with its code, the other is fetched later', async () => {
  const { page, press, scan, pressTwice } = till;
  // The stock before is kept so that the test can count down from it, whatever number the store
  // starts with.
  const { stock } = books();
  await press('Alt+g');
  await page.getByText('请扫描团购券码').waitFor();
  await scan('DY10006');
  // Scanned keys go to whatever has the focus, so the field must have it, not merely be visible.
  await page.getByPlaceholder('手机号、卡号或姓名').and(page.locator(':focus')).waitFor();
  await scan('13900000001');
  await page.getByLabel('暖阳贝贝婴儿奶粉2段800g 选择').and(page.locator(':focus')).waitFor();
  await press('F6', 'F6');
  await scan(FORMULA, FORMULA);
  await page.getByLabel('暖阳贝贝婴儿奶粉3段800g 留店').and(page.locator(':focus')).waitFor();
  // A hand is slower than the scanner's next key. Nothing of the gift stays in the shop.
  await page.waitForTimeout(scanPause);
  // Of the two tins scanned, 1 stays in the shop. So the stock falls by one, one code is asked
  // for, and the slip shows 2, 1 and 1.
  await press('1', 'Enter', 'Enter');
  await page.locator('#voucherCodes').waitFor();
  await scan(first);
  await press('Enter');
  await page.getByLabel('核销张数').and(page.locator(':focus')).waitFor();
  // Even with Enter pressed twice, the books must show a single tin and a single code gone.
  await pressTwice('Enter');
  await page.getByText('留店寄存：暖阳贝贝婴儿奶粉3段800g 1 件').waitFor();
  expect(books()).toEqual({ stock: stock - 1, codes: [first] });
  // The s flag lets the dots run across the lines of the slip. The group catches its number, which
  // is scanned further down to fetch the tin left behind.
  const slip = /团购核销小票.*核销单号：(\w+).*DY10006.*奶粉3段800g\s+2 +1 +1/s;
  await expect.poll(till.readPaper).toMatch(slip);
  const [, no = ''] = slip.exec(till.readPaper())!;

  await press('Escape');
  await page.getByText('请扫描团购券码').waitFor();
  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+q');
  await page.getByPlaceholder('扫描寄存小票').waitFor();
  await scan(no);
  await scan(FORMULA, second);
  await press('Enter', 'Enter');
  await page.getByText('是否确认取货？').waitFor();
  await press('Enter');
  await page.getByText('取货成功', { exact: true }).waitFor();
  expect(books()).toEqual({ stock: stock - 2, codes: [first, second] });
});

test('whatever is typed is looked up before a voucher is redeemed: the one found before stays whole', async () => {
  const { page, press, scan } = till;
  const type = (text: string) => page.keyboard.type(text, { delay: 80 });
  const member = page.getByPlaceholder('手机号、卡号或姓名');
  // The first Escape empties the filter.
  await press('Enter', 'Escape', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+g');
  await page.getByText('请扫描团购券码').waitFor();
  await scan('DY10001');
  await member.and(page.locator(':focus')).waitFor();
  await type('13900000001');
  await press('F8');
  await page.getByText('陈静').waitFor();
  await page.locator('#verifyCode').click();
  await type('DY10002');
  await press('F8');
  await page.getByRole('heading', { name: '优惠券包' }).waitFor();
  await member.click();
  await type('13900000002');
  await press('F8');
  await page.getByText('刘洋').waitFor();
  // F8 has been pressed three times by now, each time with something newly typed, so each was a
  // lookup and none redeemed. The next one finds nothing new to look up and redeems DY10002 for
  // 刘洋.
  expect(await page.getByText('核销成功').count()).toBe(0);
  await press('F8');
  await page.getByText('核销成功').waitFor();
  await page.getByText('DY10002').waitFor();
  expect(await page.getByText('陈静').count()).toBe(0);
  // The next customer's code comes before anybody has read what this one gets.
  await scan('DY10001');
  // count() does not wait, so this looks right after the scan: the result must still stand there
  // while the next voucher is on its way.
  expect(await page.getByText('核销成功').count()).toBe(1);
  await page.getByRole('heading', { name: '满100减10元券' }).waitFor();
});

test.each([
  ['instead of the one before', 'DY10004', '13900000002'],
  ['where nobody has been yet', 'DY10005', ''],
])(
  'the next customer, typed while the platform looks up his voucher, gets it %s',
  async (_, code, before) => {
    const { page, press, scan } = till;
    const member = page.getByPlaceholder('手机号、卡号或姓名');
    // The page starts empty again, so that no customer from an earlier test or row is left on it.
    await page.reload();
    await logIn(page);
    await press('Alt+g');
    await page.getByText('请扫描团购券码').waitFor();
    // An empty string stands for no earlier customer, and this part is skipped.
    if (before) {
      await scan('DY10001');
      await member.and(page.locator(':focus')).waitFor();
      await scan(before);
      await page.getByText('刘洋').waitFor();
    }
    // The promise's function runs at once, so answer already releases the request when it is
    // called below; the empty function just gives it a first value.
    let answer = () => {};
    const mayAnswer = new Promise<void>((done) => {
      answer = done;
    });
    await page.route(/\/backend$/, async (route) => {
      // Only the voucher lookup is held back; other requests go straight on. The route is set
      // after the earlier customer's voucher, which is therefore answered without delay.
      if (route.request().postDataJSON().methodName === 'verifyPrepare') await mayAnswer;
      await route.continue();
    });
    await scan(code);
    await page.getByText('数据处理中').waitFor();
    await press('F4');
    // The answer arrives in the middle of the number: 1390000 before it and 0001 after it must
    // make 13900000001, so neither the digits nor the focus may be lost.
    await page.keyboard.type('1390000', { delay: 80 });
    answer();
    await member.and(page.locator(':focus')).waitFor();
    await page.keyboard.type('0001', { delay: 80 });
    await press('F8');
    await page.getByText('陈静').waitFor();
    // F8 has found 陈静 by the number just typed, but must not have redeemed anything yet, for her
    // or for the customer before.
    expect(await page.getByText('核销成功').count()).toBe(0);
  },
);
