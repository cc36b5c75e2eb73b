/** How long a cashier waits for a scanned line, and whether a burst of scans arrives whole. */
import { load } from './load.mjs';
import {
  medianRow,
  press,
  rounds,
  scan,
  scanInBurst,
  shareRow,
  slowRow,
  timeScan,
  timeTo,
} from './timing.mjs';

const goodsInStore = 50_000;
const scansMeasured = rounds(60);
const membersMeasured = rounds(20);
const releasesMeasured = rounds(10);
const couponsMeasured = rounds(20);
/** The coupon of the member who is served last: it fits any goods, and stands first in his list. */
const coupon = '20260101000000000006';
/** In a full cart. */
const manyLines = rounds(100, 20);
const scansInBurst = rounds(200);

const cartOnScreen = () =>
  [...document.querySelectorAll('.row')].map((row) => ({
    code: row.querySelector('.code').firstChild.textContent.trim(),
    units: Number(row.querySelector('.count').textContent),
  }));

/** The first login registers the till. */
export async function logIn(page, loginName = '1001') {
  await page.locator('input:not([type=password])').fill(loginName);
  await page.locator('input[type=password]').fill('123456');
  await page.keyboard.press('Enter');
  const next = await page.waitForSelector('::-p-text(立即注册), .scan');
  if (await next.evaluate((element) => element.matches('.scan'))) return;
  await next.click();
  await page.waitForSelector('.scan');
}

/** Rows for the table: what was measured, and the figure. The page shows the login form of a fresh till. */
export async function cashierScreenRows(page, dataFolder) {
  const { addManyGoods, manyGoodsBarCode } = await load('src/backend/store/testing/many-goods.ts');
  await logIn(page);
  addManyGoods(dataFolder, goodsInStore);

  const code = (place) => manyGoodsBarCode((place * 241) % goodsInStore);
  async function fillCart(lines) {
    const present = (await page.evaluate(cartOnScreen)).length;
    for (let place = present; place < lines; place++) await scan(page, code(place));
  }
  async function timesWith(lines, what = 'Scan to painted line') {
    await fillCart(lines);
    const times = [];
    for (let count = 0; count < scansMeasured; count++) {
      times.push(await timeScan(page, code((count * 7) % lines)));
    }
    return [medianRow(`${what}, ${lines} lines`, times), slowRow(`${what}, ${lines} lines`, times)];
  }
  async function memberTimeWith(lines) {
    await fillCart(lines);
    const times = [];
    for (let count = 0; count < membersMeasured; count++) {
      await page.keyboard.press('F4');
      await page.waitForSelector('.about', { hidden: true });
      // The picture that first shows the member has his prices too.
      times.push(await timeScan(page, `1390000000${1 + ((membersMeasured - count) % 2)}`, '.about'));
    }
    return medianRow(`Member to his painted prices, ${lines} lines`, times);
  }
  async function couponTimeWith(lines) {
    await fillCart(lines);
    const line = `.row:nth-child(${lines + 1})`;
    const times = [];
    for (let count = 0; count < couponsMeasured; count++) {
      times.push(await timeScan(page, coupon, line));
      await press(page, 'Control', 'F9');
      await (await page.waitForSelector('#memberTicketModal ::-p-text(取消使用)')).click();
      await page.waitForSelector(line, { hidden: true });
      await page.keyboard.press('Escape');
      await page.waitForSelector('#memberTicketModal', { hidden: true });
    }
    return medianRow(`Coupon to the painted total, ${lines} lines`, times);
  }
  /** One more unit of goods in a promotion: the promotion is let go, and every line is priced anew. */
  async function releaseTimeWith(lines) {
    await fillCart(lines);
    const times = [];
    for (let count = 0; count < releasesMeasured; count++) {
      await page.keyboard.press('F9');
      await page.waitForSelector('#sales_promotion_box li');
      await page.keyboard.press('Space');
      await page.waitForSelector('#sales_promotion_box .off');
      await page.keyboard.press('Enter');
      await page.waitForSelector(`.row:nth-child(${lines + 1})`);
      await page.keyboard.press('ArrowRight');
      await page.waitForSelector('::-p-text(变更数量)');
      times.push(await timeTo(page, 'Enter', `.row:nth-child(${lines}):last-child`));
    }
    return medianRow(`Release to the painted prices, ${lines} lines`, times);
  }
  const rows = [
    ...(await timesWith(10)),
    await memberTimeWith(20),
    ...(await timesWith(manyLines, 'Scan for a member')),
    await memberTimeWith(manyLines),
    await couponTimeWith(manyLines),
    await releaseTimeWith(manyLines),
  ];
  await page.keyboard.press('F4');
  rows.push(...(await timesWith(manyLines)));

  await page.reload();
  await logIn(page);
  const codes = Array.from({ length: scansInBurst }, (_, place) => code(place));
  await scanInBurst(page, codes);
  const cart = await page.evaluate(cartOnScreen);
  const arrived = codes.filter((text, place) => cart[place]?.code === text && cart[place].units === 1).length;
  rows.push(shareRow(`${scansInBurst} codes at 20 a second, in their places`, arrived, cart.length));
  return rows;
}
