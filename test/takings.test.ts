import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readPaper } from '@/printing/testing/paper';
import { logIn, type ServedTill, serveTill, shopWith } from './served-till';

const printers = mkdtempSync(join(tmpdir(), 'till-printers-'));
const device = join(printers, 'lp0');
let till: ServedTill;

beforeAll(async () => {
  writeFileSync(device, '');
  till = await serveTill(shopWith({ enableNoDriverPrinter: 'true' }), { TILL_USB_PRINTERS: printers });
  await logIn(till.page, '1002');
});
afterAll(async () => {
  await till?.close();
  rmSync(printers, { recursive: true });
});

const water = '6999010100012';

test('yesterday’s takings are handed over by keyboard alone, then the till sells; a sale at hand stays in the cart', async () => {
  const { page, press } = till;
  /** As fingers do, not a scanner. */
  const type = (text: string) => page.keyboard.type(text, { delay: 70 });
  const box = (text: string) => page.getByRole('alertdialog').getByText(text).waitFor();
  const isIn = (label: string) =>
    expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe(label);

  await box('还没有交接');
  await press('Enter');
  await isIn('现金金额');
  await page.keyboard.type('-');
  await box('金额不能小于0');
  await press('Enter');
  await isIn('现金金额');
  await type('299.5');
  await press('Enter');
  await isIn('银行卡金额');
  await type('258');
  await expect.poll(() => page.locator('output').innerText()).toBe('642.80');
  await press('F8');
  await box('缴款单号:');
  await press('Enter');
  await box('提交缴款单成功');
  await press('Enter');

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
  expect(await page.getByLabel('现金金额').inputValue()).toBe('0');
  await page.keyboard.type('2');
  await press('F8');
  await box('缴款单号:');
  await press('Enter');
  await box('提交缴款单成功');
  await press('Enter');
  await expect.poll(() => page.locator('.row .count').allInnerTexts()).toEqual(['2']);
});
