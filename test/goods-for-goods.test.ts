/*
 * Three tests drive one served till by scanner and keyboard, then compare the screen, the printed
 * paper and the store's SQLite file with what was expected. They share the till, its page and its
 * store from beforeAll, so they depend on their order: the second expects the codes that the first
 * gave out, and the third begins on the view that the second left open. Some answers are altered
 * on their way to the page, and such a route stays in force for the later tests, as nothing here
 * removes it.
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
// If serving fails, till is still undefined here, and the optional call keeps a second error from
// covering the first.
afterAll(() => till?.close());

const FORMULA = '6999030100047';
const FORMULA_1 = '6999030100016';

/** Tins and packs on the shelf, and the codes that are with customers. */
function books(): { stock: number[]; codes: string } {
  // Read only, so looking can't change the store, and opened anew on each call, so the numbers are
  // those in the file at that moment.
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const column = (sql: string) => db.prepare(sql).pluck().all();
  // Sorted by bar code, FORMULA_1 (ending in 016) comes before FORMULA (ending in 047). The tests
  // rely on this when they take the pair apart as first and formula.
  const stock = column(
    `select quantity from goods where barCode in ('${FORMULA}', '${FORMULA_1}') order by barCode`,
  );
  // In LIKE an underscore stands for exactly one character. The second pattern would show
  // 880000900021 to 880000900023, the codes handed back in the exchange, if they were still booked
  // as sold.
  const codes = column(
    `select code from soldCode where code like '88000000007_' or code like '88000090002_' order by code`,
  );
  db.close();
  return { stock: stock as number[], codes: codes.join() };
}

/** The store's answers to a method, with something else in place of their data. */
const tells = (method: string, change: (data: object[]) => unknown) =>
  till.page.route(/backend$/, async (route) => {
    // The method is looked for anywhere in the request's body. Other requests fall back to the
    // route registered before this one, or to the network, so several altered methods can be in
    // force at once.
    if (!route.request().postData()?.includes(method)) return route.fallback();
    // The request does reach the store and has its effect there. Only data is replaced, while
    // status, headers and the other fields stay as they came.
    const response = await route.fetch();
    const answer = await response.json();
    await route.fulfill({ response, json: { ...answer, data: change(answer.data) } });
  });

test('by scanner and keyboard a package with codes leaves for a voucher, once', async () => {
  const { page, press, scan } = till;
  const [first, formula] = books().stock as [number, number];
  // Some stores number packages as they do goods.
  await tells('queryPackageGoodsBase', (packages) => packages.map((each) => ({ ...each, goodsId: 'p1' })));
  await press('Alt+v');
  await page.getByText('请先查询会员').waitFor();
  await page.keyboard.type('13900000009');
  await press('Enter');
  const voucher = page.getByRole('button', { name: '奶粉组合抵扣券' });
  await voucher.waitFor();
  await press('Tab');
  // Enter goes to whatever has the focus, so the test first makes sure that Tab has brought it to
  // the voucher.
  await voucher.and(page.locator(':focus')).waitFor();
  await press('Enter');
  await page.locator('#goods_deduction_panel').waitFor();
  await scan('PAK0002');
  await page.getByText('重新选择').waitFor();
  await press('Enter');
  await page.getByText('还差 2 件').waitFor();
  await scan('880000000071', '880000000072');
  await press('Enter');
  await page.getByText('编码已录全').waitFor();
  await press('F1');
  await page.getByText('请确认需要进行抵扣!').waitFor();
  await press('Enter');
  await page.locator('#input_member_auth').waitFor();
  await page.keyboard.type('123456');
  await press('Enter');
  await page.getByText('抵扣成功').waitFor();
  await expect.poll(till.readPaper).toContain('抵扣券名称：奶粉组合抵扣券');
  // The two codes scanned stand for two pieces of FORMULA: its stock falls by 2, that of FORMULA_1
  // stays, and both codes are now sold.
  expect(books()).toEqual({ stock: [first, formula - 2], codes: '880000000071,880000000072' });
  expect(await page.getByRole('button', { name: '奶粉组合抵扣券' }).locator('.count').textContent()).toMatch(
    /^1/,
  );
  // Leaves the voucher's view, because the next test starts on the same page by waiting for the
  // cart's field.
  await press('Escape');
});

