/** How long a cashier waits for another way of selling, for a gift card and for the list of services. */
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { median, timeNext } from './timing.mjs';

const lines = 100;
const services = 100;
const runs = 20;

function addRecords(dataFolder) {
  const db = new Database(join(dataFolder, 'store.db'));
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
  const { manyGoodsBarCode } = await load('src/backend/store/records/many-goods.ts');
  addRecords(dataFolder);
  await page.reload();
  await logIn(page, '9001');

  async function timeTo(keys, wanted) {
    await page.evaluate(timeNext, keys.at(-1), wanted);
    for (const key of keys) await page.keyboard.down(key);
    for (const key of keys.toReversed()) await page.keyboard.up(key);
    return page.evaluate(() => window.shownAfter);
  }
  const type = async (text, wanted) => {
    await page.keyboard.type(text);
    return timeTo(['Enter'], wanted);
  };
  for (let place = 0; place < lines; place++)
    await type(manyGoodsBarCode(place * 3), `.row:nth-child(${place + 1})`);

  const entered = [];
  const left = [];
  const ordered = [];
  for (let run = 0; run < runs; run++) {
    entered.push(await timeTo(['Shift', 'F3'], '.heading.service'));
    left.push(await timeTo(['Shift', 'F5'], `.row:nth-child(${lines})`));
    await timeTo(['Control', 'End'], '#pre_activity_list tbody tr');
    ordered.push(await timeTo(['Enter'], '.heading.preSale'));
    await timeTo(['Shift', 'F5'], '.cashier:not(:has(.heading))');
  }
  await timeTo(['Shift', 'F4'], '.heading.card');
  const cards = [];
  for (let run = 0; run < runs; run++) cards.push(await type(`7100${run}`, `.row:nth-child(${run + 1})`));
  await timeTo(['Shift', 'F3'], '.heading.service');
  const lists = [];
  for (let run = 0; run < runs; run++) {
    // An Enter right after a dialog is taken for one too many.
    await new Promise((passed) => setTimeout(passed, 1100));
    lists.push(await timeTo(['Enter'], `#goods_search tbody tr:nth-child(${services})`));
    await page.keyboard.press('Escape');
    await page.waitForSelector('#goods_search', { hidden: true });
  }
  const row = (what, times) => [`${what}, median`, `${median(times).toFixed(1)} ms`];
  return [
    row(`Service mode entered, ${lines} goods wait`, entered),
    row(`Service mode left, ${lines} goods are back`, left),
    row(`Pre-sale entered with ${lines} goods`, ordered),
    row('Gift card to its painted line', cards),
    row(`Empty search to ${services} services`, lists),
  ];
}
