/*
 * Follows one sale from payment through delivery to return, and compares the screen, the till's
 * database and the printed paper along the way. The cashier's side runs through keys and scans;
 * books() reads the database file directly, so that a message of success on the screen isn't the
 * only evidence. The long test builds on its own earlier steps, as every bill refers to the number
 * of the first sale.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;

beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
}, 120_000);
afterAll(() => till?.close());

/** What was paid here, the coupons that pay for a part of it, and the rice on the shelf. */
function books() {
  // Opened anew for each look and only for reading, so it sees what the till has stored so far and
  // can't change it.
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const read = (query: string) => db.prepare(query).pluck().get();
  const found = [
    read(
      `select sum(payMoney) from payLine join sale using (salesNo) where completed = 1 and requestId <> salesNo`,
    ),
    read(`select count(*) from memberTicket where used = 1 and name = '运费抵3元券'`),
    read(`select quantity from goods where barCode = '6999010300016'`),
  ] as number[];
  db.close();
  return found;
}

test('a freight is paid later, the delivery goes to somebody else and is given up, and its goods come back', async () => {
  const { page, press, scan } = till;
  const dialog = (name: string) => page.locator(`#${name}`);
  const payment = dialog('submit_results_money');
  const heading = () => page.getByRole('heading', { level: 1 }).innerText();
  const find = async (list: string, no: string, title: string) => {
    // Two Escapes leave whatever is open. The number is scanned only once the list shows its
    // count, and the heading tells that the right bill has been found.
    await press('Escape', 'Escape', list);
    await page.getByText(/共 \d+ 张/).waitFor();
    await scan(no);
    await expect.poll(heading).toMatch(title);
  };
  const [, , rice] = books();

  await scan('6999010300016', '6999020100019');
  await page.getByText('共 2 件').waitFor();
  await press('F4');
  await page.keyboard.type('13900000002', { delay: 70 });
  await press('Enter');
  await page.getByText('58.20').first().waitFor();
  await press('F8');
  await payment.waitFor();
  await press('Enter');
  await payment.waitFor({ state: 'detached' });
  expect(books()).toEqual([582000, 0, rice! - 1]);

  // Sent home for six yuan, with a coupon, and a phone that doesn't pay the rest.
  await press('Control+b');
  // Playwright refuses to read a text that several elements match, so this also requires that just
  // one such sale is listed.
  const row = page.getByText(/^1001\d{12}$/);
  const salesNo = await row.innerText();
  await scan(salesNo);
  await expect.poll(heading).toBe(`销售单 ${salesNo}`);
  await press('Space', 'Control+F5');
  await dialog('send_home_model').waitFor();
  await press('ArrowDown', 'Control+8');
  await page.getByText('运费抵3元券').waitFor();
  await press('ArrowDown', 'Space', 'Escape', 'Enter');
  await payment.waitFor();
  // The first phone code leaves the customer uncharged and the freight bill unpaid; the second
  // one, scanned after coming back to that bill, pays it.
  await press('F2');
  await scan('130000000000000091');
  await payment.getByText('顾客没有被扣款').waitFor();

  // Whoever leaves this payment is led to its bill.
  await press('Escape', 'Escape', 'Escape');
  await page.getByText('去取消或重新支付').waitFor();
  await press('ArrowRight', 'Enter');
  await expect.poll(heading).toMatch('提取单');
  await press('F8');
  await page.getByText('请确认客户是否支付成功').waitFor();
  await press('ArrowLeft', 'Enter');
  await page.getByText('请在原单重新支付').waitFor();
  await press('Enter');
  await payment.waitFor();
  await press('F2');
  await scan('130000000000000000');
  await page.getByText('是否确认结算').waitFor();
  await press('Enter');
  await payment.waitFor({ state: 'detached' });
  // The freight of 6.00 less the coupon of 3.00 adds 30000 to the 582000. The coupon now counts as
  // used, and the stock stays as it was, since the goods had left it with the sale.
  expect(books()).toEqual([612000, 1, rice! - 1]);

  await find('Control+k', salesNo, '派送单');
  await press('F4');
  await page.getByText('周敏').waitFor();
  // Nobody is marked: the parcel goes to none of them yet.
  await press('Enter');
  await page.getByText('请先选择收货地址').waitFor();
  await press('ArrowDown', 'ArrowDown', 'Enter');
  await page.getByText('收货信息修改成功').waitFor();
  await expect.poll(() => page.locator('.details').innerText()).toContain('刘建国');

  // What is on its way can't be returned: its bill shows how the delivery is given up.
  await find('Control+d', salesNo, '销售单');
  await press('F11');
  await page.getByText('请派送完成或取消后再退货').waitFor();
  await press('ArrowRight', 'Enter');
  await expect.poll(heading).toMatch('提取单');
  await press('Control+F8');
  await page.getByText('应退').waitFor();
  await press('Enter');
  await page.getByText('是否确认取消送货？').waitFor();
  await press('Enter');
  await page.getByText('取消送货成功').waitFor();
  // Giving up the delivery pays back the 3.00 and frees the coupon, but the rice is still sold. It
  // returns to the shelf only with the return of the sale itself.
  expect(books()).toEqual([582000, 0, rice! - 1]);
  await find('Control+d', salesNo, '销售单');
  await press('F11');
  await page.getByText('本次退货').waitFor();
  await press('F4', 'F8');
  await page.getByText('应退').waitFor();
  await press('Enter');
  await page.getByText('是否确认退货').waitFor();
  await press('Enter');
  await page.getByText('退货成功！').waitFor();
  expect(books()).toEqual([0, 0, rice]);

  const paper = [
    '应收：58.20',
    '送货上门提取单',
    '应收：3.00',
    '派送单小票',
    '收货人：刘洋',
    '送货上门提取取消',
    '应收：-3.00',
    '收货人：刘建国',
    '商品退货小票',
    '应退：-58.20',
  ];
  // Joined with ".*" and the s flag, the pieces must appear in this order, with anything between
  // them, line breaks included. The first recipient stands before the cancellation and the changed
  // one after it. Printing may go on after the screen is done, hence the longer wait.
  await expect.poll(till.readPaper, { timeout: 15_000 }).toMatch(new RegExp(paper.join('.*'), 's'));
}, 120_000);

test('a code that names no delivery leaves the list of unpaid ones as it was', async () => {
  const { page, press, scan } = till;
  const count = page.getByText(/共 \d+ 张/);
  await press('Escape', 'Escape', 'Control+l', 'F6');
  await page.getByRole('tab', { name: '未付款', selected: true }).waitFor();
  const unpaid = await count.innerText();
  await scan('TXX0099999');
  // The count has to vanish first. Otherwise the comparison after Escape could pass on the old
  // list before the scan had any effect.
  await count.waitFor({ state: 'detached' });
  await press('Escape');
  await expect.poll(() => count.innerText()).toBe(unpaid);
});
