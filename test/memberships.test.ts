/*
 * Sells, renews and takes back paid memberships, warns of a debt, and trades points for goods and
 * back, while an ordinary sale may be waiting in the cart. One till with a paper to read serves
 * all tests, and each leaves its screen with Escape so that the next can open its own. The outcome
 * is checked in three places: on the screen, on the paper, and in the database through store and
 * taken. Enter is pressed more often than needed in places, since a repeated key must not book
 * twice.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { doublePress } from '@/core/screen/double-press';
import { logIn, readCart, type ServedTill, serveTillWithPaper } from './served-till';

let till: ServedTill & { readPaper(): string };

beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

/**
 * Gives the first column of each row as a plain list. The file is opened for each call, so a later
 * call sees later bookings.
 */
const store = <T>(sql: string): T[] => {
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const rows = db.prepare(sql).pluck().all() as T[];
  db.close();
  return rows;
};
/**
 * The sum of the payments in ten-thousandths, without the sales whose requestId equals their
 * salesNo.
 */
const taken = () =>
  store(`select sum(payMoney) from payLine join sale using (salesNo) where requestId <> salesNo`)[0];

test('beside a waiting sale a membership is bought with a coupon, renewed and given back, by keys alone', async () => {
  const { page, press, scan } = till;
  const box = (text: string) => page.getByRole('alertdialog').getByText(text).waitFor();
  const price = () => page.locator('#membershipPrice').innerText();
  const enter = async (text: string) => {
    await page.keyboard.type(text);
    await press('Enter');
  };
  // Cart and total together; comparing them later shows that the membership business hasn't
  // touched the sale.
  const waiting = async () => [await readCart(page), await page.locator('output').innerText()];
  // Chooses the guide first and waits until his number has turned into a name, because F8 would
  // otherwise come before he is set. Enter then pays what is due.
  const pay = async () => {
    await press('Tab');
    await enter('2001');
    await expect.poll(() => page.getByPlaceholder('工号或姓名').inputValue()).toBe('[2001]孙丽');
    await press('F8');
    await page.locator('#payDue').waitFor();
    await press('Enter');
  };

  await scan('6999010100012', '6999010100043');
  await press('F4');
  await enter('13900000002');
  await page.locator('.about').getByText('刘洋').waitFor();
  const [goods, ordinary] = await waiting();

  await press('Alt+m');
  await page.getByText('尊享年卡').waitFor();
  await press('Tab');
  await expect.poll(price).toBe('298.00');
  await press('Control+F9');
  await page.getByText('悦享年卡抵20元券').first().waitFor();
  // The coupon takes 20.00 off 298.00. Escape afterwards closes the list of coupons and not the
  // purchase, as the price and the payment that follow show.
  await press('Enter');
  await expect.poll(price).toBe('278.00');
  await press('Escape');
  // The customer holds out her phone too early: neither she nor her coupon is gone.
  await scan('130000000000000000');
  await page.getByText('收款请先按 F8').waitFor();
  // What is typed at a grade goes into the member's field: from there the cursor comes back to it.
  await press('Tab');
  await pay();
  await page.getByText('收款成功').waitFor();
  await expect.poll(till.readPaper).toMatch(/超级会员购买凭证[\s\S]*优惠：-20\.00[\s\S]*实付：278\.00/);
  expect(taken()).toBe(2780000);

  // Once the member has proved himself, the goods that wait cost what members of the new kind pay.
  await press('Escape');
  await page.getByText('会员验证').first().waitFor();
  await enter('123456');
  const sale = [goods, '4.70'];
  expect(ordinary).toBe('4.90');
  // The goods are the same, but the total falls from 4.90 to 4.70 with the new membership.
  await expect.poll(waiting).toEqual(sale);
  await press('Alt+n');
  await page.getByText('悦享年卡老会员价').waitFor();
  await press('Tab', 'ArrowDown');
  await expect.poll(price).toBe('58.00');
  await pay();
  await page.getByText('续费成功').waitFor();
  await expect.poll(waiting).toEqual(sale);
  expect(till.readPaper()).toContain('超级会员续费凭证');

  await press('Alt+r');
  await page.getByRole('heading', { name: '体验季卡' }).waitFor();
  await press('F11');
  await page.getByText('超级会员退卡').waitFor();
  // Once the guide is chosen, Enter goes on to the question.
  await press('Enter');
  await page.locator('#guide_search').waitFor();
  await page.keyboard.type('2001', { delay: 70 });
  await press('Enter');
  await box('确定后将无法使用！');
  // The question stands on its other button at first, so Enter alone wouldn't confirm.
  await press('ArrowRight', 'Enter');
  await expect.poll(() => page.locator('#cashToPay').innerText()).toBe('58.00');
  // Nobody counts faster than that.
  await page.waitForTimeout(2 * doublePress);
  // After twice the time of a double press this Enter counts as a new one and not as the echo of
  // the last.
  await press('Enter');
  await expect.poll(till.readPaper).toMatch(/超级会员退卡凭证[\s\S]*实付：-58\.00/);
  // 278.00 for the purchase, plus 58.00 for the renewal, less the same 58.00 paid back.
  expect(taken()).toBe(2780000);
  // The refunded renewal is out, and the membership bought first is still in force.
  expect(
    store(`select superMemberId from membership where memberId = 'm80000002' and refundedBy = ''`),
  ).toEqual(['grade-1']);
  await press('Escape', 'Escape');
  await expect.poll(waiting).toEqual(sale);
});

test('who owes is told so while the cursor stays where his number was typed', async () => {
  const { page, press } = till;
  await press('Alt+m');
  await page.getByText('尊享年卡').waitFor();
  await page.keyboard.type('13900000023');
  await press('Enter');
  await page.getByText('当前会员信用卡有245.00元未还款').waitFor();
  await press('Enter');
  // Once the number is deleted, nobody is served.
  await press('Backspace');
  await page.locator('.about').waitFor({ state: 'detached' });
  await press('Escape');
});

test('however often Enter is pressed, points become goods once, and goods points again', async () => {
  const { page, press, scan } = till;
  // The points moved by each exchange, negative when they are spent. Numbers that begin with DH
  // are left out.
  const moved = () => store(`select points from sale where kind like 'point%' and salesNo not like 'DH%'`);
  await press('Alt+d', 'F4');
  await scan('13900000023');
  await page.getByText('苏敏').waitFor();
  await press('Enter', 'Enter');
  await page.getByText('兑换成功').waitFor();
  // Three more presses after the success must not add a second −200.
  await press('Enter', 'Enter', 'Enter');
  expect(moved()).toEqual([-200]);

  await press('F2', 'Enter');
  await page.getByText('是否确认退还？').waitFor();
  await press('Enter');
  await page.getByText('积分退还成功').waitFor();
  expect(moved()).toEqual([-200, 200]);
  // What was taken has been given back, so the balance shows the full 2600 again.
  await expect.poll(() => page.locator('#memberPoints').innerText()).toBe('2600');
  await press('Escape');
});
