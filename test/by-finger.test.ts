/*
 * Works a served till at 1024 by 768, mostly by tapping buttons and typing digits, through a sale,
 * a cash deposit, coupons and an exchange. The tests share one till and one login, so each begins
 * on the screen where the one before it ended. Typing is slow enough to pass for a hand, and `tap`
 * waits before it presses.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, readCart, type ServedTill, serveTill } from './served-till';

/** A counter with a small touch screen: the keyboard beside it is taken for digits only. */
let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
  await till.page.setViewportSize({ width: 1024, height: 768 });
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

/**
 * 80 ms between the keys keep the digits from being taken for a scan.
 */
const type = (text: string) => till.page.keyboard.type(text, { delay: 80 });
/** On what lies on top, once it has been there long enough to be read. */
async function tap(name: string | RegExp) {
  await till.page.waitForTimeout(600);
  // The last match in the page's order is taken for the one on top: an open dialog that follows
  // `main` wins over it.
  await till.page.locator('dialog[open], main').last().getByRole('button', { name }).first().click();
}

test('a member who was typed is there for the goods, and a typed gift card pays once its money was seen', async () => {
  const { page, scan } = till;
  const due = page.getByLabel('应收').locator('output');
  await scan('6999010300016');
  await page.getByLabel('会员').click();
  // Neither this number nor the guide's is followed by Enter; going to the next field has to be
  // enough.
  await type('13900000002');
  await page.getByLabel('导购').click();
  await type('2001');
  await page.getByPlaceholder('扫描或输入商品条码').click();
  await expect.poll(() => due.innerText()).toBe('53.90');
  await expect.poll(() => page.getByLabel('导购').inputValue()).toBe('[2001]孙丽');

  await tap('收款');
  await tap('礼金卡支付');
  await type('70000001');
  // The first press only brings up the card's payment, and the cart keeps its line; the second one
  // ends the sale and empties it.
  await tap('确认收款');
  await page.getByLabel('70000001支付').waitFor();
  expect(await readCart(page)).toHaveLength(1);
  await tap('确认收款');
  await expect.poll(() => readCart(page)).toEqual([]);
});

test('who brings the cash to the bank is known by his number', async () => {
  const { page, press } = till;
  await press('Control+o');
  await page.getByLabel('现有金额').click();
  await type('100');
  // Exact, because the label of the password field begins with the same words.
  await page.getByLabel('存入员', { exact: true }).click();
  await type('2001');
  await page.getByLabel('存入员密码').click();
  await type('123456');
  await tap('保存');
  await page.getByText('现金存入成功').waitFor();
  await tap('确定');
});

test('what is marked in a list is taken by its button', async () => {
  const { page, press, scan } = till;
  await press('Alt+v');
  await page.getByLabel('会员').click();
  await type('13900000009');
  await page.getByRole('button', { name: 'F5' }).click();
  await page.getByText('奶粉组合抵扣券').first().waitFor();
  await press('Tab', 'Enter');
  // The tap on the row only marks it; the button then takes what is marked.
  await page.getByText('PAK0002').click();
  await tap('确定');
  await page.getByText('请确认后交付顾客').waitFor();
  await tap('取消');

  await press('Escape', 'Alt+h');
  await scan('TH0027');
  await page.getByText('销售单 TH0027').waitFor();
  await press('Enter');
  // First the article that comes back is chosen, then the one that goes out for it.
  await page.locator('#goods_exchange').getByText('暖阳贝贝婴儿奶粉3段800g').first().click();
  await page.getByText('暖阳贝贝婴儿奶粉2段800g').click();
  await tap('确定');
  await page.getByLabel('暖阳贝贝婴儿奶粉2段800g换货数量').waitFor();
});
