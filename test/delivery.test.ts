/*
 * Takes sales through home delivery, chosen during payment or added to finished sales, and checks
 * the amount due and the slips that come out of a simulated print system. The tests share one till
 * and one pile of print jobs and run in order. Most begin with openPayment, which leaves the same
 * two goods for 58.20 in the open payment, so the amounts can be worked out from there: freight is
 * added, a coupon taken off. Several steps press a key twice to make sure that the second press
 * doesn't act on the window behind.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { doublePress } from '@/core/screen/double-press';
import { readPaper } from '@/printing/testing/paper';
import { openPrintSystem } from './print-system';
import { logIn, type ServedTill, serveTill } from './served-till';

/**
 * Opened before the till is served, because the till is given the path of this system's print
 * command when it starts.
 */
const printers = openPrintSystem();
let till: ServedTill;

beforeAll(async () => {
  till = await serveTill(undefined, { TILL_LP: printers.lp });
  await logIn(till.page);
}, 120_000);
afterAll(async () => {
  // The till goes first, as it may use the print system for as long as it runs.
  await till?.close();
  printers.close();
});

/**
 * All jobs are read anew on each call, which lets the tests poll until a slip has arrived. Each
 * slip is a list of its lines at a width of 32.
 */
const slips = () => printers.jobs().map((job) => readPaper(job, 32).lines);
const dialog = (name: string) => till.page.locator(`#${name}`);

/** Rice and tissues for Liu Yang, 58.20 yuan, up to the open payment. */
async function openPayment(): Promise<void> {
  const { page, press, scan } = till;
  await scan('6999010300016', '6999020100019');
  await page.getByText('共 2 件').waitFor();
  await press('F4');
  await page.keyboard.type('13900000002', { delay: 70 });
  await press('Enter');
  await page.getByText('58.20').first().waitFor();
  await press('F8');
  await dialog('submit_results_money').waitFor();
}

const due = () => dialog('payDue').innerText();

test('a sale goes to another address with a coupon, is paid by phone, and its slips say where to', async () => {
  const { page, press, scan } = till;
  await openPayment();
  await press('Control+9');
  // The goods for 58.20 and a freight of 6.00.
  await expect.poll(due).toBe('64.20');
  await press('Control+7');
  await dialog('send_home_model').waitFor();
  await press('ArrowDown', 'F4');
  // Nobody brings goods to the first address: everything stays as it was.
  await dialog('souvenir_edit').getByText('周敏').waitFor();
  await press('Enter');
  await page.getByText('该地区暂不支持送货上门').waitFor();
  await press('Enter', 'ArrowDown', 'Enter');
  await dialog('souvenir_edit').waitFor({ state: 'detached' });
  await press('Enter');
  // The other address costs more to reach: 58.20 and a freight of 15.00. The coupon then takes off
  // 3.00, which leaves 70.20.
  await expect.poll(due).toBe('73.20');
  await press('Control+8');
  await dialog('member_freight_ticket_box').getByText('运费抵3元券').waitFor();
  await press('ArrowDown', 'Space');
  await expect.poll(due).toBe('70.20');
  await press('Escape', 'F2');
  await dialog('authcode').waitFor();
  await scan('130000000000000000');
  await dialog('submit_results_money').waitFor({ state: 'detached' });
  // The step to the parent element takes in the label of the last sale together with its amounts.
  expect(await page.getByText('上一单').locator('..').innerText()).toMatch(/应收\s+70\.20/);

  await expect.poll(slips, { timeout: 15_000 }).toHaveLength(2);
  // The slip is found by a line that equals the text exactly. Its lines are then joined, because a
  // long address is broken over several of them and couldn't be found in any single one.
  const slipWith = (text: string) =>
    slips()
      .find((slip) => slip.includes(text))
      ?.join('');
  const address = '上海市上海市浦东新区张杨路500弄6号101室';
  expect(slipWith('应收：70.20')).toContain(address);
  expect(slipWith('配送方式：门店配送')).toContain(`收货人：刘建国电话：13700000021地址：${address}`);
  await press('Control+ArrowDown');
  // Here a part of a line is enough to find the slip, unlike in slipWith.
  const reprint = () => slips().find((slip) => slip.some((line) => line.includes('重打印小票')));
  await expect.poll(() => reprint()?.join('') ?? '').toMatch(/送货时间：.*\d\d:00/);
});

