/** How long a cashier waits for the slip that is due, and for the totals while he types. */
import { join } from 'node:path';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { medianRow, rounds, timeTo } from './timing.mjs';

const slips = 200;
const openings = rounds(10);
const digits = rounds(50);

function addManySlips(dataFolder) {
  const db = openSqlite(join(dataFolder, 'store.db'));
  // Without a row in `till` this throws, so the till has to be registered before.
  const { code } = db.prepare('select code from till').get();
  const add = db.prepare(
    `insert into shiftCycle (id, machineId, cashierId, beginTime, endTime, status, rowsJson)
     values (?, ?, 'op-1001', datetime('now', 'localtime', ?), '2000-01-01 00:00:00', '2', '[]')`,
  );
  // The slips begin an hour apart, going back from now: slip 0 begins now, slip 199 began 199
  // hours ago.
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
    shown.push(await timeTo(page, 'Enter', '.amount'));
    // Escape brings back the dialog that the next round waits for. After the last round the slip
    // stays open, because the digits below are typed into it.
    if (count < openings - 1) await page.keyboard.press('Escape');
  }
  const typed = [];
  for (let count = 0; count < digits; count++) {
    typed.push(await timeTo(page, String(1 + (count % 9)), 'output'));
    // Clears the field after every fifth digit, so that it never gets longer: 12345 is typed and
    // erased, then 67891.
    if (count % 5 === 4) for (let key = 0; key < 5; key++) await page.keyboard.press('Backspace');
  }
  return [
    medianRow(`Key to the slip that is due, ${slips} slips`, shown),
    medianRow('Typed digit to the painted totals', typed),
  ];
}
