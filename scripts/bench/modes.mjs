/** How long a cashier waits for another way of selling, for a gift card and for the list of services. */
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { medianRow, rounds, timeScan, timeTo } from './timing.mjs';

/**
 * With `--once` the cart gets 10 lines instead of 100, and each figure is taken a single time.
 */
const lines = rounds(100, 10);
const services = 100;
const runs = rounds(20);

/**
 * Writes straight into the store's database: a gift card for each run and a hundred services,
 * because the waits below count on that many rows.
 */
function addRecords(dataFolder) {
  const db = openSqlite(join(dataFolder, 'store.db'));
  const card = db.prepare(
    'insert into giftCard (cardNo, cardCert, cardName, amount) values (?, ?, ?, 1000000)',
  );
  const service = db.prepare(
    `insert into service (id, cardName, cardTypeNo, cardPayType, amount, price) values (?, ?, '1', 'T', 1, 100000)`,
  );
  for (let place = 0; place < runs; place++) card.run(`7100${place}`, `99007100${place}`, '礼金卡');
  for (let place = 0; place < services; place++) service.run(`XN${place}`, `服务${place}`);
  db.close();
}

/** Rows for the table. The store has many goods by now. */
export async function modeRows(page, dataFolder) {
  const { manyGoodsBarCode } = await load('src/backend/store/testing/many-goods.ts');
  addRecords(dataFolder);
  await page.reload();
  await logIn(page, '9001');

  // Fills the cart; the times are dropped. Each scan waits for its own row, scan 0 for row 1,
  // before the next goes out.
  for (let place = 0; place < lines; place++)
    await timeScan(page, manyGoodsBarCode(place * 3), `.row:nth-child(${place + 1})`);

  const entered = [];
  const left = [];
  const ordered = [];
  for (let run = 0; run < runs; run++) {
    entered.push(await timeTo(page, ['Shift', 'F3'], '.heading.service'));
    // Waits for the last row of the cart, since an earlier one would not show that all goods are
    // back.
    left.push(await timeTo(page, ['Shift', 'F5'], `.row:nth-child(${lines})`));
    await timeTo(page, ['Control', 'End'], '#pre_activity_list tbody tr');
    ordered.push(await timeTo(page, 'Enter', '.heading.preSale'));
    // The next round has to start without a heading: one that still stood there would end its wait
    // at the first frame.
    await timeTo(page, ['Shift', 'F5'], '.cashier:not(:has(.heading))');
  }
  await timeTo(page, ['Shift', 'F4'], '.heading.card');
  const cards = [];
  // Each run takes a card of its own: run 0 scans 71000 and waits for row 1, run 19 scans 710019
  // and waits for row 20.
  for (let run = 0; run < runs; run++)
    cards.push(await timeScan(page, `7100${run}`, `.row:nth-child(${run + 1})`));
  await timeTo(page, ['Shift', 'F3'], '.heading.service');
  const lists = [];
  for (let run = 0; run < runs; run++) {
    // An Enter right after a dialog is taken for one too many.
    await wait(1100);
    lists.push(await timeTo(page, 'Enter', `#goods_search tbody tr:nth-child(${services})`));
    await page.keyboard.press('Escape');
    // Rows of the old list would satisfy the next wait at once, so the list must be gone first.
    await page.waitForSelector('#goods_search', { hidden: true });
  }
  return [
    medianRow(`Service mode entered, ${lines} goods wait`, entered),
    medianRow(`Service mode left, ${lines} goods are back`, left),
    medianRow(`Pre-sale entered with ${lines} goods`, ordered),
    medianRow('Gift card to its painted line', cards),
    medianRow(`Empty search to ${services} services`, lists),
  ];
}
