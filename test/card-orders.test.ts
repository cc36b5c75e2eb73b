/*
 * Sells a gift card whose phone payment stays undecided, kills the host in the middle, and sells
 * the same card again. The second attempt must lead to the order left open, which is then settled,
 * printed and gone from the list. The paper is read back as text.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

test('a gift card whose phone payment stayed open is found by whoever wants to sell it: its order is booked once and prints', async () => {
  const { page, scan, press } = till;
  // Used before and after the host is killed, so both attempts take the same steps up to the
  // payment key.
  const sellCard = async () => {
    await press('Shift+F4');
    await scan('70000101');
    await page.getByText('百元礼金卡').waitFor();
    await press('F3');
    await page.keyboard.type('2001');
    await press('Enter');
    await expect.poll(() => page.getByPlaceholder('工号或姓名').inputValue()).toContain('[2001]');
    await press('F8');
  };
  await sellCard();
  await page.locator('#submit_results_money').waitFor();
  await press('F2');
  await scan('130000000000000096');
  await page.getByText('还不知道顾客是否已付款').waitFor();
  // The host dies while the payment is still undecided, so the order has to be found again after a
  // new login.
  await till.killHost();
  await logIn(page, '9001');

  await sellCard();
  await page.getByText('去重试或取消订单').click();
  await page.getByRole('heading', { name: '礼金卡订单' }).waitFor();
  await press('F8');
  await page.getByText('支付成功,订单自动更新').waitFor();
  // The flag `s` lets the dot run over line ends, since card and payment may stand on different
  // lines of the receipt.
  await expect.poll(till.readPaper).toMatch(/70000101.*微信支付：100.00/s);
  await expect.poll(() => page.getByText('70000101').count()).toBe(0);
});
