/*
 * Drives the cashier's screen of a served till in a real browser, by scans and keys, and reads the
 * cart back as lines of name and quantity. All tests share one till and one login; the cart is
 * emptied before each, but nothing else is reset, so a test that leaves a dialog or a member
 * behind would disturb the next. Results that arrive late are polled for. Some tests send strokes
 * or watch the picture through the browser's debugging protocol.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { scanPause } from '@/core/screen/scans';
import { logIn, readCart, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
});
afterAll(() => till?.close());

const water = '6999010100012';
const milkTea = '6999010100036';
const yoghurt = '6999010100050';
const soldOut = '6999010200040';
const apple = '1184';

const scan = (...codes: string[]) => till.scan(...codes);
const press = (...keys: string[]) => till.press(...keys);

const cart = () => readCart(till.page);
const total = () => till.page.locator('output').innerText();
const box = () => till.page.getByRole('alertdialog');

beforeEach(async () => {
  // Delete is pressed once for each line counted at the start; the check after it stops a test
  // that would begin with old goods.
  for (let left = (await cart()).length; left > 0; left--) await press('Delete');
  expect(await cart()).toEqual([]);
});

test('a row of scans: equal goods merge, the quantity form counts, the newest line stands in view', async () => {
  // The longer code at the end is the same water and adds 24: 1 + 1 + 24 makes 26. `3*` puts three
  // apples into one line.
  await scan(water, `3*${apple}`, milkTea, water, '16999010100019');
  expect(await cart()).toEqual(['晨溪饮用天然水550ml ×26', '红富士苹果（一级） ×3', '晨溪茉莉花茶500ml ×1']);
  expect(await total()).toBe('66.94');

  // Enough different goods to make the list longer than its window.
  const others = ['6999010200019', '6999010200026', '6999010300016', '6999010300030', '1185'];
  await scan(...others, '6999020100019', '6999020200016', '6999020200023', '6999020300013');
  // A locator is looked up anew at each use, so this stays the last row while rows are being
  // added.
  const newest = till.page.locator('.row').last();
  await expect.poll(() => newest.getAttribute('class')).toContain('marked');
  const list = (await till.page.locator('ol').boundingBox())!;
  const end = async () => {
    const { y, height } = (await newest.boundingBox())!;
    return y + height;
  };
  // The lower edge of the newest row may pass that of the list by one pixel, for rounding. Polled,
  // because the list may still be scrolling.
  await expect.poll(end).toBeLessThanOrEqual(list.y + list.height + 1);
});

test('no code is lost behind an unknown one, and each unknown one is named', async () => {
  await scan('404404404');
  // The box about the unknown code may open at any point among these scans; all forty must count.
  for (let code = 0; code < 40; code++) await scan(water);
  await box().getByText('404404404').waitFor();
  await scan(apple, '505505505', milkTea);
  // The second unknown code waits until the first box is closed, so there is never more than one
  // to answer.
  expect(await box().count()).toBe(1);
  await press('Enter');
  await box().getByText('505505505').waitFor();
  await press('Enter');
  const all = ['晨溪饮用天然水550ml ×40', '红富士苹果（一级） ×1', '晨溪茉莉花茶500ml ×1'];
  await expect.poll(cart).toEqual(all);
});

test('goods that the shop has sold out stay out, and the next code takes their place in the field', async () => {
  // The apple is sold first, so that the arrow key below has a line to raise from 1 to 2.
  await scan(apple, soldOut);
  await till.page.getByText('库存不足! 当前数量：0').waitFor();
  await press('Enter');
  await box().waitFor({ state: 'detached' });
  // Nobody is typing the refused code that stays in the field: arrow keys still go to the cart.
  await press('ArrowRight');
  await expect.poll(cart).toEqual(['红富士苹果（一级） ×2']);
  // The cursor now stands behind the refused code; the next scan has to replace that code, not be
  // added to its end.
  await press('End');
  await scan(apple);
  await expect.poll(cart).toEqual(['红富士苹果（一级） ×3']);
});

test('of several goods with one code the cashier picks his; the next scan waits for it', async () => {
  await scan(yoghurt);
  await till.page.locator('#goods_search').waitFor();
  // Scanned while the list of goods is open: the water must neither choose nor close anything, and
  // it comes into the cart behind the chosen yoghurt.
  await scan(water);
  await press('ArrowDown', 'Enter');
  await expect.poll(cart).toEqual(['晨溪酸奶原味100g（促销装） ×1', '晨溪饮用天然水550ml ×1']);
  await scan(yoghurt);
  await till.page.locator('#goods_search').waitFor();
  // Leaving the list sells no yoghurt, yet the scan after it counts: the water goes from 1 to 2.
  await press('Escape');
  await scan(water);
  await expect.poll(cart).toEqual(['晨溪酸奶原味100g（促销装） ×1', '晨溪饮用天然水550ml ×2']);
});

test('goods are searched by name or code; a quantity typed before goes along', async () => {
  const { page } = till;
  // The 3 has to survive two steps, the short choice and the search opened from it, to end as ×3.
  await scan(`3*${yoghurt}`);
  await page.getByRole('button', { name: '更多商品' }).click();
  await page.locator('#findGoodsModal .marked').waitFor();
  await press('ArrowDown', 'Enter');
  await expect.poll(cart).toEqual(['晨溪酸奶原味100g（促销装） ×3']);
  // The key comes right behind the last character.
  await page.keyboard.type(apple);
  // The search must open with the whole code, the last character included, and find the apple at
  // once.
  await press('F7');
  await page.getByRole('cell', { name: '红富士苹果（一级）' }).waitFor();
  await press('Escape', 'F7');
  // The code is emptied so that the name alone decides what is found.
  await page.getByLabel('条码').fill('');
  await page.getByLabel('商品名称').fill('苹果');
  await press('Enter');
  await page.getByRole('cell', { name: '红富士苹果（一级）' }).waitFor();
  // With the search open, a scan looks for its goods there instead of selling them; only Enter
  // puts them into the cart.
  await scan(water);
  await page.getByRole('cell', { name: water }).waitFor();
  await press('Enter');
  await expect.poll(cart).toEqual(['晨溪酸奶原味100g（促销装） ×3', '晨溪饮用天然水550ml ×1']);
});

test('a quantity is typed, and stands without Enter; goods scanned into its field, or the guide’s, are goods', async () => {
  await scan(water);
  await press('F2');
  // 7, taken back, then 12: the line must end at 12, not at 712.
  await till.page.keyboard.type('7');
  await press('Backspace');
  await till.page.keyboard.type('12');
  await press('Enter');
  await expect.poll(cart).toEqual(['晨溪饮用天然水550ml ×12']);
  await press('F2');
  await till.page.keyboard.type('13');
  // Longer than a scanner's pause.
  await till.page.waitForTimeout(100);
  // The 13 was never confirmed. The scan has to leave it standing and become a line of its own,
  // which the arrow key then raises to 2.
  await scan(apple);
  await press('ArrowRight', 'F3');
  // The cursor is in the guide's field now; the code must go to the cart and leave that field
  // empty, as checked below.
  await scan(milkTea);
  const all = ['晨溪饮用天然水550ml ×13', '红富士苹果（一级） ×2', '晨溪茉莉花茶500ml ×1'];
  await expect.poll(cart).toEqual(all);
  expect(await till.page.getByLabel('导购').inputValue()).toBe('');

  // The next sale begins with a scan, wherever the cursor stood.
  await press('F3', 'F5');
  const cursor = () => till.page.evaluate(() => document.activeElement?.getAttribute('placeholder'));
  await expect.poll(cursor).toBe('扫描或输入商品条码');
});

test('after a dialog over another one, typing goes on in the first', async () => {
  const { page } = till;
  await press('F7');
  await page.getByRole('button', { name: '全部' }).first().click();
  await page.getByPlaceholder('品牌名称').waitFor();
  await page.keyboard.type('晨');
  await press('Escape');
  // Typed without a click: the cursor has to be back in the first dialog by itself. The field must
  // hold just these digits, without the character typed above.
  await page.keyboard.type('6999');
  expect(await page.locator('input:focus').inputValue()).toBe('6999');
  await press('Escape');
});

test('the key for the payment first enters what is typed, and goes on; an amount typed before it pays nothing', async () => {
  const { page } = till;
  const pay = page.locator('#submit_results_money');
  // Slow enough to be told from a scanner, whose strokes come much closer together.
  const type = (text: string) => page.keyboard.type(text, { delay: 80 });
  const received = () => page.locator('#payReceivedMoney').inputValue();
  // Waits until the payment is gone, so that the next keys don't fall into it.
  const leave = async () => {
    await press('Escape');
    await pay.waitFor({ state: 'detached' });
  };
  await type(apple);
  // One key does two things: the typed code becomes a line, then the payment opens, and the 20
  // lands in the amount received.
  await press('F8');
  await type('20');
  expect([await cart(), await received()]).toEqual([['红富士苹果（一级） ×1'], '20']);
  await leave();
  await press('F4');
  await type('13900000001');
  await press('F8');
  await type('50');
  expect([await page.locator('aside').getByText('陈静').count(), await received()]).toEqual([1, '50']);
  await leave();
  // A part of one article's name.
  await type('550');
  // 550 finds the water by its name and sells it, but as it could also be an amount of money, the
  // payment must stay closed.
  await press('F8');
  await expect.poll(cart).toEqual(['红富士苹果（一级） ×1', '晨溪饮用天然水550ml ×1']);
  // Time for a payment that opened late to show itself; a count taken at once would prove little.
  await page.waitForTimeout(300);
  expect(await pay.count()).toBe(0);
  // The member is taken off again.
  await press('F4', 'Enter');
});

test('the sale with its guide outlives another screen', async () => {
  const { page } = till;
  await scan(water, apple);
  await press('F3');
  await page.keyboard.type('2002');
  await press('Enter');
  await expect.poll(() => page.getByLabel('导购').inputValue()).toBe('[2002]周强');
  const before = await cart();
  // Only the part behind # changes, so the page isn't loaded anew between the two screens.
  await page.evaluate(() => location.assign('#/login'));
  await page.getByLabel('账号').waitFor();
  await page.evaluate(() => location.assign('#/collect/index'));
  await expect.poll(cart).toEqual(before);
  expect(await page.getByLabel('导购').inputValue()).toBe('[2002]周强');
  await scan(milkTea);
  await expect.poll(cart).toEqual([...before, '晨溪茉莉花茶500ml ×1']);
});

test('a scanner that types characters by their numbers sells like any other', async () => {
  const { page } = till;
  const keyboard = await page.context().newCDPSession(page);
  // The protocol takes times in seconds, so the strokes lie 1 ms apart however long sending them
  // takes.
  const strike = (stroke: object, place: number) =>
    keyboard.send('Input.dispatchKeyEvent', {
      ...(stroke as { type: 'char' }),
      timestamp: began + place / 1000,
    });
  // What Windows sends for such a scanner: the character comes when Alt is let go.
  const alt = { key: 'Alt', code: 'AltLeft', location: 1 };
  // Modifier 1 is Alt, held down while the digits are struck on the number pad.
  const digit = (key: string) => ({ key, code: `Numpad${key}`, location: 3, isKeypad: true, modifiers: 1 });
  // The character 1 has the number 49 and is struck as Alt with 0, 4, 9, then comes as a `char` of
  // its own: six strokes a character, 24 for the four of the apple's code.
  const strokes = [...apple].flatMap((character): object[] => [
    { type: 'rawKeyDown', ...alt, modifiers: 1 },
    ...[...`0${character.charCodeAt(0)}`].map((key) => ({ type: 'rawKeyDown', ...digit(key) })),
    { type: 'keyUp', ...alt },
    { type: 'char', key: character, text: character },
  ]);
  let began = 0;
  const type = () => {
    began = Date.now() / 1000;
    // All are sent without waiting for each other; the closing Enter belongs to the scan.
    return Promise.all([...strokes, { type: 'keyDown', key: 'Enter', text: '\r' }].map(strike));
  };
  await type();
  await expect.poll(cart).toEqual(['红富士苹果（一级） ×1']);
  await scan('404404404');
  await box().waitFor();
  // Scanned while the box is open: its Enter must not be lost on the box, and the apple has to
  // count once the cashier has closed it.
  await type();
  // The times of the strokes lie ahead of the clock; an Enter so soon would be the scanner's own.
  await page.waitForTimeout(strokes.length + 2 * scanPause);
  await press('Enter');
  await expect.poll(cart).toEqual(['红富士苹果（一级） ×2']);
  await keyboard.detach();
});

test('a page that stands still says so', async () => {
  const { page } = till;
  const screen = await page.context().newCDPSession(page);
  let changes = 0;
  screen.on('Page.screencastFrame', ({ sessionId }) => {
    changes++;
    // The last picture may come as the till closes.
    screen.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await screen.send('Page.startScreencast', { format: 'jpeg' });
  const standing = page.evaluate(() => {
    // An empty loop that holds the page's own thread for four seconds, so nothing the page itself
    // runs can draw.
    for (const from = performance.now(); performance.now() - from < 4000; );
  });
  // What was drawn just before is on its way.
  await new Promise((passed) => setTimeout(passed, 1000));
  // Counted at about 1000 ms, before the worker speaks up after 1500 ms of silence; a picture that
  // arrives later, while the page still stands, is its sign.
  const before = changes;
  await standing;
  expect(changes).toBeGreaterThan(before);
  await screen.detach();
});
