/** Whether shelf labels that are scanned at full speed all stand in the list, and how soon each is painted. */
import { setTimeout as wait } from 'node:timers/promises';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { median, press, rounds, scanInBurst, shareRow } from './timing.mjs';

const labels = rounds(200);

/** Runs in the page: from the end of each scan to the picture that has its row, in the order of the scans. */
function timeLabels() {
  window.paintedAfter = [];
  window.paintedFrames = [];
  addEventListener(
    'keydown',
    async ({ key }) => {
      if (key !== 'Enter') return;
      const begun = performance.now();
      const place = window.paintedAfter.push(Number.POSITIVE_INFINITY) - 1;
      const frames = await window.painted(`li[data-index="${place}"]`);
      window.paintedAfter[place] = performance.now() - begun;
      window.paintedFrames[place] = frames;
    },
    true,
  );
}

/** Reads the list from its end to its beginning: only the rows in view are in the page. */
async function countInPlace(page, codes) {
  const listed = [];
  for (let steps = 0; steps <= labels; steps += 10) {
    for (const [place, code] of await page.$$eval('.whole li', (rows) =>
      rows.map((row) => [Number(row.dataset.index), row.querySelector('.cell:nth-child(3)')?.textContent]),
    ))
      listed[place] = code;
    await page.keyboard.press('PageUp');
    await wait(100);
  }
  return codes.filter((code, place) => listed[place] === code).length;
}

/** Rows for the table. The store has many goods by now. */
export async function labelRows(page) {
  const { manyGoodsBarCode } = await load('src/backend/store/testing/many-goods.ts');
  await page.reload();
  await logIn(page, '9001');
  await press(page, 'Control', 'p');
  await page.waitForSelector('.whole');
  await page.evaluate(timeLabels);

  const codes = Array.from({ length: labels }, (_, place) => manyGoodsBarCode(place * 241));
  await scanInBurst(page, codes);
  const times = await page.evaluate(() => window.paintedAfter);
  const frames = await page.evaluate(() => window.paintedFrames);
  return [
    shareRow(
      `${labels} labels scanned at 20 a second, in their places`,
      await countInPlace(page, codes),
      labels,
    ),
    ['Scanned label to its painted row, median', `${median([...times]).toFixed(1)} ms`],
    shareRow('Labels painted within two frames', frames.filter((count) => count <= 2).length, labels),
  ];
}
