/*
 * Drives the payment dialog of a served till by keys, scans and clicks, and checks the amounts,
 * the messages and the line about the last order. One till with one logged-in page is shared, so
 * the tests run in order, and each sale has to leave an empty cart for the next test. A test
 * usually goes through openPayment to the open dialog, switches the receipt off with F12, and then
 * pays or is refused.
 */
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;
/**
 * A locator looks its element up anew at each use, so this one serves every dialog, although the
 * element is detached after a sale.
 */
let dialog: Locator;

beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
  dialog = till.page.locator('#submit_results_money');
});
// When serveTill fails there is no till to close, and the ?. keeps a second error from being added
// to the first.
afterAll(() => till?.close());

const scan = (...codes: string[]) => till.scan(...codes);

/** Apples for 3.98 yuan and water for 2 yuan, up to the open dialog. */
async function openPayment(): Promise<void> {
  // Counts on an empty cart. The wait for two pieces before F8 makes sure that both codes have
  // arrived, so that 3.98 + 2.00 = 5.98 is due.
  await scan('1184');
  await scan('6999010100012');
  await till.page.getByText('共 2 件').waitFor();
  await till.page.keyboard.press('F8');
  await dialog.waitFor();
}

/** The receipt is of no interest here, and this machine may have no printer. */
const withoutReceipt = () => till.page.keyboard.press('F12');

const lastOrder = () => till.page.getByText('上一单').locator('..').innerText();

test('a plain cash sale needs Enter alone; the change stays, and the next scan goes into an empty cart', async () => {
  const { page } = till;
  await openPayment();
  expect(await dialog.locator('#payDue').innerText()).toBe('5.98');
  await withoutReceipt();
  // Nothing was clicked, so the field for the money received must have the focus by itself. 50 -
  // 5.98 gives the change of 44.02.
  await page.keyboard.type('50');
  await expect.poll(() => dialog.locator('#payChange').innerText()).toBe('44.02');
  // The wait starts before the keys are struck, so the notice is caught even if it stands there
  // briefly.
  const paid = page.getByText('收款成功').waitFor();
  // An impatient cashier.
  for (let press = 0; press < 6; press++) await page.keyboard.press('Enter');
  await paid;
  await dialog.waitFor({ state: 'detached' });
  expect(await lastOrder()).toMatch(/应收\s+5\.98\s+实收\s+50\.00\s+找零\s+44\.02/);
  // A count of one shows that the two paid goods are gone, and that none of the spare Enters
  // spoilt the new cart.
  await scan('1184');
  await page.getByText('共 1 件').waitFor();
  await page.keyboard.press('F8');
  await dialog.waitFor();
  await withoutReceipt();
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
});

test('two ways share the amount: the first gets all of it, the next the rest, and the phone is scanned last', async () => {
  const { page } = till;
  const amount = (way: string) => page.getByLabel(`${way}金额`);
  await openPayment();
  await withoutReceipt();
  await page.keyboard.press('F11');
  // No way to pay is chosen yet, so the whole 5.98 still stands here.
  expect(await dialog.locator('#payChange').innerText()).toBe('5.98');
  await page.keyboard.press('F2');
  await expect.poll(() => amount('微信支付').inputValue()).toBe('5.98');
  // The 4 replaces the 5.98 that was filled in, and 5.98 - 4 = 1.98 is left for the bank card.
  await page.keyboard.type('4');
  await page.keyboard.press('F4');
  await expect.poll(() => amount('银行卡').inputValue()).toBe('1.98');
  // Enter doesn't settle yet: it asks for the code on the customer's phone, and that scan ends the
  // sale.
  await page.keyboard.press('Enter');
  await dialog.getByLabel('付款码').waitFor();
  await scan('130000000000000000');
  await dialog.waitFor({ state: 'detached' });
  expect(await lastOrder()).toMatch(/找零\s+0\.00/);
});

