/** How long a cashier waits for a customer's service cards, for what he types, and for the voucher of a use. */
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { printerRow, timeToPrinter } from './receipt.mjs';
import { medianRow, press, rounds, scan, timeTo } from './timing.mjs';

const cards = 50;
const searches = rounds(20);
const digits = rounds(20);
const uses = rounds(15);
/** The same key twice at once would count as one press. */
const betweenPresses = 450;
/** A mother, and her card of ten baby massages. */
const mobile = '13900000011';
const massages = '66000002';

/** Adds copies of the massage card; each can be used for long. */
function addCards(dataFolder) {
  const db = openSqlite(join(dataFolder, 'store.db'));
  db.exec(`create temp table copy as select * from serviceCard where serviceNo = '${massages}'`);
  db.exec('update copy set balance = 1000, bought = 1000');
  for (let card = 1; card <= cards; card++) {
    db.exec(`update copy set id = 'many-${card}', serviceNo = '6800${String(card).padStart(4, '0')}'`);
    db.exec('insert into serviceCard select * from copy');
  }
  db.close();
}

/** Runs in the page: notes when the store has answered a call, and when the cards were painted after that. */
const noteAnswers = () => {
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function sendAndNote(body) {
    send.call(this, body);
    if (String(body).includes('useServiceByNo')) window.savedAt = Date.now();
    if (!String(body).includes('queryUseServiceAndPreserve')) return;
    const answered = performance.now();
    window.listedAfter = window.painted('.cards .remaining').then(() => performance.now() - answered);
  };
};

/** Rows for the table. */
export async function serviceCardRows(page, dataFolder, note) {
  await page.reload();
  await logIn(page, '9001');
  await page.evaluate(noteAnswers);
  await press(page, 'Alt', 'x');
  await page.waitForSelector('.cards');
  await wait(betweenPresses);
  await scan(page, mobile);
  await page.waitForSelector('.cards .remaining');
  addCards(dataFolder);

  const listed = [];
  for (let search = 0; search < searches; search++) {
    // To the cards that are over, and back to those that can be used.
    for (const _ of ['expired', 'usable']) {
      await page.keyboard.press('F6');
      await wait(betweenPresses);
    }
    listed.push(await page.evaluate(() => window.listedAfter));
  }
  await scan(page, '68000001');
  await wait(500);
  await page.keyboard.press('F8');
  await page.waitForSelector('#service_write_off');
  const typed = [];
  for (let digit = 0; digit < digits; digit++) {
    typed.push(await timeTo(page, String(1 + (digit % 2)), '#service_write_off dd'));
    await page.keyboard.press('Backspace');
  }
  await page.keyboard.press('Escape');
  await page.waitForSelector('#service_write_off', { hidden: true });
  const rows = [
    medianRow(`The store’s answer to ${cards} painted service cards`, listed),
    medianRow('A typed digit to what stays on the card', typed),
  ];
  if (process.platform !== 'linux') return rows;

  const printed = [];
  for (let use = 0; use < uses; use++) {
    printed.push(
      await timeToPrinter(page, note, async () => {
        await page.keyboard.press('F8');
        await page.waitForSelector('#service_write_off');
        await page.keyboard.press('Enter');
      }),
    );
    await wait(500);
  }
  return [...rows, printerRow('Used service card', printed)];
}
