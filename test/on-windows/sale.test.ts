/*
 * Sells one item for cash at a till that already runs elsewhere. TILL_ADDRESS says where, and
 * TILL_PAPER names the file its printer writes; that file is read again until the closing line of
 * the slip appears, decoded as GB18030.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { logIn, visitTill } from '../served-till';

const { TILL_ADDRESS = '', TILL_PAPER = '' } = process.env;

test('a cash sale at a till on Windows prints its slip', async () => {
  const { page, scan, press, leave } = await visitTill(TILL_ADDRESS);
  await logIn(page, '9001');
  await scan('1184');
  await page.getByText('共 1 件').waitFor();
  await press('F8');
  const money = page.locator('#submit_results_money');
  await money.waitFor();
  await press('Enter');
  await money.waitFor({ state: 'detached' });
  const paper = () => new TextDecoder('gb18030').decode(readFileSync(TILL_PAPER));
  await expect.poll(paper).toContain('谢谢惠顾');
  await leave();
});
