/*
 * Takes one till through the printing of shelf labels: goods are scanned, one is renamed, and a
 * first job is printed, then a second from an imported list. What was printed is read from the
 * records the store filed, not from the screen. At the end the cart must hold just what it held
 * before.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, readCart, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
});
afterAll(() => till?.close());

const [water, tea, milk, rice] = [
  '6999010100012',
  '6999010100036',
  '6999010100043',
  '6999010300016',
] as const;

/** What the store was told to print. */
function printJobs() {
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const jobs = db
    .prepare(`select recordJson from filedRecord where kind = 'labels'`)
    .pluck()
    .all() as string[];
  db.close();
  return jobs.map((job) => {
    const { rows, printerName, copies, paper } = JSON.parse(job);
    return [rows.map(({ goodsName }: { goodsName: string }) => goodsName), printerName, copies, paper];
  });
}

test('labels are scanned as fast as a scanner can, corrected and printed; no scan is lost, and the cart is as it was', async () => {
  const { page, press, scan } = till;
  const box = (text: string) => page.getByRole('alertdialog').getByText(text).waitFor();
  const count = (text: string) => page.getByText(text, { exact: true }).waitFor();
  // As Excel saves it, with a mark before the first cell.
  const list = Buffer.from(`\uFEFF${rice},大米\n茶,${tea}\n`);
  // Set up before F11, because the file chooser that key opens is answered by this handler, with a
  // list held in memory.
  page.on('filechooser', (chooser) =>
    chooser.setFiles({ name: 'list.csv', mimeType: 'text/csv', buffer: list }),
  );
  await scan(water);
  await page.locator('.row').waitFor();

  await press('Control+P');
  await page.getByPlaceholder('扫描或输入商品条码或名称').waitFor();
  await press('F8');
  await box('请选择需要打印标价签的商品');
  // Also scanned over a box, which stays until somebody has read it.
  await scan(water, tea, water, '699000000', milk);
  await press('Enter');
  // Water was scanned twice but counts once, and the unknown 699000000 is only reported, so water,
  // tea and milk make 3.
  await count('已勾选 3');
  await page.getByText('699000000 没有查找到数据').waitFor();

  await press('F2');
  await page.keyboard.type('鲜牛奶', { delay: 70 });
  await press('Enter', 'F8');
  await page.getByText('打印已勾选的 3 个商品').waitFor();
  await press('Enter');
  await box('请选择打印机');
  await press('Enter', 'ArrowDown', 'Tab', 'ArrowDown', 'Tab');
  // Rice is scanned while the print form is open. It doesn't join this job, which keeps its three
  // goods, but is ticked afterwards, making 4. The 2.5 typed next is printed as 2 copies.
  await scan(rice);
  await page.keyboard.type('2.5', { delay: 70 });
  await press('Enter');
  await box('打印成功');
  await press('Enter');
  const paper = ['标价签打印机', 2, '标准标价签 70×38mm'];
  const scanned = [['晨溪饮用天然水550ml', '晨溪茉莉花茶500ml', '鲜牛奶'], ...paper];
  expect(printJobs()).toEqual([scanned]);
  await count('已勾选 4');

  await press('F11');
  await box('共读取 2 个条码');
  await press('Enter');
  await press('Enter');
  await count('共 2 条，已全部列出');
  await press('F9');
  await page.locator('dialog').getByText('导入的 2 个条码').waitFor();
  await press('Enter');
  await box('打印成功');
  await press('Enter');
  const [, all] = printJobs();
  // The bar codes stood in different columns of the file, and both were found. The job holds only
  // these two goods, not the four ticked ones.
  expect(all).toEqual([['晨溪茉莉花茶500ml', '禾田五常大米5kg'], '标价签打印机', 1, '标准标价签 70×38mm']);

  await press('Escape');
  // Water was scanned twice more among the labels, yet the cart still has it once.
  await expect.poll(() => readCart(page)).toEqual(['晨溪饮用天然水550ml ×1']);
});
