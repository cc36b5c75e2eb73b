/*
 * Handles online orders from the scan of their code to the hand-out, the courier and the return,
 * and checks that neither stock nor guide nor cart gets mixed up between customers. Each test
 * opens an order by its code, chooses a guide where one is needed and waits for the state shown on
 * the document. Stock is read from the database before and after. The tests share one till, so
 * later ones start from the screen and the orders that earlier ones left.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, readCart, serveTillWithPaper } from './served-till';

let till: Awaited<ReturnType<typeof serveTillWithPaper>>;
beforeAll(async () => {
  till = await serveTillWithPaper();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

const TISSUES = '6999020100019';
const MILK = '6999010100043';

/** The stock of the order's goods, by their barcodes. */
function onShelf(): number[] {
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  const stock = db
    .prepare(`select quantity from goods where barCode in ('${MILK}', '${TISSUES}') order by barCode`)
    .pluck()
    .all();
  db.close();
  return stock as number[];
}

test('by scanner and keyboard an online order is ticked, stocked up, fetched with its code and partly given back', async () => {
  const { page, press, scan } = till;
  // Exact, since a message may be part of a longer text elsewhere on the page.
  const told = (text: string) => page.getByText(text, { exact: true }).waitFor();
  const state = (name: string) => page.locator('.document header').getByText(name, { exact: true }).waitFor();
  const [milk, tissues] = onShelf() as [number, number];
  await scan(MILK);
  await page.getByText('共 1 件').waitFor();
  // The ordinary cart is remembered here and compared at the very end: an online order must not
  // change it.
  const cart = await readCart(page);

  await press('Alt+o');
  await page.getByPlaceholder('扫描取货码').waitFor();
  // The order has two packs of tissues, so the third scan is one too many and is refused.
  await scan('90010002', TISSUES, TISSUES, TISSUES);
  await told('提货数量不能大于待取/退货数');
  await press('Enter');
  await scan('1184');
  await told('该商品不在取货商品列表中！');
  // The same key leads back to the list, where the guide can be taken off.
  await press('Enter', 'F3');
  await page.locator('#guide_search').waitFor();
  // Enter without a search takes the guide at hand. F3 pressed twice afterwards opens the list and
  // takes her off again.
  await press('Enter');
  await page.getByText('导购：2001 孙丽').waitFor();
  await press('F3');
  await page.locator('#guide_search').waitFor();
  await press('F3');
  await page.getByText('导购：未选择').waitFor();
  // Without him nothing is stocked up; once he is chosen, it goes on.
  await press('F10');
  await told('请选择导购');
  await press('Enter');
  await page.locator('#guide_search').waitFor();
  await page.keyboard.type('2001', { delay: 70 });
  await press('Enter');
  await state('已备货');
  // Setting goods aside doesn't touch the stock; that happens at the hand-out.
  expect(onShelf()).toEqual([milk, tissues]);

  await press('F8');
  await page.locator('#check_pick_code').waitFor();
  // The code of another order must be refused, and the field must be ready for the right one
  // straight away.
  await scan('90010003');
  await told('输入的提货码错误!');
  await scan('90010002');
  await state('已取货');
  // Six units of milk and two packs of tissues have left with the customer.
  expect(onShelf()).toEqual([milk - 6, tissues - 2]);

  // Of three goods only one unit of milk comes back.
  await press('F11');
  await page.getByLabel('禾田五常大米5kg 本次退货').fill('0');
  await page.getByLabel('晨溪纯牛奶250ml 本次退货').fill('1');
  await page.getByLabel('云朵抽纸3层100抽 本次退货').fill('0');
  await press('F3');
  await page.locator('#guide_search').waitFor();
  await page.keyboard.type('2002', { delay: 70 });
  await press('Enter');
  await page.getByText('退货导购：2002 周强').waitFor();
  expect(await page.locator('#orderRefund').textContent()).toBe('3.50');
  await press('Enter');
  await told('退货成功');
  // One milk is back, so five of the six are gone; the refund was 3.50 for that one.
  expect(onShelf()).toEqual([milk - 5, tissues - 2]);

  await press('F9');
  // The slip of the hand-out comes first and its reprint, marked as such, behind it.
  await expect
    .poll(till.readPaper)
    .toMatch(/O2O取货小票.*取货单：TWS0002.*导购：2001.*O2O取货小票.*重打印小票/s);
  await press('Escape', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  expect(await readCart(page)).toEqual(cart);
});

test('a waybill is scanned while the cursor is still on its courier, and a second scan replaces it', async () => {
  const { page, press, scan } = till;
  await press('Alt+o');
  await page.getByPlaceholder('扫描取货码').waitFor();
  await scan('90010003');
  await page.getByText('导购：未选择').waitFor();
  await press('F3');
  await page.locator('#guide_search').waitFor();
  await page.keyboard.type('2001', { delay: 70 });
  await press('Enter');
  await page.getByText('导购：2001 孙丽').waitFor();
  await press('Control+F3');
  // Waits for the cursor itself and not just for the field, because the arrow key must choose the
  // courier.
  await page.getByLabel('快递公司').and(page.locator(':focus')).waitFor();
  await press('ArrowDown');
  for (const waybill of ['AJ123456', 'AJ654321']) {
    await scan(waybill);
    // Each scan stands alone in the field: the second number isn't appended to the first.
    expect(await page.getByLabel('快递单号').inputValue()).toBe(waybill);
  }
  await press('Enter');
  await expect.poll(till.readPaper).toMatch(/配送小票.*AJ654321/s);
});

test('the guide of an order that had no answer is not the next customer’s', async () => {
  const { page, press, scan } = till;
  await press('Alt+o');
  await page.getByPlaceholder('扫描取货码').waitFor();
  await scan('90010006');
  // The slip of the order before comes out while that one still stands here.
  await page.getByText('导购：未选择').waitFor();
  await press('F3');
  await page.locator('#guide_search').waitFor();
  await page.keyboard.type('2001', { delay: 70 });
  await press('Enter');
  await page.getByText('导购：2001 孙丽').waitFor();
  // Requests to the backend that submit this order are cut off, and others pass, so the page sees
  // a lost answer while the till goes on working.
  await page.route(/\/backend$/, (route) =>
    route.request().postData()?.includes('submitPreSales') ? route.abort() : route.continue(),
  );
  await press('F10');
  await page.getByText('没有收到答复，请勿重复办理').waitFor();
  // Without this the next orders would be cut off too.
  await page.unroute(/\/backend$/);
  await press('Enter');
  // For the same order the guide stays chosen, so the cashier needn't ask again; with the next
  // order she is gone.
  await page.getByText('导购：2001 孙丽').waitFor();
  await scan('90010001');
  await page.getByText('导购：未选择').waitFor();
});

test('one Enter too many behind its code hands no order out, and after the hand-out the next customer is served', async () => {
  const { page, press, scan } = till;
  // Opens the pick-up window and scans a code there. It doesn't wait for the order, so the caller
  // has to.
  const find = async (code: string) => {
    await press('Shift+F9');
    await page.locator('#get_oto_goods').waitFor();
    await scan(code);
  };
  await press('Escape', 'Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  await find('90010004');
  await page.getByText('待取货').waitFor();
  // As late as a hand that doubts the first.
  await page.waitForTimeout(400);
  await press('Enter');
  // Goods scanned over an open order are turned away with a message, and the order still waits to
  // be picked up.
  await scan(MILK);
  await page.getByText(`没有录入 ${MILK}`).waitFor();
  expect(await page.getByText('待取货').count()).toBe(1);
  // F8 is the key that hands out, unlike the stray Enter above.
  await press('F8');
  await page.getByText('已取货').waitFor();
  await find('90010007');
  await page.getByText('线上订单取货 WS0007').waitFor();
  // With the next order called up, scanned goods land in the cart again.
  await scan(TISSUES);
  await page.locator('.cart').getByText('云朵抽纸3层100抽').waitFor();
});
