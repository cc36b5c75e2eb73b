/*
 * Switches one till between goods, services, gift cards and orders paid ahead, and checks that
 * each way of selling keeps its own cart and customer. Goods that wait are kept while something
 * else is sold, and are there again on return. The tests run in order on the same till: the last
 * one begins in the payment dialog that the one before it leaves open. What the customer sees is
 * read from localStorage through onDisplay, beside the cart and total on the cashier's own screen.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;
beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page, '9001');
});
afterAll(() => till?.close());

/**
 * Each way of selling is a region of the page with its own name, so waiting for the region tells
 * that the switch is done.
 */
const heading = (name: string) => till.page.getByRole('region', { name });
const total = () => till.page.locator('aside output').innerText();
const names = () => till.page.locator('.row .name').allInnerTexts();
/**
 * Reads what is stored for the customer's display: the names of the goods and the total, turned
 * from ten-thousandths into yuan, so 5200000 gives 520.
 */
const onDisplay = () =>
  till.page.evaluate(() => {
    const { goodsalelist, totalPrice } = JSON.parse(localStorage.getItem('base_current_data')!);
    return [goodsalelist.map(({ goodsName }: { goodsName: string }) => goodsName), totalPrice / 10000];
  });

/**
 * Returns once the name is shown, so that the scans and prices that follow belong to this
 * customer.
 */
async function serve(mobile: string, name: string) {
  const { page } = till;
  await till.press('F4');
  await page.keyboard.type(mobile, { delay: 70 });
  await till.press('Enter');
  await page.locator('aside').getByText(name).waitFor();
}

/** In cash, without a slip. */
async function pay() {
  const { page } = till;
  await till.press('F8');
  await page.locator('#submit_results_money').waitFor();
  await till.press('F12');
  await till.press('Enter');
  await page.getByText('收款成功').waitFor();
  // The message has to go as well. Otherwise the wait in the next payment could be satisfied by
  // this one.
  await page.getByText('收款成功').waitFor({ state: 'detached' });
}

test('a service and two gift cards are sold to another customer, then the goods that wait to the first', async () => {
  const { page, scan } = till;
  await serve('13900000001', '陈静');
  await scan('6999010100012', '1184');
  await page.getByText('共 2 件').waitFor();
  // Remembered to compare with the total after two other sales were made in between.
  const goods = await total();

  await till.press('Shift+F3');
  await heading('服务销售').getByText('商品 2 件已保留（陈静）').waitFor();
  // Goods picked now would join a cart that nobody sees.
  await till.press('F7');
  await page.getByText('请先返回商品销售，再查询商品').waitFor();
  await till.press('Enter');
  await serve('13900000002', '刘洋');
  await page.getByPlaceholder('输入服务名称或编号').fill('抚触');
  // A double press doesn't open the list of all services over the one just found.
  await till.pressTwice('Enter');
  await expect.poll(names).toEqual(['婴儿抚触十次卡']);
  await expect.poll(onDisplay).toEqual([['婴儿抚触十次卡'], 520]);
  await pay();
  // The next customer wants a single use, and leaves it for later: no other sale opens its write-off.
  await page.getByPlaceholder('输入服务名称或编号').fill('FW001');
  await till.pressTwice('Enter');
  await expect.poll(names).toEqual(['洗衣服务单次卡']);

  await till.press('Shift+F4');
  await heading('礼金卡销售').waitFor();
  // The last code is the second number of the first card.
  await scan('70000101', '70000102', '880070000101');
  await page.getByText('该卡已添加，请勿重复添加！').last().waitFor();
  await till.press('Enter');
  // Three codes were scanned, but two belong to one card, so two rows remain.
  expect(await names()).toHaveLength(2);
  await pay();

  await till.press('Shift+F5');
  await page.locator('aside').getByText('陈静').waitFor();
  // The first customer, his two goods and their total are as he left them.
  expect([await names(), await total()]).toEqual([['晨溪饮用天然水550ml', '红富士苹果（一级）'], goods]);
  await pay();
  await scan('1184');
  // The new cart holds just this scan: the goods that were kept and then paid don't come back.
  await expect.poll(names).toEqual(['红富士苹果（一级）']);
  await pay();
});

