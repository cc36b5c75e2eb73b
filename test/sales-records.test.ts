/*
 * Makes sales and then works on them in the sales records: finding them by goods, slip number or
 * member, paying one that failed, and returning part of one. The level-one heading tells which
 * record is open, and the tests compare it before and after a step. Both tests share one till, and
 * the second starts by leaving the records.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;
beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
});
afterAll(() => till?.close());

/**
 * Its second word is the slip's number, which the first test cuts out to scan it.
 */
const heading = () => till.page.getByRole('heading', { level: 1 }).innerText();

/** Without a slip on paper, in cash or from a customer's phone. */
async function sell(code: string, phone?: string) {
  const { page, scan, press } = till;
  await scan(code);
  await page.getByText('共 1 件').waitFor();
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await press('F12');
  if (!phone) await press('Enter');
  else {
    // Meant for a code that doesn't pay: the sale is passed on to the records, and the cart is
    // left without waiting for a success.
    await press('F2');
    await scan(phone);
    await page.getByText('转销售记录处理').click();
  }
  await page.locator('#submit_results_money').waitFor({ state: 'detached' });
}

test('a slip or a member is found whatever was searched for before; the second half of a double press cancels no order, which is paid and printed', async () => {
  const { page, scan, press } = till;
  const findMember = async () => {
    await press('F4');
    await page.keyboard.type('13900000001', { delay: 70 });
    await press('Enter');
  };
  // The member belongs to the first sale alone, so searching for him later must lead to that one
  // and not to the newest.
  await findMember();
  await page.locator('.about').getByText('陈静').waitFor();
  await sell('1184');
  await sell('6999010100012');
  await press('Control+d');
  const newest = await heading();
  await press('ArrowDown');
  // The heading changes a little after the key, so it is polled before it is read.
  await expect.poll(heading).not.toBe(newest);
  const first = await heading();

  // The cursor stands in the field for goods on purpose: a slip's number scanned afterwards must
  // still be found, whatever field was used last.
  await page.getByPlaceholder('商品条码、名称').focus();
  await scan('6999010100012');
  await expect.poll(heading).toBe(newest);
  await scan(first.split(' ')[1]!);
  await expect.poll(heading).toBe(first);
  await scan(newest.split(' ')[1]!);
  await expect.poll(heading).toBe(newest);
  await findMember();
  await expect.poll(heading).toBe(first);

  await press('Escape', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  // This phone's code is refused, which leaves an order without payment.
  await sell('6999010100043', '130000000000000091');
  await page.getByText('继续收款').waitFor();
  const unpaid = await heading();
  await press('Control+Delete');
  await page.getByLabel('授权人账号').fill('9001');
  await page.getByLabel('密码', { exact: true }).fill('123456');
  await press('Enter');
  await page.getByText('是否确定取消订单').waitFor();
  // Comes right on the heels of the Enter that lent the right. It closes the question, but the
  // order must remain.
  await press('Enter');
  await page.getByText('是否确定取消订单').waitFor({ state: 'detached' });
  await press('F7');
  expect(await heading()).toBe(unpaid);

  await page.getByRole('button', { name: '继续收款' }).click();
  await page.getByText('支付失败', { exact: true }).click();
  await page.getByText('请在原单重新支付').waitFor();
  await press('Enter');
  await page.locator('#submit_results_money').waitFor();
  await press('F12', 'F1', 'Enter');
  await page.getByText('是否确认结算').waitFor();
  await press('Enter');
  await page.getByRole('button', { name: '重打印小票' }).waitFor();
  // Still the same order: it was paid in its own record and not as a new sale.
  expect(await heading()).toBe(unpaid);
});

test('a sale whose refund hangs leads to that return, on the screen that is open already', async () => {
  const { page, press, scan } = till;
  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await scan('2*6999010100012');
  await page.getByText('共 2 件').waitFor();
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await press('F12', 'F2');
  // The sale goes through with this code; its refund is what hangs later.
  await scan('130000000000000098');
  await page.locator('#submit_results_money').waitFor({ state: 'detached' });

  await press('Control+d');
  await page.getByRole('button', { name: '重打印小票' }).waitFor();
  await press('F11');
  await page.getByRole('dialog').waitFor();
  // One of the two bottles comes back.
  await page.keyboard.type('1', { delay: 70 });
  await press('Enter');
  await page.getByLabel('授权人账号').fill('9001');
  await page.getByLabel('密码', { exact: true }).fill('123456');
  await press('Enter');
  await page.getByText('退回顾客支付账户').waitFor();
  await press('Enter', 'Enter');
  await page.getByText('还不知道顾客是否已收到退款').waitFor();
  await press('Escape', 'Escape', 'Escape');
  // The same key on the same sale now offers the way to the unfinished return instead of starting
  // another.
  await press('F11');
  await page.getByText('去处理失败退货单').click();
  await expect.poll(heading).toMatch('退货单');
});
