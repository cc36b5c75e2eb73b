/*
 * Takes promotions through their list by scanner and keys, and checks the boxes, the piece count
 * and the amount due. Both tests share one till, and the second relies on the first having paid
 * and so emptied the cart. Waits stand between the steps because a key or code goes to whatever is
 * open at that moment.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTillWithPaper } from './served-till';

let till: ServedTill;
beforeAll(async () => {
  // Without a printer a box would come up after the sale, and the next code wait for its end.
  till = await serveTillWithPaper();
  await logIn(till.page);
});
afterAll(() => till?.close());

test('gifts by scanner and keys: a wrong one, one that waits in the shop, and a coupon; the sale is paid', async () => {
  const { page, scan, press } = till;
  const list = page.locator('#sales_promotion_box');
  const gifts = page.locator('#area_goods_box');
  const box = page.getByRole('alertdialog');
  await press('F4');
  await scan('13900000002');
  await page.getByText('刘洋').waitFor();
  // 5 + 1 = 6 pieces; the two gifts chosen below bring the cart to 8.
  await scan('5*6999010100029', '6999010300016');
  await page.getByText('共 6 件').waitFor();

  await press('F9');
  await list.waitFor();
  await press(' ');
  await gifts.waitFor();
  await scan('6999020300013');
  await box.getByText('不是本促销的赠品').waitFor();
  await press('Enter');
  // The box must be gone before the next scan, which is meant for the field beneath it.
  await box.waitFor({ state: 'detached' });
  // The next code replaces the wrong one in the field.
  await scan('6999010200026');
  await gifts.getByText('已选 1 / 2').waitFor();
  // The second gift is chosen with the arrow keys instead of a code.
  await press('ArrowDown', 'ArrowRight', 'Enter');
  await box.getByText('需要自动寄存：1').waitFor();
  await press('Enter');
  await gifts.waitFor({ state: 'detached' });
  // This Enter confirms the list of promotions itself, and the box about the piece to be kept
  // comes up once more.
  await press('Enter');
  await box.getByText('需要自动寄存：1').waitFor();
  await press('Enter');
  await page.getByText('共 8 件').waitFor();

  await scan('20260101000000000006');
  await expect.poll(() => page.getByLabel('应收').locator('output').textContent()).toBe('53.90');
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await press('Enter');
  await page.getByText('收款成功').waitFor();
});

test('Enter alone takes the promotion on which the cashier stands', async () => {
  const { page, scan, press } = till;
  const due = async () => Number(await page.getByLabel('应收').locator('output').textContent());
  await scan('2*6999010300016');
  await page.getByText('共 2 件').waitFor();
  // Taken before the promotion, so the test checks the 10 yuan it takes off and not a fixed price.
  const before = await due();
  await press('F9');
  await page.locator('#sales_promotion_box').waitFor();
  // A filter that matches nothing, so there is no promotion for the first Enter to take.
  await page.keyboard.type('5000');
  await page.getByText('没有符合的促销').waitFor();
  // The first Enter only empties the filter.
  await press('Enter', 'Enter');
  // The amounts are floating-point numbers, so they are compared closely and not exactly.
  await expect.poll(due).toBeCloseTo(before - 10);
});
