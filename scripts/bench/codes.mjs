/** How long a cashier waits for goods that need codes, and for what customers have scanned themselves. */
import { logIn } from './cashier-screen.mjs';
import { median, medianRow, press, rounds, scan, timeScan, timeTo } from './timing.mjs';

const milk = '6999030100047';
const hairOil = '6999020200054';
const water = '6999010100012';
const longOrder = 'SMG0007';
const linesOfOrder = 20;
const rows = rounds(30, 3);
const codes = rounds(100, 10);
const runs = rounds(20);

/** The store refuses or doubts codes with some other last digits. */
const codeOf = (place) => `88${String(place).padStart(9, '0')}0`;
const labelOf = (barCode, place) => `https://maker.example/${barCode}/${codeOf(place)}`;

/** Rows for the table. The page shows the cashier screen. */
export async function codeRows(page) {
  await page.reload();
  // This operator may empty a cart at once.
  await logIn(page, '9001');
  async function emptyCart() {
    await press(page, 'Control', 'Delete');
    await page.waitForSelector('.row', { hidden: true });
  }
  async function timeSettling() {
    const times = [];
    for (let run = 0; run < runs; run++) {
      times.push(await timeTo(page, 'F8', '#payReceivedMoney'));
      await page.keyboard.press('Escape');
      await page.waitForSelector('#submit_results_money', { hidden: true });
    }
    return median(times);
  }

  const fields = [];
  await scan(page, `${rows}*${milk}`);
  await page.waitForSelector('#securityCode0');
  for (let place = 0; place < rows - 1; place++)
    fields.push(await timeScan(page, codeOf(place), `dialog:has(#securityCode${place + 1}:focus)`));
  await page.keyboard.press('Escape');
  await emptyCart();

  const orders = [];
  for (let run = 0; run < runs; run++) {
    orders.push(await timeScan(page, longOrder, `.row:nth-child(${linesOfOrder})`));
    await emptyCart();
  }

  await scan(page, water);
  const withoutCodes = await timeSettling();
  await emptyCart();
  for (let place = 0; place < codes; place++) await scan(page, labelOf(place < 60 ? milk : hairOil, place));
  const withCodes = await timeSettling();
  return [
    medianRow(`Code to the next field, ${rows} units`, fields),
    medianRow(`Scan-to-buy order in the cart, ${linesOfOrder} lines`, orders),
    [`Checks of ${codes} codes at the settle key, median`, `${(withCodes - withoutCodes).toFixed(1)} ms`],
  ];
}