/** Opens an order as the list of orders does. */
async function fetchOrder(id: string) {
  const { page } = till;
  // The id is stored before the address changes, so it is there when the screen for the order
  // opens.
  await page.evaluate((order) => {
    localStorage.setItem('preGoodsSalesId', order);
    location.hash = '#/demand/index';
  }, id);
  // Once the field for goods is gone, the ordinary sale has left the screen, and Escape can no
  // longer reach it.
  await page.getByPlaceholder('扫描或输入商品条码').waitFor({ state: 'detached' });
  await till.press('Escape');
}

test('who fetches his order may show his card; what he has paid too much for it goes back to him', async () => {
  const { page } = till;
  await fetchOrder('YSD0002');
  await page.getByLabel('应退').getByText('56.00').waitFor();
  await till.press('F4');
  await page.keyboard.type('13900000001', { delay: 70 });
  // The order's customer is still there, and so is what he gets.
  await till.press('Enter');
  await page.getByText('正在查询会员').waitFor({ state: 'detached' });
  // F1 chooses cash for the refund, and Enter pays out the 56.00.
  await till.press('F8', 'F1', 'Enter');
  await page.getByText('退款成功').waitFor();
  // The text is looked up by its label and read from the element around it, where the way of
  // payment and the sum stand.
  await expect
    .poll(() => page.getByText('上一单').locator('..').innerText())
    .toMatch(/退款（现金）\s+56\.00/);
  // No printer is connected.
  await page.getByText('小票没有打印好').waitFor();
});

test('goods ordered ahead are paid in part, and their rest when they are fetched', async () => {
  const { page, scan } = till;
  await till.press('Control+End');
  await page.getByText('新品奶粉预售').waitFor();
  await till.press('ArrowDown');
  await till.press('Enter');
  await heading('商品预售').waitFor();
  await serve('13900000002', '刘洋');
  await scan('6999030100016');
  await page.getByText('共 1 件').waitFor();
  await till.press('F8');
  await page.locator('#submit_results_money').waitFor();
  await till.press('F12');
  // A part in cash first; after F2 the scanned code pays the other part.
  await page.keyboard.type('50', { delay: 70 });
  await till.press('F2');
  await scan('130000000000000000');
  await page.getByText('收款成功').waitFor();
  await page.getByText('尾款').waitFor();
  await heading('商品预售').waitFor({ state: 'detached' });

  await fetchOrder('YSD0001');
  await heading('预售出单').getByText('已付 100.00').waitFor();
  // 100.00 of 218.00 is paid already, so the display and the payment both ask for 118.00.
  await expect.poll(onDisplay).toEqual([['暖阳贝贝婴儿奶粉1段800g'], 118]);
  await till.press('F8');
  await expect.poll(() => page.locator('#payDue').innerText()).toBe('118.00');
});

test('goods scanned while the screen asks whether it may sell something else aren’t lost between the two', async () => {
  const { page, scan } = till;
  // The payment from the test before is still open, and the switch can't be asked for until it is
  // closed.
  await till.press('Escape');
  await page.locator('#submit_results_money').waitFor({ state: 'detached' });
  await till.press('Shift+F5');
  await page.getByText('以后可以重新出单').waitFor();
  // Enter alone would keep the order on the screen; the arrow moves to the answer that leaves it.
  await till.press('ArrowRight', 'Enter');
  await heading('预售出单').waitFor({ state: 'detached' });
  await serve('13900000002', '刘洋');
  await scan('1184', '20260101000000000006');
  await page.getByText('用券').waitFor();
  await till.press('Shift+F3');
  await page.getByText('切换到服务功能').waitFor();
  await scan('6999010100012');
  await till.press('Enter');
  // The scan made over the question is handled after the switch. It is searched among the
  // services, where a bottle of water isn't found, and the one kept item stays one.
  await page.getByText('没有查找到数据：6999010100012').last().waitFor();
  await till.press('Enter');
  await heading('服务销售').getByText('商品 1 件已保留（刘洋）').waitFor();
});
