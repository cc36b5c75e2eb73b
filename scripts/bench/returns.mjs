/** How long a customer waits for his money: a large sale comes back whole. */
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { logIn } from './cashier-screen.mjs';
import { median, timeNext } from './timing.mjs';

const returns = 20;

/** Rows for the table. The cart holds as many lines as are to come back. */
export async function returnRows(page, dataFolder) {
  await page.keyboard.press('F8');
  await page.waitForSelector('#payReceivedMoney');
  await page.keyboard.press('Enter');
  await page.waitForSelector('.row', { hidden: true });

  const db = new Database(join(dataFolder, 'store.db'));
  const { salesNo, lines } = db
    .prepare('select salesNo, json_array_length(linesJson) as lines from sale order by rowid desc limit 1')
    .get();
  db.prepare(
    `update operator set rightsJson = json_set(rightsJson, '$.goodsRefundAll', json('true')) where loginName = '1001'`,
  ).run();
  db.close();
  await page.reload();
  await logIn(page);

  async function timeTo(key, wanted) {
    await page.evaluate(timeNext, key, wanted);
    await page.keyboard.press(key);
    return page.evaluate(() => window.shownAfter);
  }
  const toggle = async () => {
    await page.keyboard.down('Control');
    await page.keyboard.press('F10');
    await page.keyboard.up('Control');
  };
  const loaded = [];
  const opened = [];
  for (let count = 0; count < returns; count++) {
    await toggle();
    await page.waitForSelector('#return_goods');
    await page.keyboard.type(salesNo);
    await page.keyboard.press('Enter');
    await page.keyboard.press('ArrowRight');
    loaded.push(await timeTo('Enter', '.row'));
    opened.push(await timeTo('F8', '#refundDue'));
    await page.keyboard.press('Escape');
    await page.waitForSelector('#refundDue', { hidden: true });
    await toggle();
    await page.waitForSelector('.row', { hidden: true });
  }
  return [
    [`Return to its painted lines, ${lines} lines, median`, `${median(loaded).toFixed(1)} ms`],
    [`Settle key to refund dialog, ${lines} lines, median`, `${median(opened).toFixed(1)} ms`],
  ];
}
