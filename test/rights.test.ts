/*
 * Checks what the cashier may do alone and what needs another's consent, and that keys and scans
 * don't reach a screen covered by a box, the menu or the lock. One till serves all tests, and its
 * cart is handed from test to test: each but the first starts with the single piece the one before
 * left there. The expected piece counts therefore depend on the order of the tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
});
afterAll(() => till?.close());

/** Types texts into the fields in turn, each with Enter. */
async function typeFields(...texts: string[]): Promise<void> {
  // Types into whatever has the focus, so the right field must be ready before the call, and after
  // each Enter the next one.
  const { keyboard } = till.page;
  for (const text of texts) {
    await keyboard.type(text);
    await keyboard.press('Enter');
  }
}

const cartHolds = (pieces: number) => till.page.getByText(`共 ${pieces} 件`).waitFor();

test('a manager lets the cashier clear the cart once, and the next try is refused again', async () => {
  const { page } = till;
  const authorisation = page.locator('#third_party_authorization');
  await typeFields('1184');
  await cartHolds(1);
  await page.keyboard.press('Control+Delete');
  await authorisation.waitFor();

  // The cashier's own account can't lend the right that he lacks.
  await typeFields('1001', '123456');
  await page.getByText('授权失败:请确认是否有权限!').waitFor();
  await page.keyboard.press('Enter');
  // A refused attempt leaves the cart as it was, and the authorisation stays open for the next
  // account.
  await cartHolds(1);

  await typeFields('9001', '123456');
  await authorisation.waitFor({ state: 'detached' });
  await cartHolds(0);

  await typeFields('1184');
  await cartHolds(1);
  await page.keyboard.press('Control+Delete');
  // The right was good for one clearing, so the same key asks again.
  await authorisation.waitFor();
  await till.scan('6999010100012');
  await page.keyboard.press('Escape');
  await authorisation.waitFor({ state: 'detached' });
  // The code scanned during the question is not lost: 1 + 1 = 2 pieces once it is closed.
  await cartHolds(2);
  await page.keyboard.press('Control+Delete');
  await authorisation.waitFor();
  await typeFields('9001', '123456');
  await cartHolds(0);
  await typeFields('1184');
  await cartHolds(1);
});

test('a held sale comes back at a key; another is deleted with the manager’s consent', async () => {
  const { page } = till;
  await page.keyboard.press('F5');
  await cartHolds(0);
  // Two pieces, so that this sale can be told from the held one with its single piece.
  await typeFields('2*1184');
  await cartHolds(2);
  // One Enter too many doesn't take the held sale for the one at hand.
  await page.keyboard.press('F6');
  await page.locator('#goods_search').waitFor();
  await page.keyboard.press('Enter');
  const question = page.getByText('购物车中现有的商品将被清除');
  await question.waitFor();
  // Enter alone declines: the cart still holds its 2 pieces and not the 1 of the held sale.
  await page.keyboard.press('Enter');
  await question.waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await cartHolds(2);
  await page.keyboard.press('F5');
  await cartHolds(0);
  await page.keyboard.press('F6');
  // The first in the list is the sale of two pieces held last; the one of a single piece is left.
  await page.locator('#goods_search').getByRole('button', { name: '删除' }).first().click();
  await page.locator('#third_party_authorization').waitFor();
  await typeFields('9001', '123456');
  await page.getByText('确定要删除挂单历史吗？').waitFor();
  // The question about deleting rests on its other answer, so an arrow key is needed before Enter
  // agrees.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  // The notice takes no key: the next sale is chosen while it still stands there.
  const told = page.getByText('删除挂单历史成功');
  await told.waitFor();
  await page.keyboard.press('Enter');
  await cartHolds(1);
});

test('keys pressed under a box or in the menu do nothing on the screen, and the menu runs its own', async () => {
  const { page } = till;
  const dialogs = () => page.locator('dialog[open]').count();
  // Gives the page a tillShell that does nothing, before the button for closing the till is used.
  await page.locator('#closePos').evaluate(() => {
    window.tillShell = () => {};
  });
  await page.locator('#closePos').click();
  await page.getByText('确认关闭POS系统吗？').waitFor();
  // A click in the corner, outside the box, must not close it either.
  await page.mouse.click(5, 5);
  await page.keyboard.press('F8');
  await page.keyboard.press('Delete');
  // Still one dialog: F8 opened no payment over the box.
  expect(await dialogs()).toBe(1);
  await page.keyboard.press('Escape');
  await cartHolds(1);

  await page.keyboard.press('F1');
  await page.locator('#functionMenuList').waitFor();
  // Nothing was looked for yet, and Enter runs nothing.
  await page.keyboard.press('Enter');
  await page.keyboard.press('F7');
  await page.locator('#functionMenuList').waitFor({ state: 'detached' });
  // F7 ran from the menu, which has gone and left the dialog of that function.
  expect(await dialogs()).toBe(1);
  await page.keyboard.press('Escape');
  await expect.poll(dialogs).toBe(0);
  await cartHolds(1);
});

test('the manager lends a discount; goods scanned over it wait for the cart, and the price is the one typed', async () => {
  const { page } = till;
  // Slow enough to pass for a hand; a scanner's keys come faster.
  const byHand = (text: string) => page.keyboard.type(text, { delay: 80 });
  await page.keyboard.press('F11');
  await page.locator('#third_party_authorization').waitFor();
  await typeFields('9001', '123456');
  await page.locator('#goods_bill_discount').waitFor();
  // Meant as 90%: the customer isn't charged 90 yuan.
  await byHand('90');
  // 90 is taken as the new price, not as a percentage: 90 - 3.98 = 86.02 too much.
  await page.keyboard.press('Enter');
  await page.getByText('顾客将多付86.02元').waitFor();
  await page.keyboard.press('Enter');
  await page.getByText('顾客将多付86.02元').waitFor({ state: 'detached' });
  await byHand('3');
  await till.scan('6999010100012');
  await byHand('3.5');
  await page.keyboard.press('Enter');
  await cartHolds(2);
  // The price typed last counts, without the 3 before it or digits of the scan: 3.50 + 2.00 for
  // the water = 5.50.
  await page.getByLabel('应收').getByText('5.50').waitFor();
});

test('a locked till keeps its payment open underneath, and neither keys nor scans get anywhere', async () => {
  const { page } = till;
  const payment = page.locator('#submit_results_money');
  const lock = page.locator('#lockScreen');
  await page.keyboard.press('F8');
  await payment.waitFor();
  const before = await payment.innerText();
  await page.keyboard.press('Control+ArrowUp');
  await lock.waitFor();
  // The Enter at the end tries to unlock with no password typed, and that it fails shows the lock
  // took the keys.
  for (const key of ['F4', 'F12', 'Escape', 'Escape', 'Enter']) await page.keyboard.press(key);
  await lock.getByText('解锁失败！').waitFor();

  const byHand = (text: string) => page.keyboard.type(text, { delay: 80 });
  await byHand('123');
  // The code falls into the middle of the password. 123 and 456 must still join to 123456, or the
  // Enter below wouldn't unlock.
  await till.scan('6999010100012');
  const missed = '没有录入 1 个条码，请解锁后重新扫描';
  await lock.getByText(missed).waitFor();
  await byHand('456');
  await page.keyboard.press('Enter');
  await lock.waitFor({ state: 'detached' });
  // The message about the missed code outlives the lock, since the cashier has to scan it again.
  await page.getByText(missed).waitFor();
  // Same text as before the lock: no key or scan got through to the payment.
  expect(await payment.innerText()).toBe(before);
});
