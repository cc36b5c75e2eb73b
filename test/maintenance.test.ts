/*
 * Two tests of rare work on a till: moving it to another shop, and making a shop's local database
 * anew. Each serves its own till and closes it in finally, so neither sees what the other changed.
 * Results are checked on the screen and, for the move, in the registration file too.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { logIn, serveTill } from './served-till';

test('a till moves to the shop of the cashier who proves himself there, and sells for it', async () => {
  const till = await serveTill();
  const { page, press, scan } = till;
  try {
    await logIn(page);
    await scan('1184');
    await page.getByText('共 1 件').waitFor();
    await page.getByTitle('门店切换').click();
    await page.getByLabel('新门店收银员账号').fill('1101');
    await press('Enter');
    await page.getByText('收银员：1101 对应门店：【1002】春风生活馆西湖店').waitFor();
    await page.getByLabel('新门店收银员密码').fill('123456');
    await press('Enter');
    // With goods in the cart the move is refused even after a correct password, so the cart is
    // emptied and the dialog opened a second time.
    await page.getByText('购物车有商品，请先结算、挂单或清空').waitFor();
    await press('Enter');
    await page.getByRole('button', { name: '取消' }).click();
    await press('F5');
    await page.getByText('共 0 件').waitFor();

    await page.getByTitle('门店切换').click();
    // After the cancel the password is gone, while the account is still there: only the password
    // is filled in again.
    expect(await page.getByLabel('新门店收银员密码').inputValue()).toBe('');
    await page.getByLabel('新门店收银员密码').fill('123456');
    await press('Enter');
    await page.getByText('【1001】春风生活馆人民路店').waitFor();
    await press('ArrowRight', 'Enter');
    await page.getByText('POS机器门店切换成功').waitFor();
    await press('Enter');
    const registration = readFileSync(join(till.folder, 'config/posRegister.json'), 'utf8');
    expect(JSON.parse(registration)['pos.shopId']).toBe('shop-1002');

    // The new shop has to outlast a restart: the login now offers 1101, the cashier who made the
    // move.
    await page.reload();
    await page.locator('input[type=password]').waitFor();
    expect(await page.getByLabel('账号').inputValue()).toBe('1101');
    await logIn(page, '1101');
    await page.getByText('春风生活馆西湖店').waitFor();
    await scan('1184');
    await page.getByText('共 1 件').waitFor();
  } finally {
    await till.close();
  }
});

/** What the service line dictates today. */
const unlockCode = () => Buffer.from(`${dayjs().format('YYYYMMDD')}A1.0.0`).toString('base64');

test('whoever makes a shop’s database anew reads first what the store may not hold yet', async () => {
  const till = await serveTill();
  const { page, press } = till;
  try {
    // One entry that is still open, written before the reload so that the page finds it when it
    // starts.
    const open = [{ key: 'points 1', kind: 'points', name: '积分兑换 7', date: '', sent: {}, others: [] }];
    writeFileSync(join(till.folder, 'config/posSentOnce.json'), JSON.stringify(open));
    await page.reload();
    await page.getByTitle('本地库维护').click();
    await page.getByPlaceholder('请输入解锁码').fill(unlockCode());
    await press('Enter');
    await page.getByText('春风生活馆人民路店').click();
    await press('Enter');
    await page.getByText('积分兑换 7').waitFor();
    await press('Enter');
    // The first Enter must only take the notice away. The keys after it belong to the next
    // question, so the test waits until the notice is gone.
    await expect.poll(() => page.getByText('积分兑换 7').count()).toBe(0);
    await press('Enter', 'ArrowLeft', 'Enter');
    await page.getByText('门店本地库初始化成功').waitFor();
  } finally {
    await till.close();
  }
});
