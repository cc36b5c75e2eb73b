/** How long a cashier waits for a member's books, for the figures of what he types, and for the voucher of a top-up. */
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { printerRow, timeToPrinter } from './receipt.mjs';
import { medianRow, press, rounds, scan, timeTo } from './timing.mjs';

const books = 30;
const openings = rounds(20);
const digits = rounds(50);
const topUps = rounds(10);

function addManyBooks(dataFolder) {
  const db = openSqlite(join(dataFolder, 'store.db'));
  const add = db.prepare(
    `insert into memberBook (id, bookKindId, memberId, name, acctType, entityType, createDate, openCardOfficeName)
     values (?, '3', 'm80000002', '通用储值卡', 'recharge', 'ALL', '2026-01-01 09:00:00', '')`,
  );
  for (let count = 0; count < books; count++) add.run(`top-up-${count}`);
  db.close();
}

/** Runs in the page: notes when the store has answered, and when the books were painted after its last answer. */
const noteAnswers = () => {
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function sendAndNote(body) {
    send.call(this, body);
    window.answeredAt = performance.now();
    if (String(body).includes('"rechargeForMember"')) window.savedAt = Date.now();
  };
};

const shownAfterAnswers = () =>
  window.painted('.book ~ .book').then(() => performance.now() - window.answeredAt);

/** Rows for the table. */
export async function rechargeRows(page, dataFolder, note) {
  addManyBooks(dataFolder);
  await page.reload();
  await logIn(page, '9001');
  await page.evaluate(noteAnswers);
  await page.keyboard.press('F4');
  await scan(page, '13900000002');
  await page.waitForSelector('.about');
  const shown = [];
  for (let opening = 0; opening < openings; opening++) {
    await wait(400);
    await press(page, 'Alt', 'c');
    shown.push(await page.evaluate(shownAfterAnswers));
    await wait(400);
    if (opening < openings - 1) await page.keyboard.press('Escape');
  }
  const typed = [];
  for (let count = 0; count < digits; count++) {
    typed.push(await timeTo(page, String(1 + (count % 9)), '#topUpAfter'));
    if (count % 3 === 2) for (let key = 0; key < 3; key++) await page.keyboard.press('Backspace');
  }
  const rows = [
    medianRow(`The store’s answers to ${books} books of a member`, shown),
    medianRow('Typed digit to what the member’s account holds then', typed),
  ];
  if (process.platform !== 'linux') return rows;

  const printed = [];
  for (let topUp = 0; topUp < topUps; topUp++) {
    printed.push(
      await timeToPrinter(page, note, async () => {
        // The till asks before it posts the same amount twice.
        await press(page, 'Control', 'a');
        await page.keyboard.type(String(100 + topUp));
        await page.keyboard.press('Enter');
        await page.waitForSelector('[role=alertdialog]');
        await wait(400);
        await page.keyboard.press('Enter');
      }),
    );
    await wait(800);
  }
  return [...rows, printerRow('Posted top-up', printed)];
}
