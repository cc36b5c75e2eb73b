/*
 * Sells goods that need codes of their own besides the barcode, with the scanner doing nearly all
 * the work, and then fetches a basket that a customer has scanned himself. Both tests use one till
 * and one cart, so the quantities add up from step to step and the second test finds the goods of
 * the first.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, readCart, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
});
afterAll(() => till?.close());

const milk = '6999030100047';
const pump = '6999030300034';
const water = '6999010100012';

const cart = () => readCart(till.page);
const box = () => till.page.getByRole('alertdialog');
const codes = () => till.page.locator('#base_security_code');

test('the scanner is enough for goods with codes, up to the payment', async () => {
  const { page, scan } = till;
  // Each milk is followed by its one code, the pump by two, a serial number and a code. Codes fill
  // what is missing and make no lines, so ten scans end as 3 + 2 + 1 goods.
  await scan(
    water,
    milk,
    '880000000011',
    milk,
    '880000000012',
    water,
    pump,
    'SN000001',
    '880000000013',
    water,
  );
  await expect
    .poll(cart)
    .toEqual(['晨溪饮用天然水550ml ×3', '暖阳贝贝婴儿奶粉3段800g ×2', '暖阳贝贝电动吸奶器 ×1']);
  await page.keyboard.press('F8');
  await page.locator('#payReceivedMoney').waitFor();
  await page.keyboard.press('Escape');

  // The cashier hasn't seen the box yet.
  await scan('404404404', milk, '880000000014', water);
  await box().getByText('404404404').waitFor();
  await page.keyboard.press('Enter');
  await expect
    .poll(cart)
    .toEqual(['晨溪饮用天然水550ml ×4', '暖阳贝贝婴儿奶粉3段800g ×3', '暖阳贝贝电动吸奶器 ×1']);
  // The code scanned behind the milk has answered the question already, so nothing may be left
  // open.
  expect(await codes().count()).toBe(0);

  await scan(milk);
  await codes().waitFor();
  // Leaving the question keeps the milk in the cart with one code missing, and the payment is
  // refused until that is filled.
  await page.keyboard.press('Escape');
  await page.getByText('缺 1 件编码').waitFor();
  await page.keyboard.press('F8');
  await box().getByText('填写不完整').waitFor();
  await page.keyboard.press('Enter');
  // With the dialog closed, the scanned code still finds the milk that lacks it; the water behind
  // it is sold as usual, from 4 to 5.
  await scan('880000000015', water);
  await expect.poll(async () => (await cart())[0]).toBe('晨溪饮用天然水550ml ×5');
  await page.keyboard.press('F8');
  await page.locator('#payReceivedMoney').waitFor();
  await page.keyboard.press('Escape');
});

test('a basket that a customer has scanned comes with its customer', async () => {
  await till.scan('SMG0001');
  await box().waitFor({ state: 'detached' });
  await expect.poll(async () => (await cart()).at(-1)).toBe('晨溪酸奶原味100g（促销装） ×2');
  await till.page.locator('.about').getByText('陈静').waitFor();
  // The same basket again is refused with a message instead of being added twice.
  await till.scan('SMG0001');
  await box().getByText('该扫码购订单已添加').waitFor();
});
