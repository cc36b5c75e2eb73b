/*
 * Takes back part of a sale with a right lent by a second account, from the slip's number to the
 * printed refund slip, and then sells again. The test checks at each turn where a scanned code
 * goes: into the return, into the cart, or nowhere with a message.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page);
});
afterAll(() => till?.close());

test('part of a sale comes back by the scanner alone, with a lent right; the next customer’s goods are sold', async () => {
  const { page, scan } = till;
  await till.press('Control+F10');
  await page.getByLabel('销售单号').waitFor();
  // The slip's number first, then the goods. The milk's code arrives before the right is lent and
  // has to wait for it.
  await scan('TH0001', '6999010100043');
  await page.getByLabel('授权人账号').waitFor();
  // Nobody is there to lend it: the milk is not sold instead.
  await till.press('Escape');
  await till.press('Escape');
  await page.getByText('没有录入 6999010100043').waitFor();
  // The cart is still empty, so the waiting code was dropped and not sold.
  await page.getByText('请扫描商品').waitFor();

  await till.press('Control+F10');
  await page.getByLabel('销售单号').waitFor();
  await scan('TH0001', '6999010100043');
  await page.getByLabel('授权人账号').waitFor();
  await page.keyboard.type('9001');
  await till.press('Tab');
  await page.keyboard.type('123456');
  await till.press('Enter');
  await page.getByRole('heading', { name: 'TH0001' }).waitFor();

  // A carton of milk and an apple; nobody bought the rice here.
  await scan('1184');
  // The milk scanned before the right was lent counts too: milk and apple make two.
  await page.getByText('共 2 件').waitFor();
  await scan('6999010300016');
  await page.getByText('不能添加新商品').last().waitFor();
  await till.press('Enter');
  // 3.50 for the milk and 3.98 for the apple; the rice added nothing.
  expect(await page.getByRole('region', { name: '应退' }).locator('output').innerText()).toBe('7.48');

  // The hand-over of takings, by a slip of the finger.
  await till.press('Shift+F12');
  await page.getByText('已录入的退货商品将被清除。').waitFor();
  // Escape turns the hand-over down, and the refund below still shows the same 7.48.
  await till.press('Escape');

  await till.press('F8');
  const dialog = page.locator('#refund_results_money');
  await dialog.waitFor();
  expect(await dialog.locator('#refundDue').innerText()).toBe('7.48');
  await till.press('Enter');
  await page.getByText('是否确认退货').waitFor();
  // The customer finds another carton.
  await scan('6999010100043');
  await page.getByText('已加入，请再按 F8').waitFor();
  await till.press('F8');
  await dialog.waitFor();
  // One more carton: 7.48 + 3.50 = 10.98.
  expect(await dialog.locator('#refundDue').innerText()).toBe('10.98');
  await till.press('Enter');
  await page.getByText('是否确认退货').waitFor();
  expect(await page.getByRole('alertdialog').innerText()).toMatch(/现金\s+10\.98/);
  await till.press('Enter');
  await page.getByText('退货成功！').waitFor();

  await scan('1184');
  await page.getByText('共 1 件').waitFor();
  // The region is now the one for money due, not for money to give back: the return has ended, and
  // 1184 is sold for 3.98.
  expect(await page.getByRole('region', { name: '应收' }).locator('output').innerText()).toBe('3.98');
  // With the s flag the dots run across line ends. Pieces and amounts are negative on this slip: 2
  // x 3.50 + 3.98 = 10.98.
  await expect
    .poll(till.readPaper)
    .toMatch(/商品退货小票.*-2 +3\.50 +-7\.00.*-1 +3\.98 +-3\.98.*应退：-10\.98/s);
});
