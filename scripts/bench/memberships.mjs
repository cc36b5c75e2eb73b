/** How long a cashier waits for the grades of paid memberships and for their sales, and a new member for his slip. */
import { setTimeout as wait } from 'node:timers/promises';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { printerRow, timeToPrinter } from './receipt.mjs';
import { medianRow, press, rounds, scan } from './timing.mjs';

const sales = 2000;
const openings = rounds(10);
/** A member who has a membership already must prove himself first, so each buys only one. */
const buyers = ['01', '02', '03', '04', '08', '09', '10', '11', '13'].slice(0, rounds(9));

/** Runs in the page: notes when the store has answered, and when its answer was painted after that. */
const noteAnswers = () => {
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function sendAndNote(body) {
    send.call(this, body);
    const asked = (method) => String(body).includes(method);
    if (asked('settlementSupperMember')) window.savedAt = Date.now();
    const list = asked('queryMsSupperMember') ? '.grade' : asked('querySuperMemberByOfficeId') && '.page li';
    if (!list) return;
    const answered = performance.now();
    window.listedAfter = window.painted(list).then(() => performance.now() - answered);
  };
};

async function timeScreen(page, key, list) {
  const times = [];
  for (let opening = 0; opening < openings; opening++) {
    await press(page, 'Alt', key);
    await page.waitForSelector(list);
    times.push(await page.evaluate(() => window.listedAfter));
    await wait(400);
    await page.keyboard.press('Escape');
    await page.waitForSelector('.scan');
    await wait(400);
  }
  return times;
}

async function buy(page, buyer) {
  await scan(page, `139000000${buyer}`);
  await page.waitForSelector('.about');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await scan(page, '2001');
  await wait(400);
  await page.keyboard.press('F8');
  await page.waitForSelector('#submit_results_money');
  await wait(500);
  await page.keyboard.press('Enter');
}

/** Rows for the table. */
export async function membershipRows(page, dataFolder, note) {
  const { addManyMemberships } = await load('src/backend/store/testing/many-sales.ts');
  addManyMemberships(dataFolder, sales);
  await page.reload();
  await logIn(page, '9001');
  await page.evaluate(noteAnswers);
  const rows = [
    medianRow('The store’s answer to the painted grades', await timeScreen(page, 'm', '.grade')),
    medianRow(`The store’s answer to ${sales} sales of memberships`, await timeScreen(page, '4', '.page li')),
  ];
  if (process.platform !== 'linux') return rows;
  await press(page, 'Alt', 'm');
  await page.waitForSelector('.grade');
  const printed = [];
  for (const buyer of buyers) {
    printed.push(await timeToPrinter(page, note, () => buy(page, buyer)));
    await wait(2500);
  }
  return [...rows, printerRow('Saved membership', printed)];
}
