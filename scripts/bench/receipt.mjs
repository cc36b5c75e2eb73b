/** How long a customer waits for the receipt. */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { median, medianRow, rounds, scan } from './timing.mjs';

const receipts = rounds(200);
const sales = rounds(15);

/** A print program that notes when the first byte reaches it, as long as there is no note. */
export function notingPrinter(folder) {
  const program = join(folder, 'lp');
  const note = join(folder, 'first-byte');
  const script = `#!/bin/sh\nhead -c 1 >/dev/null\ndate +%s%N >"${note}.new"\nmv -n "${note}.new" "${note}"\ncat >/dev/null\n`;
  writeFileSync(program, script, { mode: 0o755 });
  return { program, note };
}

/** From the moment in which the page has noted that something is saved (`savedAt`) to the first byte at the printer. */
export async function timeToPrinter(page, note, save) {
  rmSync(note, { force: true });
  await save();
  for (let waited = 0; !existsSync(note); waited += 20) {
    if (waited > 30_000) throw new Error('Nothing printed within 30 seconds');
    await wait(20);
  }
  return Number(readFileSync(note, 'utf8')) / 1e6 - (await page.evaluate(() => window.savedAt));
}

export const printerRow = (what, times) => [
  `${what} to first byte at the printer, median`,
  `${Math.round(median(times))} ms`,
];

async function hundredLines() {
  const { printHundredLines } = await load('src/printing/testing/hundred-lines.ts');
  const times = Array.from({ length: receipts }, () => {
    const begun = performance.now();
    printHundredLines();
    return performance.now() - begun;
  });
  return times;
}

/** The till logs the moment in which a sale is saved. */
const noteSavedSale = () => {
  const { log } = console;
  console.log = (...words) => {
    if (String(words[0]).includes('settlementSales')) window.savedAt = Date.now();
    log(...words);
  };
};

async function sell(page) {
  await scan(page, '1184');
  await page.keyboard.press('F8');
  await page.waitForSelector('#submit_results_money');
  await wait(500);
  await page.keyboard.press('Enter');
}

async function savedSalesToPrinter(page, note) {
  await page.reload();
  await logIn(page);
  await page.evaluate(noteSavedSale);
  const times = [];
  for (let sale = 0; sale < sales; sale++) {
    times.push(await timeToPrinter(page, note, () => sell(page)));
    await wait(500);
  }
  return times;
}

export const receiptRows = async (page, note) => [
  medianRow('A receipt of 100 lines to bytes', await hundredLines()),
  printerRow('Saved sale', await savedSalesToPrinter(page, note)),
];
