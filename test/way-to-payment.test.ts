/*
 * Drives one served till through a payment that asks for a guide first, and through leaving that
 * question unanswered. The tests share the page in `till`, which is opened and logged in once, so
 * they run in order. The second counts on the empty cart that the first leaves by paying. The last
 * one reloads and logs in anew instead of going on from the unpaid goods of the second.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, readCart, type ServedTill, serveTill, shopWith } from './served-till';

let till: ServedTill;
beforeAll(async () => {
  till = await serveTill(shopWith({ 'pos.need.seller.busitype': 'goods' }));
  await logIn(till.page);
});
// If the start itself failed, `till` is still undefined here.
afterAll(() => till?.close());

const [water, milkTea] = ['6999010100012', '6999010100036'] as const;
const pay = () => till.page.locator('#submit_results_money');
const guides = () => till.page.getByText('选择导购');

/** The list of guides opens, over which one more article is scanned. */
async function askForGuide(): Promise<void> {
  const { page, scan, press } = till;
  await scan(water);
  await press('F8');
  await guides().waitFor();
  await scan(milkTea);
  await page.waitForTimeout(100);
}

test('an article scanned over the list of guides is paid with the others', async () => {
  const { page, press } = till;
  await askForGuide();
  await page.keyboard.type('2001', { delay: 80 });
  await press('Enter');
  // The number above went to the list; after Enter the same keyboard fills the amount received.
  await page.keyboard.type('20', { delay: 80 });
  expect(await readCart(page)).toEqual(['晨溪饮用天然水550ml ×1', '晨溪茉莉花茶500ml ×1']);
  expect(await pay().locator('#payReceivedMoney').inputValue()).toBe('20');
  await press('F12', 'Enter');
  await pay().waitFor({ state: 'detached' });
});

test('who leaves the list still goes on once he names a guide, but not after further goods', async () => {
  const { page, press, scan } = till;
  const nameGuide = async () => {
    await press('F3');
    await page.keyboard.type('2002', { delay: 80 });
    await press('Enter');
    await expect.poll(() => page.getByLabel('导购').inputValue()).toBe('[2002]周强');
  };
  await askForGuide();
  await press('Escape');
  await expect.poll(() => readCart(page)).toHaveLength(2);
  // The key is free again at once.
  await press('F8');
  await guides().waitFor();
  await press('Escape');
  await nameGuide();
  await pay().waitFor();
  await press('F12', 'Enter');
  await pay().waitFor({ state: 'detached' });

  await askForGuide();
  await press('Escape');
  await expect.poll(() => readCart(page)).toHaveLength(2);
  // The only difference from the first round: one more article before the guide is named.
  await scan(water);
  await nameGuide();
  // A count of 0 would hold at once, so the payment first gets time to appear.
  await page.waitForTimeout(300);
  expect(await pay().count()).toBe(0);
});

test('a finger finds all guides beside their field, also after one was chosen', async () => {
  const { page } = till;
  await page.reload();
  await logIn(page);
  for (const name of ['周强', '孙丽']) {
    await page.getByRole('button', { name: 'F3', exact: true }).click();
    await page.getByRole('dialog').getByText(name).click();
    await page.getByRole('button', { name: '确定' }).click();
    await expect.poll(() => page.getByLabel('导购').inputValue()).toContain(name);
  }
});
