/** How long a customer waits who brings back something of a large sale and takes something else. */
import { join } from 'node:path';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { medianRow, press, rounds, scan, timeScan, timeTo } from './timing.mjs';

const exchanges = rounds(20);
/**
 * The sale needs at least this many lines, because each scan takes the code of the next one.
 */
const scans = rounds(5);

/** Rows for the table. The largest stored sale is exchanged. */
export async function exchangeRows(page, dataFolder) {
  const db = openSqlite(join(dataFolder, 'store.db'), { readOnly: true });
  // The longest JSON text stands for the largest sale. Some sale must have been stored by now, or
  // there is no row to take apart.
  const { salesNo, linesJson } = db
    .prepare('select salesNo, linesJson from sale order by length(linesJson) desc limit 1')
    .get();
  db.close();
  const lines = JSON.parse(linesJson);
  await page.reload();
  await logIn(page, '9001');

  const loaded = [];
  const handedOver = [];
  const scanned = [];
  for (let count = 0; count < exchanges; count++) {
    await press(page, 'Control', 'e');
    await page.waitForSelector('.document');
    await scan(page, salesNo);
    await page.waitForSelector('.document footer button:enabled');
    loaded.push(await timeTo(page, 'F8', '.cashier .row'));
    // One unit of the first line is scanned before F8 moves on to the new goods.
    await scan(page, lines[0].barCode);
    handedOver.push(await timeTo(page, 'F8', '.summary .credit'));
    // Each scan has to add a row of its own: the scan at place 0 waits for row 1, the next for row
    // 2.
    for (let place = 0; place < scans; place++)
      scanned.push(await timeScan(page, lines[place].barCode, `.row:nth-child(${place + 1})`));
    // Leaves the exchange unfinished, so the next round can load the same sale again. The heading
    // must be gone before the next Control+E.
    await press(page, 'Shift', 'F5');
    await (await page.waitForSelector('[role=alertdialog] ::-p-text(退出换货)')).click();
    await page.waitForSelector('.heading', { hidden: true });
  }
  return [
    medianRow(`Exchange form to the old goods, ${lines.length} lines`, loaded),
    medianRow(`Old goods to the cart for new ones, ${lines.length} lines`, handedOver),
    medianRow('Scan to the painted line in an exchange', scanned),
  ];
}