test('goods scanned into a payment join its cart; a phone that pays nothing makes the next Enter harmless', async () => {
  const { page } = till;
  const received = dialog.locator('#payReceivedMoney');
  await openPayment();
  // The cashier's Enter falls into the scan: it must not settle with 69 yuan received. The next one ends a code too.
  await scan('69', '99010100036', '1184');
  // The first two pieces are one code, 6999010100036, cut in half by an Enter. With 1184 that
  // makes two more goods, 2 + 2 = 4, and the dialog has closed without a payment.
  await page.getByText('已加入，请再按 F8').waitFor();
  await page.getByText('共 4 件').waitFor();
  expect(await dialog.count()).toBe(0);

  await page.keyboard.press('F8');
  await dialog.waitFor();
  await withoutReceipt();
  // Read from the page, because the price of the added goods isn't written down in this test.
  const due = await dialog.locator('#payDue').innerText();
  await scan('130000000000000000');
  await dialog.getByText('没有录入 130000000000000000，付款码请先选择在线支付方式').waitFor();
  // The digits of the phone's code must not end up as money received.
  expect(await received.inputValue()).toBe(due);
  await page.keyboard.press('Enter');
  await page.getByText('刚才的输入没有录入，请核对后再确认').waitFor();
  expect(await dialog.count()).toBe(1);

  // Time passes and the keys come 70 ms apart, as from a hand and not from a scanner.
  await page.waitForTimeout(1000);
  await page.keyboard.type('20', { delay: 70 });
  // A click into the field makes the next number replace the old one: 50, not 2050.
  await received.click();
  await page.keyboard.type('50', { delay: 70 });
  expect(await received.inputValue()).toBe('50');
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
  expect(await lastOrder()).toMatch(/实收\s+50\.00/);
});

test('a customer pays with his phone, after a first code that was refused', async () => {
  const { page } = till;
  await openPayment();
  await withoutReceipt();
  await page.keyboard.press('F2');
  await page.keyboard.press('Control+2');
  await page.keyboard.type('ok', { delay: 80 });
  // The short rest parts the remark typed by hand from the code that follows, which must not land
  // in the remark.
  await page.waitForTimeout(100);
  await scan('130000000000000091');
  await dialog.getByText('支付失败，请顾客更换付款方式').waitFor();
  expect(await dialog.locator('[name=remarks]').inputValue()).toBe('ok');
  // After a refused code the till asks before it tries again, so this second code needs an Enter
  // as well.
  await scan('130000000000000000');
  await page.getByText('是否继续重新支付').waitFor();
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
  expect(await lastOrder()).toMatch(/实收\s+5\.98/);
});

test('keys and clicks of an impatient cashier hit nothing that he has not seen yet', async () => {
  const { page } = till;
  const busy = { result: 'error', info: '库存服务忙' };
  await openPayment();
  await withoutReceipt();
  let early: Promise<void> | undefined;
  await page.route(/backend$/, async (route) => {
    // The other requests go on to the till as usual; this one alone is answered here.
    if (!route.request().postData()?.includes('checkGoodsSalesPaySuccess')) return route.fallback();
    // Enter alone, struck while the page waits for this answer.
    early = scan('');
    // The early Enter is started but not awaited, so the answer is sent while that key is still on
    // its way.
    await route.fulfill({ json: busy });
  });
  await till.press('Enter');
  await page.getByText('库存服务忙').waitFor();
  // Once the early Enter is through, the message must still stand: a key struck before it came up
  // may not close it.
  await early;
  expect(await page.getByText('库存服务忙').isVisible()).toBe(true);
  await page.unroute(/backend$/);
  await till.press('Enter');
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  await page.keyboard.press('F8');
  await page.getByText('上一单').waitFor();

  await openPayment();
  await withoutReceipt();
  // The second click comes when the first has already settled, and must open or press nothing new.
  await page.getByRole('button', { name: '确认收款' }).dblclick({ delay: 60 });
  await page.getByText('上一单').waitFor();
  expect(await page.locator('dialog').count()).toBe(0);
});

test('what cannot be paid is refused in the dialog, where it can be mended', async () => {
  const { page } = till;
  const message = () => dialog.locator('#paymentMessage').innerText();
  await openPayment();
  await withoutReceipt();
  // 5 is less than the 5.98 due.
  await page.keyboard.type('5');
  await page.keyboard.press('Enter');
  await expect.poll(message).toBe('不合理的实收金额！');
  await page.keyboard.type('105.98');
  await page.getByText('找零金额不能大于¥100').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(message).toBe('不合理的实收金额！');
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  // Giving up the payment keeps both goods in the cart.
  await page.getByText('共 2 件').waitFor();
});