test('a double press on the delivery form pays nothing, and whoever leaves it has changed nothing', async () => {
  const { page, press, scan } = till;
  await openPayment();
  await press('Control+9');
  await expect.poll(due).toBe('64.20');
  const form = dialog('send_home_model');
  // Opens the delivery form, types in a new address and confirms it with a double press. Freight
  // within the district is free, so the due falls from 64.20 to 58.20. The second Enter must not
  // confirm the form as well, so the form has to be still there after the wait.
  const chooseOwnDistrict = async () => {
    await press('Control+7', 'F4', 'F2');
    await page.locator('[name=detailSendAddress]').waitFor();
    // The shop's district isn't filled in: a wrong guess would give the freight away.
    await press('ArrowDown', 'Enter');
    await page.keyboard.type('Lu 1', { delay: 70 });
    await till.pressTwice('Enter');
    await expect.poll(due).toBe('58.20');
    await page.waitForTimeout(2 * doublePress);
    expect(await form.isVisible()).toBe(true);
  };
  await chooseOwnDistrict();
  await till.pressTwice('Escape');
  await form.waitFor({ state: 'detached' });
  // The freight from before the form is back. Reading it also shows that the payment is still
  // open: the second Escape didn't close that too.
  expect(await due()).toBe('64.20');
  await chooseOwnDistrict();
  await press('ArrowDown');
  // The first press accepts the form, and the second reaches the payment, where it must not pay.
  // The due is read again below, which needs the payment to be still open.
  await till.pressTwice('Enter');
  await form.waitFor({ state: 'detached' });
  // The delivery is free, so no coupon is used up.
  await press('Control+8');
  // Absence can't be waited for, so the coupon window gets some time to open before it is counted.
  await page.waitForTimeout(2 * doublePress);
  expect(await dialog('member_freight_ticket_box').count()).toBe(0);
  expect(await due()).toBe('58.20');
  // One more thing: the delivery is agreed on anew, to the address that was typed.
  await press('Escape');
  await scan('1184');
  await page.getByText('共 3 件').waitFor();
  await press('F8');
  await page.getByText('送货上门需要重新选择').waitFor();
  await press('Enter');
  await dialog('submit_results_money').getByText('Lu 1').waitFor();
  // The same key takes the delivery back, once somebody can have read it.
  await page.waitForTimeout(2 * doublePress);
  await press('Control+9', 'F12', 'Enter');
  await dialog('submit_results_money').waitFor({ state: 'detached' });
});

test('a finished sale is sent home, its delivery changed, and given up', async () => {
  const { page, press, scan, type } = till;
  await openPayment();
  await press('F12', 'Enter');
  await dialog('submit_results_money').waitFor({ state: 'detached' });
  await press('Control+d');
  await page.getByText('转为送货上门').waitFor();
  await press('Control+F5');
  await dialog('send_home_model').waitFor();
  // Without a delivery time the form refuses. ArrowDown picks one, and the next Enter goes
  // through.
  await press('Enter');
  await page.getByText('请先选择送货时间').waitFor();
  await press('Enter', 'ArrowDown', 'Enter');
  await page.getByText('转为送货上门订单成功！').waitFor();
  await press('Enter', 'Control+F7');
  const split = dialog('change_delivery_money');
  await split.getByText('门店配送 2').waitFor();
  // Enter takes a number, and the next one belongs to the next goods.
  await type('0');
  await press('Enter');
  await split.getByText('门店配送 1').waitFor();
  await split.getByLabel('抽纸3层100抽配送数量').waitFor();
  // Goods scanned here aren't taken for a quantity, nor kept for the cart.
  await scan('6999010300016');
  await page.getByText('没有录入 6999010300016').waitFor();
  await press('F8');
  await page.getByText('是否确定修改配送信息？').waitFor();
  await press('Enter');
  await page.getByText('修改配置信息成功！').waitFor();
  await press('Enter', 'Control+F8');
  await page.getByText('确定取消送货上门？').waitFor();
  await press('ArrowRight', 'Enter');
  await page.getByText('消送货上门成功！').waitFor();
  await press('Enter');
  // The offer to send the sale home is back, so giving up the delivery has returned the sale to
  // its earlier state.
  await page.getByText('转为送货上门').waitFor();
});

