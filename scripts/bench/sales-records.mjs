/** How long a cashier waits for the day's sales, for those that he types a number of, and for the one that he chooses. */
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { median, timeNext } from './timing.mjs';

const sales = 2000;
const openings = 10;
const numbers = 10;
const choices = 50;

/** Rows for the table. The till is registered. */
export async function salesRecordRows(page, dataFolder) {
  const { addManySales } = await load('src/backend/store/records/many-sales.ts');
  addManySales(dataFolder, sales);
  await page.reload();
  await logIn(page, '9001');
  async function timeTo(key, wanted) {
    await page.evaluate(timeNext, key, wanted);
    await page.keyboard.press(key);
    return page.evaluate(() => window.shownAfter);
  }

  const opened = [];
  for (let count = 0; count < openings; count++) {
    await page.keyboard.down('Shift');
    opened.push(await timeTo('F5', '.sales-records li'));
    await page.keyboard.up('Shift');
    if (count === openings - 1) break;
    await page.keyboard.press('Escape');
    await page.waitForSelector('.scan');
  }

  const chosen = [];
  for (let count = 0; count < choices; count++)
    chosen.push(await timeTo('ArrowDown', '.sales-records table'));

  const inPage = await page.$$eval('.sales-records li', (rows) => rows.length);
  const typed = [];
  const number = await page.$eval('.sales-records li span', (cell) => cell.textContent);
  for (let count = 0; count < numbers; count++) {
    for (const digit of number) typed.push(await timeTo(digit, '.sales-records li'));
    await page.keyboard.press('Escape');
  }
  typed.sort((one, other) => one - other);
  return [
    [`Key to the painted list, ${sales} sales, median`, `${median(opened).toFixed(1)} ms`],
    [
      'Typed digit to the narrowed list, 95th percentile',
      `${typed[Math.floor(typed.length * 0.95)].toFixed(1)} ms`,
    ],
    ['Choice to its painted details, median', `${median(chosen).toFixed(1)} ms`],
    [`Rows in the page, of ${sales} sales`, String(inPage)],
  ];
}
