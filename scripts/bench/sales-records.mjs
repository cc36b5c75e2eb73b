/** How long a cashier waits for the day's sales, for those that he types a number of, and for the one that he chooses. */
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { medianRow, slowRow, timeTo } from './timing.mjs';

const sales = 2000;
const openings = 10;
const numbers = 10;
const choices = 50;

/** Rows for the table. The till is registered. */
export async function salesRecordRows(page, dataFolder) {
  const { addManySales } = await load('src/backend/store/testing/many-sales.ts');
  addManySales(dataFolder, sales);
  await page.reload();
  await logIn(page, '9001');

  const opened = [];
  for (let count = 0; count < openings; count++) {
    opened.push(await timeTo(page, ['Control', 'd'], '.sales-records li'));
    if (count === openings - 1) break;
    await page.keyboard.press('Escape');
    await page.waitForSelector('.scan');
  }

  const chosen = [];
  for (let count = 0; count < choices; count++)
    chosen.push(await timeTo(page, 'ArrowDown', '.sales-records table'));

  const inPage = await page.$$eval('.sales-records li', (rows) => rows.length);
  const typed = [];
  const number = await page.$eval('.sales-records li span', (cell) => cell.textContent);
  for (let count = 0; count < numbers; count++) {
    for (const digit of number) typed.push(await timeTo(page, digit, '.sales-records li'));
    await page.keyboard.press('Escape');
  }
  return [
    medianRow(`Key to the painted list, ${sales} sales`, opened),
    slowRow('Typed digit to the narrowed list', typed),
    medianRow('Choice to its painted details', chosen),
    [`Rows in the page, of ${sales} sales`, String(inPage)],
  ];
}
