/*
 * Issues orders made ahead: as a sale of which a part stays in the shop, singly with the mouse,
 * and in batches. The first test follows one order through issue, fetching and refund, and
 * compares the stock and the slips at each end. All tests share one till, so the second begins by
 * leaving the screen where the first stopped.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

const TISSUES = '6999020100019';

/**
 * The stock as the database has it at this moment. The test compares it with its own starting
 * value, so the example shop's quantity doesn't matter.
 */
function onShelf(): number {
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const units = db.prepare('select quantity from goods where barCode = ?').pluck().get(TISSUES);
  db.close();
  return units as number;
}

test('an order becomes a sale of which a part stays, is fetched, and is paid back; stock and slips agree', async () => {
  const { page, press, scan } = till;
  const before = onShelf();
  const told = (text: string) => page.getByText(text).waitFor();
  // The field for the units handled this time. Its label is the same at the issue and at the
  // fetching, so one locator serves both.
  const units = page.getByLabel('云朵抽纸3层100抽 本次');

  await press('Alt+a');
  await page.getByPlaceholder('扫描或输入单号').waitFor();
  await scan('TQX0001');
  // The number is selected, so the next one takes its place.
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('TQX0001');
  await press('F3');
  await page.getByRole('heading', { name: '寄存出单' }).waitFor();
  await scan(TISSUES, TISSUES, TISSUES);
  await expect.poll(() => units.inputValue()).toBe('3');
  await press('Enter');
  await told('是否确认出单并寄存？');
  await press('Enter');
  await told('出单成功');
  await told('寄存提取');

  await press('F2');
  await page.getByRole('heading', { name: '取货' }).waitFor();
  await scan(TISSUES);
  await expect.poll(() => units.inputValue()).toBe('1');
  await press('Enter');
  await told('是否确认提货并寄存？');
  // One more on the counter: it is fetched too.
  await scan(TISSUES);
  // The scan over the question closed it and raised the number from 1 to 2, so Enter has to ask
  // again before anything is fetched.
  await expect.poll(() => units.inputValue()).toBe('2');
  await press('Enter');
  await told('是否确认提货并寄存？');
  await press('Enter');
  await told('操作成功');
  expect(onShelf()).toBe(before - 2);

  await press('F11');
  // A refund is refused while fetched goods are with the customer; after they are taken back, the
  // question for the refund follows.
  await told('请先收回已提取的商品');
  await press('Enter');
  await told('是否确认取消活动提前享？');
  await press('Enter');
  await told('取消活动提前享成功');
  await told('查询退款结果');
  // The two units are on the shelf again.
  expect(onShelf()).toBe(before);
  // With the s flag the dots run across lines, so the slips must appear in this order. Ten units
  // at 4.50 make 45.00.
  await expect
    .poll(till.readPaper)
    .toMatch(/活动提前享出单.*抽纸3层100抽\s+10 +4\.50 +45\.00 +7.*寄存小票.*活动提前享提货单.*取消退款/s);
});

test('who ticks an order with the mouse goes on typing numbers, also once its sale is made', async () => {
  const { page, press } = till;
  const text = page.getByPlaceholder('扫描或输入单号');
  const code = page.getByPlaceholder('扫描或输入商品条码');
  // The first Escape takes away the sum to be paid back, once it has been seen.
  await expect.poll(() => press('Escape').then(() => code.isVisible())).toBe(true);
  await press('Alt+1');
  await page.getByLabel('选择TQX0002').click();
  await press('F10', 'Enter');
  await page.getByText('出单结束').waitFor();
  await press('Enter');
  await page.getByLabel('选择TQX0002').waitFor({ state: 'detached' });
  await page.keyboard.type('TQX', { delay: 70 });
  // No field was clicked after the checkbox, so the letters show that the cursor went back to the
  // number by itself.
  await expect.poll(() => text.inputValue()).toBe('TQX');
});

test('orders that were ticked aren’t issued once another customer is typed', async () => {
  const { page, press } = till;
  await press('Escape', 'Escape', 'Alt+1', 'F2');
  // The number of orders must not begin with zero: without a ticked order the test would prove
  // nothing.
  await page.getByText(/批量出单（[1-9]\d*张）/).waitFor();
  await press('F4');
  await page.keyboard.type('13900000023', { delay: 70 });
  // The customer was typed but not confirmed with Enter. Even so F10 must search for him first and
  // not issue the orders ticked before.
  await press('F10');
  await page.getByText('没有查找到数据').waitFor();
  expect(await page.locator('#batchTransSales').count()).toBe(0);
});
