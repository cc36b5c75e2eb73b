/** How long a cashier waits for the sales that can still be sent home, and for the slips when some of them are. */
import { setTimeout as wait } from 'node:timers/promises';
import { printerRow, timeToPrinter } from './receipt.mjs';
import { medianRow, press, rounds, scan } from './timing.mjs';

const searches = rounds(20);
const bills = rounds(10);

/** Runs in the page: notes when the store has answered a call, and when the list was painted after that. */
const noteAnswers = () => {
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function sendAndNote(body) {
    send.call(this, body);
    if (String(body).includes('newTurnSendHomeBill')) window.savedAt = Date.now();
    if (!String(body).includes('queryGoodsSalesSendHomeList')) return;
    const answered = performance.now();
    window.listedAfter = window.painted('.records li').then(() => performance.now() - answered);
  };
};

async function sendHome(page) {
  // One sale alone may cost too little to be sent.
  for (const key of ['Space', 'ArrowDown', 'Space', 'Enter']) await page.keyboard.press(key);
  await page.waitForSelector('#send_home_model');
  // Customers who live next door pay no freight.
  await page.keyboard.press('F4');
  await page.waitForSelector('#souvenir_edit');
  await page.keyboard.press('Enter');
  await page.waitForSelector('#souvenir_edit', { hidden: true });
  await wait(400);
  for (let question = 0; question < 2; question++) {
    await page.keyboard.press('Enter');
    await wait(400);
  }
}

/** Rows for the table. The manager looks at a day of many sales. */
export async function conversionRows(page, note) {
  await page.evaluate(noteAnswers);
  // A key that is pressed twice at once works once.
  await wait(400);
  await page.keyboard.press('Escape');
  await page.waitForSelector('.scan');
  await press(page, 'Control', 'b');
  await page.waitForSelector('.records li');
  const listed = [];
  for (let search = 0; search < searches; search++) {
    await page.keyboard.press('F7');
    listed.push(await page.evaluate(() => window.listedAfter));
  }
  const rows = [medianRow('The store’s answer to 100 sales to send home', listed)];
  if (process.platform !== 'linux') return rows;

  await page.focus('.records .own-scan');
  await scan(page, '13900000001');
  await wait(500);
  const printed = [];
  for (let bill = 0; bill < bills; bill++) {
    printed.push(await timeToPrinter(page, note, () => sendHome(page)));
    await page.keyboard.press('Enter');
    await wait(500);
  }
  return [...rows, printerRow('Saved bill', printed)];
}