test('finished sales go home together, and their freight is paid by phone', async () => {
  const { page, press, scan } = till;
  await press('Escape');
  for (let sale = 0; sale < 2; sale++) {
    await openPayment();
    await press('F12', 'Enter');
    await dialog('submit_results_money').waitFor({ state: 'detached' });
  }
  // Earlier tests have printed too, so only the slips beyond this number count for the joint
  // delivery.
  const before = slips().length;
  // The cashier may not: the manager lends his right.
  await press('Control+b');
  await page.getByLabel('账号').fill('9001');
  await page.getByRole('textbox', { name: '密码' }).fill('123456');
  await press('Enter');
  await page.getByText(/共 \d+ 张/).waitFor();
  // F2 ticks all sales that the list shows.
  const newest = await page.getByRole('heading', { name: '销售单' }).innerText();
  // The heading holds words as well as the number; only its digits are typed into the search.
  await page.keyboard.type(newest.replace(/\D/g, ''), { delay: 70 });
  await press('F7');
  await page.getByText('共 1 张').waitFor();
  await press('F2');
  await page.getByText('转为送货上门（1张）').waitFor();
  await press('F2', 'Escape');
  // Text typed last is looked for first: nothing is made yet of the sales that are ticked.
  await press('Space');
  await page.getByPlaceholder('会员手机').fill('139');
  await press('Control+F5');
  await page.getByText('请先选择销售单').waitFor();
  await press('Enter', 'Space', 'ArrowDown', 'Space');
  // A typed number is looked for, too: the ticked sales stay ticked, and nothing is made of them yet.
  const chosen = await page.getByRole('heading', { name: '销售单' }).innerText();
  await page.getByPlaceholder('扫描或输入单号').fill(chosen.split(' ')[1]!);
  await press('Enter');
  expect(await dialog('send_home_model').count()).toBe(0);
  await press('Escape', 'Enter');
  // The pattern asks for two sale numbers, so both ticked sales have come along to the form.
  await dialog('send_home_model')
    .getByText(/销售单 \d+、\d+，共 \d+ 件/)
    .waitFor();
  await press('ArrowDown', 'Enter');
  // The goods are already paid, so only the freight is due, and it is 6.00 once rather than for
  // each of the two sales.
  await expect.poll(due).toBe('6.00');
  await press('F2');
  await scan('130000000000000000');
  await dialog('submit_results_money').waitFor({ state: 'detached' });

  await expect.poll(() => slips().length - before, { timeout: 15_000 }).toBe(2);
  // The joint bill lists the freight a single time, but the rice twice, once for each sale.
  const [bill] = slips().filter((slip) => slip.some((line) => line.includes('送货上门提取单')));
  expect(bill).toEqual(expect.arrayContaining(['应收：6.00', '微信支付：6.00', '收货人：刘洋']));
  expect(bill!.filter((line) => line.startsWith('运费'))).toHaveLength(1);
  expect(bill!.filter((line) => line.includes('禾田五常大米'))).toHaveLength(2);
});
