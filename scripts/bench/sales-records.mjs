/** How long a cashier waits for the day's sales, for those that he types a number of, and for the one that he chooses. */
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { medianRow, rounds, slowRow, timeTo } from './timing.mjs';

const sales = 2000;
const openings = rounds(10);
const numbers = rounds(10);
const choices = rounds(50);

/** Rows for the table. The till is registered. */
export async function salesRecordRows(page, dataFolder) {
  const { addManySales } = await load('src/backend/store/testing/many-sales.ts');
  addManySales(dataFolder, sales);
  await page.reload();
  await logIn(page, '9001');

  const opened = [];
  for (let count = 0; count < openings; count++) {
    opened.push(await timeTo(page, ['Control', 'd'], '.records li'));
    if (count === openings - 1) break;
    await page.keyboard.press('Escape');
    await page.waitForSelector('.scan');
  }

  const chosen = [];
  for (let count = 0; count < choices; count++)
    chosen.push(await timeTo(page, 'ArrowDown', '.document table'));

  const inPage = await page.$$eval('.records li', (rows) => rows.length);
  const typed = [];
  const number = await page.$eval('.records li span', (cell) => cell.textContent);
  for (let count = 0; count < numbers; count++) {
    for (const digit of number) typed.push(await timeTo(page, digit, '.records li'));
    await page.keyboard.press('Escape');
  }
  return [
    medianRow(`Key to the painted list, ${sales} sales`, opened),
    slowRow('Typed digit to the narrowed list', typed),
    medianRow('Choice to its painted details', chosen),
    [`Rows in the page, of ${sales} sales`, String(inPage)],
  ];
}
