/** How long a cashier waits for the slip that is due, and for the totals while he types. */
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { logIn } from './cashier-screen.mjs';
import { median, timeNext } from './timing.mjs';

const slips = 200;
const openings = 10;
const digits = 50;

function addManySlips(dataFolder) {
  const db = new Database(join(dataFolder, 'store.db'));
  const { code } = db.prepare('select code from till').get();
  const add = db.prepare(
    `insert into shiftCycle (id, machineId, cashierId, beginTime, endTime, status, rowsJson)
     values (?, ?, 'op-1001', datetime('now', 'localtime', ?), '2000-01-01 00:00:00', '2', '[]')`,
  );
  for (let count = 0; count < slips; count++) add.run(`many-${count}`, code, `-${count} hours`);
  db.close();
}

/** Rows for the table. The till is registered. */
export async function takingsRows(page, dataFolder) {
  addManySlips(dataFolder);
  await page.reload();
  await logIn(page, '1002');
  const shown = [];
  for (let count = 0; count < openings; count++) {
    await page.waitForSelector('[role=alertdialog]');
    await page.evaluate(timeNext, 'Enter', '.amount');
    await page.keyboard.press('Enter');
    shown.push(await page.evaluate(() => window.shownAfter));
    if (count < openings - 1) await page.keyboard.press('Escape');
  }
  const typed = [];
  for (let count = 0; count < digits; count++) {
    const digit = String(1 + (count % 9));
    await page.evaluate(timeNext, digit, 'output');
    await page.keyboard.press(digit);
    typed.push(await page.evaluate(() => window.shownAfter));
    if (count % 5 === 4) for (let key = 0; key < 5; key++) await page.keyboard.press('Backspace');
  }
  return [
    [`Key to the slip that is due, ${slips} slips, median`, `${median(shown).toFixed(1)} ms`],
    ['Typed digit to the painted totals, median', `${median(typed).toFixed(1)} ms`],
  ];
}