test('two lines are exchanged with codes both ways; by the old slip they can’t be returned any more', async () => {
  const { page, press, scan } = till;
  const [first, formula] = books().stock as [number, number];
  const panel = page.locator('#goods_exchange_panel');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+h');
  await page.getByPlaceholder('扫描或输入销售单号…').waitFor();
  await scan('TH0027');
  await page.getByRole('heading', { name: '销售单 TH0027' }).waitFor();
  await press('Enter');
  await page.getByText('导购：未选择').waitFor();
  await press('Enter');
  await panel.waitFor();
  await scan(FORMULA);
  await panel.getByText('还差 1 个编码').waitFor();
  await press('Enter');
  // Codes of goods going out and codes of goods coming back are asked for in two different
  // dialogs, told apart by these ids.
  const codesOut = page.locator('#base_security_code_new');
  const isForged = page.getByText('防伪码不存在');
  await codesOut.waitFor();
  // A code the store doesn't know. The message doesn't end the exchange: three times Enter leads
  // on to the codes coming back, and the matter returns at F1.
  await scan('880000000091');
  await isForged.waitFor();
  await press('Enter', 'Enter', 'Enter');
  await page.locator('#base_security_code_exchange').waitFor();
  await scan('880000900021');
  await press('Enter');
  // The old dialog must be gone before the next Enter, which it would otherwise receive.
  await page.locator('#base_security_code_exchange').waitFor({ state: 'detached' });
  await press('Enter');
  await panel.waitFor();
  await scan(FORMULA_1, FORMULA_1);
  await panel.getByText('已选 2 件').waitFor();
  await press('Enter');
  await page.locator('#base_security_code_exchange').waitFor();
  await scan('880000900022', '880000900023');
  await press('Enter');
  await page.locator('#base_security_code_exchange').waitFor({ state: 'detached' });
  await press('F6');
  await page.locator('#guide_search').waitFor();
  await press('Enter');
  await page.getByText('导购：2001 孙丽').waitFor();
  // The first F1 doesn't submit. It brings up the unknown code again and then its dialog, where
  // 880000000073 is given instead, so a second F1 is needed.
  await press('F1');
  await isForged.waitFor();
  await press('Enter');
  await codesOut.waitFor();
  await scan('880000000073');
  await press('Enter');
  await codesOut.waitFor({ state: 'detached' });
  await press('F1');
  await page.getByText('请确认需要进行换货!').waitFor();
  await press('Enter');
  await page.getByText('换货成功!').waitFor();
  await expect.poll(till.readPaper).toContain('换货件数：3');
  // Three pieces of FORMULA come back, with the codes ending in 21, 22 and 23. One FORMULA and two
  // of FORMULA_1 go out. That makes 3 - 1 = +2 for FORMULA and -2 for FORMULA_1, and only the code
  // of the new FORMULA is added.
  expect(books()).toEqual({
    stock: [first - 2, formula + 2],
    codes: '880000000071,880000000072,880000000073',
  });
  await press('Enter');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  // Pieces that were exchanged count as returned, so the old slip has nothing left to give back.
  await press('Control+F10');
  await page.getByLabel('销售单号').waitFor();
  await scan('TH0027');
  await press('Enter');
  await page.getByText('该销售单的商品已全部退货').waitFor();
});

test('an exchange whose number the store doesn’t tell leaves the next one free', async () => {
  const { page, press, scan } = till;
  // The store books this exchange, but neither its answer to the submission nor the list searched
  // afterwards gives the page a number.
  await tells('submitExchangeDate', () => ({}));
  await tells('searchExchangeGoodsOrder', () => ({ goodsSalesExchangeList: [] }));
  // Closes the message that the previous test ended with, and then the view behind it.
  await press('Enter', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await press('Alt+h');
  await page.getByPlaceholder('扫描或输入销售单号…').waitFor();
  await scan('TH0026');
  await page.getByRole('heading', { name: '销售单 TH0026' }).waitFor();
  await press('Enter');
  const noGuide = page.getByText('导购：未选择');
  await noGuide.waitFor();
  await press('Enter');
  await page.locator('#goods_exchange_panel').waitFor();
  await scan('6999030200020');
  await page.getByText('已选 1 件').waitFor();
  await press('Enter', 'F6');
  await page.locator('#guide_search').waitFor();
  await press('Enter');
  await noGuide.waitFor({ state: 'detached' });
  await press('F1');
  await page.getByText('请确认需要进行换货!').waitFor();
  await press('Enter');
  await page.getByText('没有给出换货单号').waitFor();
  await press('Escape', 'Escape');
  await page.locator('#goods_exchange').waitFor({ state: 'detached' });
  await press('Enter');
  // The guide chosen for the exchange before is forgotten, and F1 asks for one: nothing of the
  // unfinished exchange has passed into this one.
  await noGuide.waitFor();
  await press('F1');
  await page.getByText('请先选择导购！').waitFor();
});
