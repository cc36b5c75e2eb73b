/*
 * Drives a served till through the end of a shift by keyboard: takings are counted, handed over
 * and printed, a failed slip is corrected, and cash is paid in. beforeAll starts a single till and
 * logs in once; both tests then work on that same page, so the second begins on the selling screen
 * where the first one ends. What the till prints goes to a plain file in a temporary folder, which
 * the first test reads back as paper.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { datafomat } from '@/core/dates';
import { readPaper } from '@/printing/testing/paper';
import { logIn, type ServedTill, serveTill, shopWith } from './served-till';

const printers = mkdtempSync(join(tmpdir(), 'till-printers-'));
const device = join(printers, 'lp0');
let till: ServedTill;

beforeAll(async () => {
  // The file has to exist before anything is printed, since readFileSync throws on a missing one.
  writeFileSync(device, '');
  till = await serveTill(shopWith({ enableNoDriverPrinter: 'true', isAllowDemandMinus: 'false' }), {
    TILL_USB_PRINTERS: printers,
  });
  await logIn(till.page, '1002');
});
afterAll(async () => {
  // If serveTill fails, till is still undefined; the ?. lets the temporary folder be removed even
  // then.
  await till?.close();
  rmSync(printers, { recursive: true });
});

const water = '6999010100012';

/** Types as fingers do, not a scanner. */
const type = (text: string) => till.page.keyboard.type(text, { delay: 70 });
const box = (text: string) => till.page.getByRole('alertdialog').getByText(text).waitFor();

test('yesterday’s takings are handed over by keyboard alone, then the till sells; a sale at hand stays in the cart', async () => {
  const { page, press } = till;
  // Focus moves a moment after the key, so the label of the focused element is polled. Typing
  // before it has arrived would send the digits to the wrong field.
  const isIn = (label: string) =>
    expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe(label);

  await box('还没有交接');
  await press('Enter');
  await isIn('现金金额');
  await page.keyboard.type('-');
  const refusal = page.getByText('金额不能小于0');
  await refusal.waitFor();
  await refusal.waitFor({ state: 'detached' });
  await type('299.5');
  await press('Enter');
  await isIn('银行卡金额');
  await type('258');
  // 299.50 and 258 make 557.50, so 85.30 of this total comes from amounts that are not typed here.
  await expect.poll(() => page.locator('output').innerText()).toBe('642.80');
  await press('F8');
  await box('缴款单号:');
  await press('Enter');
  await box('提交缴款单成功');
  await press('Enter');

  // Reads the device file anew on each call, so the poll sees what has been written since. The
  // lines below are then checked once, in any order.
  const paper = () => readPaper(readFileSync(device), 32).lines;
  await expect.poll(paper).toContain('缴款合计：642.80');
  expect(paper()).toEqual(
    expect.arrayContaining([
      '零钱转存   0.50   会员零钱转存',
      '现金   299.50',
      '银行卡   258.00',
      '收款：4单 642.80元',
    ]),
  );

  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await till.scan(water);
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await page.keyboard.type('2');
  await press('Enter');
  await page.locator('#submit_results_money').waitFor({ state: 'detached' });

  // In the evening, with a customer who has gone to fetch something.
  await till.scan(water, water);
  await press('Shift+F12');
  await isIn('现金金额');
  await till.scan(water);
  await page.getByText('商品请返回收银后扫描').waitFor();
  // The scan made while this field had the focus must leave no digits in it.
  expect(await page.getByLabel('现金金额').inputValue()).toBe('0');
  await page.keyboard.type('2');
  await press('F8');
  await box('缴款单号:');
  await press('Enter');
  await box('提交缴款单成功');
  await press('Enter');
  // One row with a count of 2: the two scans before the handover share a row, and the one refused
  // on the takings screen has not been added.
  await expect.poll(() => page.locator('.row .count').allInnerTexts()).toEqual(['2']);
});

test('a slip that failed its check is found by its day and corrected with two photos; then cash goes to the bank', async () => {
  const { page, press } = till;
  const picture = { mimeType: 'image/png', buffer: Buffer.from('89504e470d0a1a0a', 'hex') };
  const pictures = [
    { name: 'front.png', ...picture },
    { name: 'back.png', ...picture },
  ];
  // The listener has to be there before F6 opens the chooser. Both pictures are given in one go,
  // hence two figures.
  page.on('filechooser', (chooser) => chooser.setFiles(pictures));
  // Counted back from now, so the slip looked for is two days old on whatever day the test runs.
  const dayBeforeYesterday = datafomat(Date.now() - 2 * 24 * 60 * 60 * 1000, 'YYYYMMDD');
  await press('Shift+F12');
  for (const label of ['开始日期', '结束日期']) {
    await page.getByLabel(label).focus();
    await type(dayBeforeYesterday);
  }
  await press('Enter');
  await page.getByText('共 1 张').waitFor();

  await press('F6');
  await expect.poll(() => page.locator('figure').count()).toBe(2);
  await page.getByLabel('现金金额').focus();
  await type('119.8');
  await press('F8');
  await box('缴款单更新成功');
  await press('Enter');
  await press('F7');
  await page.locator('.status.is-2').waitFor();
  expect(await page.getByAltText('已上传的银行回单').count()).toBe(2);
  // Changing the hash moves to another screen without reloading the page, so the login and the
  // listener above stay.
  await page.evaluate(() => {
    location.hash = '#/demand/index';
  });
  await page.getByText('当前班次缴款').waitFor();

  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Control+o');
  await type('1234.56');
  await press('Enter');
  await type('2001');
  await press('Enter');
  await type('123456');
  await press('Enter');
  await box('现金存入成功');
  await press('Enter', 'Control+o');
  await page.getByText('34.56').waitFor();
});
