/*
 * Plays one exchange on a served till from the old receipt to the printed slip, with a way back to
 * the returned goods in the middle. Each step waits for its text on the screen before the next key
 * or scan. The sums build on each other, so a changed price moves all later figures.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, readCart, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

test('an old receipt, what comes back and what is taken for it are scanned; the customer pays the difference', async () => {
  const { page, scan, press } = till;
  await press('Control+E');
  await page.getByPlaceholder('原销售单号').waitFor();
  // The customer before him was looked for by his mobile.
  await page.getByPlaceholder('会员手机、卡号').fill('13900000001');
  await press('Enter');
  await scan('TH0001');
  await page.getByRole('heading', { name: 'TH0001' }).waitFor();
  await press('Enter');
  await page.getByRole('region', { name: '退换货' }).waitFor();
  // Two pieces at 3.50 give the 7.00 set off below; 42.80 for the new article leaves 35.80.
  await scan('6999010100043', '6999010100043');
  await page.getByText('共 2 件').waitFor();

  await press('F8');
  await page.getByText('退货抵扣 7.00').waitFor();
  await scan('6999020300020');
  await page.getByLabel('待收').getByText('35.80').waitFor();

  // The customer brings another carton.
  await press('Control+F10');
  await page.getByText('返回退货页面会清空当前购物车').waitFor();
  await press('ArrowRight', 'Enter');
  await page.getByText('共 2 件').waitFor();
  // The third piece joins the two that were kept: 10.50 back, 32.30 to pay, and 7.70 change from
  // 40.
  await scan('6999010100043');
  await page.getByText('共 3 件').waitFor();
  await press('F8');
  await page.getByText('退货抵扣 10.50').waitFor();
  await scan('6999020300020');
  await page.getByLabel('待收').getByText('32.30').waitFor();
  await press('F8');
  await page.locator('#payReceivedMoney').waitFor();
  await page.keyboard.type('40');
  await press('Enter');
  await expect.poll(() => page.locator('.last').innerText()).toMatch(/找零\s+7\.70/);
  expect(await readCart(page)).toEqual([]);

  await expect.poll(till.readPaper).not.toBe('');
  const slip = till.readPaper();
  const figures = ['TH0001', '-3  3.50  -10.50', '1  42.80  42.80', '退货：10.50', '购货：42.80'];
  const places = figures.map((figure) => slip.indexOf(figure));
  expect(places).toEqual(places.toSorted((one, other) => one - other));
  // A missing figure has the place -1, which could still pass as sorted if it came first.
  expect(places).not.toContain(-1);
});
