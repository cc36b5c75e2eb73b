/*
 * Pays sales in the till's payment dialog with a member's stored money, gift cards, points, cash
 * and receipts of a fixed QR code, and compares the stored payments with what was entered. One
 * till is served for the whole run with the proofs switched on, so the sales of earlier tests stay
 * in its database. A test gets to the dialog through openPayment, works it mostly by keys, and
 * takes the dialog's disappearance as the sign that the sale is made. Then payLines reads the
 * newest sale from the till's own database.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Db, openSqlite } from '@/backend/store/sqlite.mjs';
import { logIn, type ServedTill, serveTill, shopWith } from './served-till';

let till: ServedTill;

/**
 * In this shop a member proves himself before he pays with his money, by his password where nothing else is chosen.
 * Most customers bring gift cards.
 */
const proofs = {
  posPayTypeDefault: 'card_pay',
  defaultCheckWay: '3',
  memberPayCheckPwd: 'true',
  memberPayCheckSms: 'true',
  pointPayQryByPwd: 'true',
  staticCodePayQryByPwd: 'true',
  posMemberUseReconfirm: 'pointPay,staticCodePay',
};

beforeAll(async () => {
  till = await serveTill(shopWith(proofs));
  await logIn(till.page);
}, 120_000);
// If the start failed, till is still undefined; without the question mark a second error would
// follow the first.
afterAll(() => till?.close());

const press = (...keys: string[]) => till.press(...keys);
/** By hand: slower than any scanner. */
const type = (text: string) => till.page.keyboard.type(text, { delay: 70 });
const dialog = () => till.page.locator('#submit_results_money');
const missing = () => dialog().locator('#payChange');
const field = (name: string) => till.page.getByLabel(name, { exact: true });
const password = () => dialog().getByLabel('会员密码');

/**
 * Fills the cart, serves the member and opens the dialog. The waits keep the order: F8 comes after
 * the member is shown, so that the dialog opens for him, and F12 after the dialog is there to
 * receive it.
 */
async function openPayment(...codes: string[]): Promise<void> {
  await till.scan(...codes);
  await press('F4');
  await type('13900000013');
  await press('Enter');
  await till.page.locator('.about').getByText('韩雪').waitFor();
  await press('F8');
  await dialog().waitFor();
  // This machine may have no printer.
  await press('F12');
}

/**
 * Opens the file anew for each question, so it sees what the till has written by then, and closes
 * it even when the query throws.
 */
const read = <T>(query: (db: Db) => T): T => {
  const db = openSqlite(join(till.folder, 'store.db'), { readOnly: true });
  try {
    return query(db);
  } finally {
    db.close();
  }
};
/**
 * With raw() a row is an array and compares directly with a pair. Money is stored in
 * ten-thousandths: 513800 is 51.38. The rowid keeps the lines in the order of their writing.
 */
const payLines = () =>
  read((db) =>
    db
      .prepare(
        'select payWay, payMoney from payLine where salesNo = (select max(salesNo) from sale) order by rowid',
      )
      .raw()
      .all(),
  );

test('by keys alone: a book, a gift card, points and cash pay one sale', async () => {
  await openPayment('1184', '6999020300020', '6999030100016');
  await press('F5');
  await password().waitFor();
  // A book chosen by mouse wants the proof first.
  await field('会员卡支付').click();
  await type('123456');
  // The books could pay for all of it, but nobody has seen that yet.
  await till.pressTwice('Enter');
  // The whole sum is offered, and the second Enter hasn't closed the sale with it.
  await expect.poll(() => field('会员卡支付金额').inputValue()).toBe('254.38');
  await type('100');
  await press('F6');
  await type('70000001');
  await press('Enter');
  await expect.poll(() => field('70000001支付').inputValue()).toBe('100.00');
  // Points want a proof of their own here.
  await press('Control+F1');
  await password().waitFor();
  await type('123456');
  await press('Enter');
  await password().waitFor({ state: 'detached' });
  await type('300');
  await press('Enter');
  // 254.38 less 100.00 from the books, 100.00 from the gift card and 3.00 for the 300 points.
  await expect.poll(() => missing().innerText()).toBe('51.38');
  await press('F1');
  await type('60');
  // By now the field shows the change: 60.00 given for 51.38. What is stored as cash further down
  // is the 51.38.
  await expect.poll(() => missing().innerText()).toBe('8.62');
  await press('Enter');
  await dialog().waitFor({ state: 'detached' });
  expect(payLines()).toEqual([
    // The book for the brand, and the one for formula.
    ['memberpay', 329000],
    ['memberpay', 671000],
    ['card_pay', 1000000],
    ['cash', 513800],
    ['pointpay', 30000],
  ]);
});

test('a receipt of the fixed QR code, the second in the list', async () => {
  await openPayment('6999020300020');
  await press('F9');
  await dialog().getByRole('button', { name: '选择收款单' }).click();
  await type('123456');
  await press('Enter');
  await field('SK0001使用金额').waitFor();
  await press('ArrowDown', 'Enter');
  // Without an amount the receipt may be another customer's.
  await till.page.getByText('请选择收款单输入此次下单结算金额').waitFor();
  await press('Enter');
  await type('32.9');
  await press('Enter');
  await field('SK0001使用金额').waitFor({ state: 'detached' });
  // Looked at once more: the keyboard alone is enough.
  await dialog().getByRole('button', { name: '选择收款单' }).click();
  await expect
    .poll(() => field('SK0002使用金额').evaluate((own) => own === document.activeElement))
    .toBe(true);
  await till.page.getByPlaceholder('渠道单号').click();
  const channelNo = read((db) =>
    db.prepare(`select channelOrderNo from staticCodeReceipt where id = 'SK0002'`).pluck().get(),
  );
  await till.scan(String(channelNo));
  await expect.poll(() => field('SK0002使用金额').inputValue()).toBe('');
  await type('32.9');
  await press('Enter');
  await field('SK0002使用金额').waitFor({ state: 'detached' });
  await press('Enter');
  await dialog().waitFor({ state: 'detached' });
  expect(payLines()).toEqual([['static_code_pay', 329000]]);
  // The sale took 32.90 from the receipt, and 171000 means that 17.10 can still be used.
  const left = read((db) =>
    db.prepare(`select surplusSettlementMoney from staticCodeReceipt where id = 'SK0002'`).pluck().get(),
  );
  expect(left).toBe(171000);
});

test('stored value alone is as fast as a banknote; whoever changes his mind pays with a card or in cash', async () => {
  await openPayment('1184');
  await till.scan('70000002');
  await expect.poll(() => field('70000002支付').inputValue()).toBe('3.48');
  await press('F5');
  await expect.poll(() => field('会员卡支付金额').inputValue()).toBe('3.48');
  await press('F1');
  await expect.poll(() => dialog().locator('#payReceivedMoney').inputValue()).toBe('3.48');
  // Back at the member's money, the gift card and the cash tried before must leave no line behind.
  await press('F5', 'Enter');
  await dialog().waitFor({ state: 'detached' });
  expect(payLines()).toEqual([['memberpay', 34800]]);
});
