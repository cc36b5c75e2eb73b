import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page);
});
afterAll(() => till?.close());

const MILK = '6999010100043';
const FORMULA = '6999030100047';
const [first, second] = ['880000000011', '880000000012'];

/** What the shop has on its shelves, and the codes that have left it. */
function books(): { stock: number[]; codes: string[] } {
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const column = (sql: string) => db.prepare(sql).pluck().all();
  const stock = column(`select quantity from goods where barCode in ('${MILK}', '${FORMULA}') order by id`);
  const codes = column(`select code from soldCode where code like '8800000000%' order by code`);
  db.close();
  return { stock: stock as number[], codes: codes as string[] };
}

test('goods with codes are left after their sale and fetched by order and by goods; books and slips agree', async () => {
  const { page, press, scan } = till;
  const { stock } = books();
  const [milk, formula] = stock as [number, number];
  const told = (text: string) => page.getByText(text, { exact: true }).waitFor();
  const units = (name: string) => page.getByLabel(name);

  await press('F4');
  await page.keyboard.type('13900000001');
  await press('Enter');
  await page.locator('.about').getByText('陈静').waitFor();
  await scan(`10*${MILK}`, FORMULA, first, FORMULA, second, MILK);
  await page.getByText('共 13 件').waitFor();
  await press('F8');
  await page.locator('#payReceivedMoney').waitFor();
  await press('Enter');
  await told('收款成功');
  expect(books()).toEqual({ stock: [milk - 11, formula - 2], codes: [first, second] });

  // Eight cartons stay, and one tin; the code of a tin from another sale is refused.
  await press('Alt+j');
  // A slip that is scanned where the customer is searched for is found all the same.
  await press('F4');
  await scan('TH0024');
  await page.getByRole('heading', { name: '寄存：销售单 TH0024' }).waitFor();
  await press('F4');
  await page.keyboard.type('13900000001', { delay: 70 });
  await press('Enter');
  await page.getByRole('heading', { name: '寄存：销售单 1' }).waitFor();
  await press('Enter');
  await page.keyboard.type('8', { delay: 70 });
  await press('Enter');
  await page.keyboard.type('1', { delay: 70 });
  await press('Enter');
  await page.locator('#base_security_code_deposit').waitFor();
  await scan('880000000099');
  await press('Enter', 'F8');
  await page.getByText('不是该销售单售出的商品').waitFor();
  await press('Enter');
  await scan(second);
  await press('Enter', 'F8');
  await page.getByText('是否确认寄存？').waitFor();
  await press('Enter');
  await told('寄存成功');
  expect(books()).toEqual({ stock: [milk - 3, formula - 1], codes: [first] });
  const slip = /寄存小票.*?单号：(\d+)/s;
  await expect.poll(till.readPaper).toMatch(slip);
  const [, salesNo = ''] = slip.exec(till.readPaper())!;

  // The slip is scanned, then what lies on the counter: no key but Enter.
  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+q');
  await page.getByPlaceholder('扫描寄存小票').waitFor();
  await scan(salesNo);
  // Goods scanned into the search aren't fetched.
  await page.getByPlaceholder('商品条码、名称').click();
  await scan(MILK);
  // Scanned goods count wherever the cursor stands.
  await page.getByPlaceholder('扫描寄存小票').click();
  await scan(FORMULA, second, MILK);
  await expect.poll(() => units('晨溪纯牛奶250ml 本次取货').inputValue()).toBe('1');
  // The next customer has to wait, as often as he is searched for.
  for (let times = 0; times < 2; times++) {
    await press('F4');
    await page.keyboard.type('13912345678', { delay: 70 });
    await press('Enter');
    await page.getByText('确认打开其他记录吗？').waitFor();
    await press('Enter');
  }
  await scan(MILK);
  await expect.poll(() => units('晨溪纯牛奶250ml 本次取货').inputValue()).toBe('2');
  await press('Enter');
  await page.getByText('是否确认取货？').waitFor();
  // One more on the counter: it is fetched too.
  await scan(MILK);
  await expect.poll(() => units('晨溪纯牛奶250ml 本次取货').inputValue()).toBe('3');
  await press('Enter');
  await page.getByText('是否确认取货？').waitFor();
  await press('Enter');
  await told('取货成功');
  expect(books()).toEqual({ stock: [milk - 6, formula - 2], codes: [first, second] });

  // The next customer has left nothing here: his goods don't come off the deposit that is still open.
  await press('F4');
  await page.keyboard.type('13900000021', { delay: 70 });
  await press('Enter');
  await page.locator('.found').getByText('没有查找到数据').waitFor();
  await scan(MILK);
  await expect.poll(() => page.getByPlaceholder('扫描寄存小票').inputValue()).toBe(MILK);
  expect(await units('晨溪纯牛奶250ml 本次取货').inputValue()).toBe('0');

  await press('F2');
  await page.keyboard.type('13900000001', { delay: 70 });
  await press('Enter');
  await page.getByText('可取 5').waitFor();
  await press('F6', 'F8');
  await page.locator('#base_pick_modal').waitFor();
  await press('Enter');
  await page.getByText('是否需要查看取货记录？').waitFor();
  expect(books().stock).toEqual([milk - 11, formula - 2]);
  await expect
    .poll(till.readPaper)
    .toMatch(
      /寄存取货小票.*纯牛奶250ml\s+8 +3 +5.*奶粉3段800g\s+1 +1 +0.*寄存取货小票.*纯牛奶250ml\s+8 +5 +0/s,
    );

  // The deposit that is still open in the other tab has nothing left either.
  await press('Enter', 'F2', 'F2');
  await expect.poll(() => page.locator('.details').innerText()).toMatch(/纯牛奶250ml.*?\s8\s+8\s+0\s/s);
});
