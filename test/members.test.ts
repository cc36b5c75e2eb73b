/*
 * Finds, verifies and registers members at the till, and checks how their prices, the cart and the
 * printed slip follow them. All tests share one till and one print system, so each ends with an
 * emptied cart for the next. The helpers read the screen afresh at every call, which lets
 * expect.poll repeat them until the till has caught up. The last test also looks behind the
 * screen: at the stored sale in the database and at the paper that reached the printer.
 */
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { readPaper } from '@/printing/testing/paper';
import { openPrintSystem } from './print-system';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

const printers = openPrintSystem();

beforeAll(async () => {
  till = await serveTill(undefined, { TILL_LP: printers.lp });
  await logIn(till.page, '9001');
});
// The till goes first, since it is the one that prints to the other.
afterAll(async () => {
  await till?.close();
  printers.close();
});
// Polling for the empty cart keeps the next test from scanning into goods that are still being
// removed.
afterEach(async () => {
  await press('F4', 'Control+Delete');
  await expect.poll(cart).toEqual([]);
});

const scan = (...codes: string[]) => till.scan(...codes);
const type = (text: string) => till.page.keyboard.type(text);
const press = (...keys: string[]) => till.press(...keys);
const find = async (member: string) => {
  await press('F4');
  await type(member);
  await press('Enter');
};

const about = () => till.page.locator('.about');
const box = () => till.page.getByRole('alertdialog');
const total = () => till.page.locator('output').innerText();
/**
 * The names of the goods in the cart, in the order of their rows; an empty cart gives an empty
 * list.
 */
const cart = () =>
  till.page.locator('.row').evaluateAll((rows) => rows.map((row) => row.querySelector('.name')?.textContent));

const water = '6999010100012';
const tea = '6999010100036';
const liquid = '6999020300020';

test('by keys alone: found by mobile, card and name; his prices come and go with him, and the next scan works', async () => {
  await scan(water, tea, liquid);
  await expect.poll(total).toBe('47.80');
  await find('13900000001');
  await about().getByText('陈静').waitFor();
  expect(await about().innerText()).toMatch(/普通会员[\s\S]*200\.00[\s\S]*1280/);
  // The same three goods cost 47.80 without him, so his prices save 7.00.
  expect(await total()).toBe('40.80');
  // Water adds 1.90 for this member; without one it costs 2.00.
  await scan(water);
  await expect.poll(total).toBe('42.70');

  await find('80000002');
  await about().getByText('刘洋').waitFor();
  expect(await total()).toBe('39.50');
  // Several members answer to this name, so a list opens. Enter with no row chosen asks for a
  // choice; after that is dismissed, two steps down reach the wanted one.
  await find('张伟');
  await till.page.getByRole('cell', { name: '13900000004' }).waitFor();
  await press('Enter');
  await till.page.getByText('请选择会员').waitFor();
  await press('Enter', 'ArrowDown', 'ArrowDown', 'Enter');
  await expect.poll(() => till.page.getByLabel('会员').inputValue()).toBe('13900000004');

  // The member key leads to his field; once that is empty, Enter asks nothing more.
  await press('F4', 'Delete', 'Enter');
  await about().waitFor({ state: 'detached' });
  // The ordinary prices are back: 47.80 for the first three goods and 2.00 for the second water.
  // No question may be open, or the next scan would meet it.
  expect([await total(), await box().count()]).toEqual(['49.80', 0]);
  await scan(tea);
  await expect.poll(total).toBe('52.80');
});

test('goods that are scanned into the member’s field are goods, and whoever is served stays until it is emptied', async () => {
  await find('13900000001');
  await about().waitFor();
  await till.page.getByLabel('会员').focus();
  await scan(water);
  await expect.poll(cart).toEqual(['晨溪饮用天然水550ml']);
  expect(await about().innerText()).toContain('陈静');

  await till.page.getByLabel('会员').focus();
  // One Backspace empties the field, but the member leaves with the Enter.
  await press('Backspace', 'Enter');
  await about().waitFor({ state: 'detached' });
  await expect.poll(total).toBe('2.00');
});

test('a paid member proves himself once; his details and his books open by keys', async () => {
  const { page } = till;
  await find('13900000006');
  await page.getByText('会员验证').waitFor();
  // The cashier goes on with the next goods before he has read the question.
  await scan('6999010100043');
  // The digits must arrive in the password although a scan came in between, and the scanned goods
  // must still reach the cart.
  await type('123456');
  await press('Enter');
  await about().getByText('悦享年卡').waitFor();
  await expect.poll(total).toBe('2.90');
  await press('Control+F3');
  await page.getByRole('cell', { name: '会员卡' }).waitFor();
  await press('Escape', 'Control+F2');
  await page.locator('#newMsMember_add').getByText('悦享年卡').waitFor();
  await press('Escape');
  await find('13900000006');
  await about().getByText('沈悦').waitFor();
  // Found a second time in the same run, he is shown without another question for his password.
  expect(await page.locator('dialog').count()).toBe(0);
});

test('a customer is registered in the middle of his sale, which is stored and printed under his name', async () => {
  const { page } = till;
  const readSlips = () => printers.jobs().map((job) => readPaper(job, 32).lines);
  await scan(water);
  await find('13900000002');
  await about().getByText('刘洋').waitFor();
  // An amount that was typed here is nobody's name.
  await find('100');
  await page.getByText('未找到会员信息！').waitFor();
  // Here Enter just closes the message. After a mobile number, further down, the same key opens
  // the form for a new member.
  await press('Enter');
  await box().waitFor({ state: 'detached' });
  await find('13712345678');
  await page.getByText('未找到会员信息！').waitFor();
  await press('Enter');
  await page.locator('#newMsMember_add').waitFor();
  await type('王小明');
  await press('Enter');
  await page.getByText('确认新增会员？').waitFor();
  await press('Enter');
  await about().getByText('王小明').waitFor();
  // What is scanned over the question whether he wants to top up joins the cart after it.
  await scan(tea);
  await box().getByText('是否马上充值').waitFor();
  await press('Enter');
  await expect.poll(cart).toHaveLength(2);

  // F8 has to wait until the question is gone; otherwise it would be pressed while that is still
  // open.
  await box().waitFor({ state: 'detached' });
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await press('Enter');
  await page.getByText('上一单').waitFor();
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  // Just after midnight a till also asks for yesterday, and the example shop then has sales of that day.
  const today = `select name, mobile from sale join member on member.id = sale.memberId
    where salesDate > date('now', 'localtime')`;
  const sold = db.prepare(today).all();
  const registered = db.prepare(`select count(*) from member where mobile = '13712345678'`).pluck().get();
  db.close();
  // One sale under the new name, none under the member served before him, and one registration
  // despite the many Enters.
  expect([sold, registered]).toEqual([[{ name: '王小明', mobile: '13712345678' }], 1]);

  await expect.poll(() => readSlips().length, { timeout: 15_000 }).toBe(1);
  const slip = readSlips()[0]!.join('\n');
  // The slip hides the middle of the number: 13712345678 becomes 1371***5678.
  expect(slip).toMatch(/会员：1371\*{3}5678\(800000\d\d\)/);
  // Points earned and balance are equal because the member is new.
  expect(slip).toMatch(/本次积分：4 +积分余额：4/);
  expect(slip).not.toMatch(/\*0002|刘洋/);
});
