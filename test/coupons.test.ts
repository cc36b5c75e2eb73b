/*
 * Drives one served till in a browser page by scans and keys, and checks the amount due after
 * coupons, vouchers and an agreed sum. Both tests share the page and its cart, so they must run in
 * this order: the second opens the payment for the 123.70 that the first leaves behind. Totals
 * that follow a scan or a coupon are polled, because the screen may lag behind the input.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;
beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
});
afterAll(() => till?.close());

test('by scanner and keys: a coupon, two of a kind, one given back by hand, and three more for a voucher', async () => {
  const { page, scan, press } = till;
  const total = () => page.getByLabel('应收').locator('output').textContent();
  const coupons = page.locator('#memberTicketModal');
  await press('F4');
  await scan('13900000002');
  await page.getByText('刘洋').waitFor();
  // A coupon is scanned among the goods, as fast as they are.
  await scan('6999010300016', '6999010200033', '6999010300016', '20260101000000000006');
  await expect.poll(total).toBe('123.70');

  await press('Control+F9');
  await coupons.waitFor();
  await press('ArrowDown', 'Enter');
  await page.locator('#useMergeTicketModal').waitFor();
  await press('2', 'Enter');
  await coupons.getByText('使用中 2 / 4 张').waitFor();
  // One Enter too many takes nothing from the customer: only a click does.
  await press('ArrowUp', 'Enter');
  await page.getByText('该优惠券已选择，请勿重复添加！').waitFor();
  await press('Enter');
  await coupons.getByText('取消使用').click();
  // Without this coupon 133.70 is due. One of the voucher's three, taken further down, brings it
  // to 123.70 again, so it is worth 10.00.
  await expect.poll(total).toBe('133.70');
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await press('Escape');

  await press('Control+F12');
  await scan('DY10001');
  await page.getByText('/ 3 张').waitFor();
  await press('Enter');
  // The new coupons stand first in his list.
  await coupons.locator('tr.marked').getByText('3 张').waitFor();
  await press('Enter', '1', 'Enter');
  await expect.poll(total).toBe('123.70');

  // His next voucher is scanned over the result of the first.
  await press('Escape');
  await coupons.waitFor({ state: 'detached' });
  await scan('DY10002');
  await page.locator('#third-ticket-verify').getByText('/ 1 张').waitFor();
});

test('a sum agreed on with a double press isn’t paid by it, and Escape takes it back', async () => {
  const { page } = till;
  const { keyboard } = page;
  await keyboard.press('Escape');
  await keyboard.press('F8');
  await page.locator('#submit_results_money').waitFor();
  await keyboard.press('Control+F11');
  await page.locator('#third_party_authorization').waitFor();
  // The delay spaces the keys out like typing by hand, where a scan comes as one quick burst.
  for (const text of ['9001', '123456']) {
    await keyboard.type(text, { delay: 80 });
    await keyboard.press('Enter');
  }
  await page.locator('#input_zero_discount').waitFor();
  await keyboard.type('120', { delay: 80 });
  await till.pressTwice('Enter');
  // Agreeing on 120 for 123.70 waives 3.70. The pause that follows gives the second Enter time to
  // do harm, so that a payment made by it would show.
  await page.getByText('议价抹零 3.70').waitFor();
  await page.waitForTimeout(500);
  await keyboard.press('Escape');
  await page.locator('#submit_results_money').waitFor({ state: 'detached' });
  await expect(page.getByLabel('应收').locator('output').textContent()).resolves.toBe('123.70');
});
