/*
 * Tops up member accounts, pays top-ups back and collects credit, and checks the balance, the
 * slips and the messages. The tests share one till and go on from the screen the one before left
 * open; the last even needs the customer and the order still shown by the test before it. Most of
 * them guard against one key or code too many, which here would move money a second time.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { doublePress } from '@/core/screen/double-press';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

test('a scan and one Enter top up by phone; the same money goes back to it, and the account holds what it did', async () => {
  const { page, scan, press } = till;
  const card = page.locator('.book.on strong');
  await press('F4');
  await scan('13900000001');
  await page.getByText('陈静').waitFor();
  await press('Alt+c');
  const before = await card.innerText();
  // The page foretells the new balance. Comparing with it, and with the one before, frees the test
  // from the account's actual figures.
  const after = await page.locator('#topUpAfter').innerText();

  await scan('130000000000000000');
  await page.getByText('请核对信息！').waitFor();
  await press('Enter');
  await expect.poll(() => card.innerText()).toBe(after);
  // [^]* runs across line ends, so the three pieces may stand on different lines of the slip but
  // must keep their order.
  await expect.poll(till.readPaper).toMatch(new RegExp(`会员充值凭证[^]*余额：${after}[^]*微信支付：200.00`));

  await press('Control+r');
  await page.getByText('退给顾客').waitFor();
  await press('Enter');
  await page.getByText('请核对退款信息！').waitFor();
  await press('Enter');
  // 200.00 went in by phone and 200.00 went back to it, so the balance is the first one again.
  await expect.poll(() => card.innerText()).toBe(before);
  await expect.poll(till.readPaper).toMatch(new RegExp(`会员退款凭证[^]*金额：200.00[^]*余额：${before}`));

  // Another Enter pays nothing back a second time.
  await press('Enter');
  await page.getByRole('button', { name: /返回 *Enter/i }).waitFor();
});

test('a refused amount is none: no offer takes its place', async () => {
  const { page, press, scan } = till;
  await press('Escape', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+c');
  const money = page.locator('#changeMoney');
  // 200.00 is offered without any typing. The test waits for it so that the typed amount has an
  // offer to replace.
  await expect.poll(() => money.innerText()).toBe('200.00');
  // Three decimals are no amount of money. It has to become 0.00, and Enter must then ask for an
  // amount instead of charging the offered 200.00.
  await page.keyboard.type('12.345', { delay: 80 });
  await expect.poll(() => money.innerText()).toBe('0.00');
  await press('Enter');
  const asks = page.getByText('请输入充值金额');
  await asks.waitFor();
  await press('Enter');
  await asks.waitFor({ state: 'detached' });

  // No way to pay is chosen before the amount either, and a phone's code is no amount.
  await press('F2');
  await asks.waitFor();
  await press('Enter');
  await asks.waitFor({ state: 'detached' });
  await scan('130000000000000000');
  await page.getByText('没有录入 130000000000000000，请输入充值金额').waitFor();
  // Neither F2 nor the phone's code has changed the way to pay, which is still cash.
  expect(await page.locator('.ways .on').innerText()).toContain('现金');
});

test('the Enter that ends the cash to be counted out pays nothing out again', async () => {
  const { page, press } = till;
  const asked = page.getByRole('alertdialog');
  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+c');
  await expect.poll(() => page.locator('#changeMoney').innerText()).toBe('200.00');
  await press('Enter');
  await asked.getByText('请核对信息！').waitFor();
  await press('Enter');
  await page.getByText('操作成功！').waitFor();
  await press('Control+r');
  await page.getByText('退给顾客').waitFor();
  await press('Enter');
  await asked.getByText('请核对退款信息！').waitFor();
  await press('Enter');
  const cash = page.locator('#cashToPay');
  await expect.poll(() => cash.innerText()).toBe('200.00');
  // Waits longer than the span in which two presses count as a double one, so the next Enter is
  // taken as a press of its own.
  await page.waitForTimeout(2 * doublePress);
  await press('Enter');
  await cash.waitFor({ state: 'detached' });
  // count() doesn't wait, so a box that wrongly opened after the Enter gets time to appear first.
  await page.waitForTimeout(2 * doublePress);
  expect(await asked.count()).toBe(0);
});

test('change for repaid credit stays when its slip isn’t printed', async () => {
  const { page, press } = till;
  // Replaces the print command by one that fails after a second, when the change is already on the
  // screen. It stays in place for the rest of this file.
  writeFileSync(join(till.folder, 'lp'), '#!/bin/sh\nsleep 1\nexit 1\n');
  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+z');
  await page.getByPlaceholder('手机号、卡号或姓名').waitFor();
  await page.keyboard.type('13900000023', { delay: 80 });
  await press('Enter');
  await page.getByText('KD0001').first().waitFor();
  await press('Enter');
  await page.locator('#submit_results_money').waitFor();
  await page.keyboard.type('150', { delay: 80 });
  await press('Enter');
  await page.getByText('是否确认还款！').waitFor();
  await press('Enter');
  const cash = page.locator('#cashToPay');
  // 150 received and 50.00 given back: 100.00 of credit is repaid.
  await expect.poll(() => cash.innerText()).toBe('50.00');
  const seen = await cash.screenshot();
  const line = page.getByText('小票没有打印好');
  await line.waitFor();
  // The two pictures must be equal to the byte, so the message about the slip neither covers nor
  // alters the change.
  expect(seen.equals(await cash.screenshot())).toBe(true);
  await press('Enter');
  await cash.waitFor({ state: 'detached' });
  await line.click();
  await line.waitFor({ state: 'detached' });
});

test('while nobody says who the next customer is, he repays nothing of the one before', async () => {
  const { page, press, scan } = till;
  const order = page.getByText('KD0002');
  // Still on the screen from the repayment before; without it the count of zero at the end would
  // prove nothing.
  await order.first().waitFor();
  // Every backend request fails from here on, so the till can't find out who the scanned customer
  // is.
  await page.route(/\/backend$/, (route) => route.fulfill({ status: 502, body: '门店系统没有回应' }));
  await scan('13900000001');
  await page.getByText('门店系统没有回应').waitFor();
  await press('Enter');
  await page.unroute(/\/backend$/);
  expect(await order.count()).toBe(0);
});
