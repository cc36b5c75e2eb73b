/** How long a customer waits for his money: a large sale comes back whole. */
import { join } from 'node:path';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { medianRow, press, rounds, scan, timeTo } from './timing.mjs';

const returns = rounds(20);

/** Rows for the table. The cart holds as many lines as are to come back. */
export async function returnRows(page, dataFolder) {
  // Sells the cart that the caller has filled, to have a sale that can come back. Once the rows
  // are gone, the newest sale is read from the database.
  await page.keyboard.press('F8');
  await page.waitForSelector('#payReceivedMoney');
  await page.keyboard.press('Enter');
  await page.waitForSelector('.row', { hidden: true });

  const db = openSqlite(join(dataFolder, 'store.db'));
  const { salesNo, lines } = db
    .prepare('select salesNo, json_array_length(linesJson) as lines from sale order by rowid desc limit 1')
    .get();
  // `json('true')` stores a JSON boolean; a plain 'true' would become a string.
  db.prepare(
    `update operator set rightsJson = json_set(rightsJson, '$.goodsRefundAll', json('true')) where loginName = '1001'`,
  ).run();
  db.close();
  await page.reload();
  await logIn(page);

  // The same keys lead into the return and out of it again.
  const toggle = () => press(page, 'Control', 'F10');
  const loaded = [];
  const opened = [];
  for (let count = 0; count < returns; count++) {
    await toggle();
    await page.waitForSelector('#return_goods input:focus');
    await scan(page, salesNo);
    await page.keyboard.press('ArrowRight');
    // The scan has already ended with an Enter of its own; the time runs from this second one.
    loaded.push(await timeTo(page, 'Enter', '.row'));
    opened.push(await timeTo(page, 'F8', '#refundDue'));
    // The refund is left unsettled, so that every round can load the same sale. Dialog and rows
    // must both vanish, or the next round would time what is still there.
    await page.keyboard.press('Escape');
    await page.waitForSelector('#refundDue', { hidden: true });
    await toggle();
    await page.waitForSelector('.row', { hidden: true });
  }
  return [
    medianRow(`Return to its painted lines, ${lines} lines`, loaded),
    medianRow(`Settle key to refund dialog, ${lines} lines`, opened),
  ];
}
