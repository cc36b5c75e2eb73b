/** Prints how fast the built till is on this machine, and how much memory it takes. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { cashierScreenRows } from './bench/cashier-screen.mjs';
import { codeRows } from './bench/codes.mjs';
import { conversionRows } from './bench/conversions.mjs';
import { deliveryRows } from './bench/deliveries.mjs';
import { exchangeRows } from './bench/exchange.mjs';
import { labelRows } from './bench/labels.mjs';
import { membershipRows } from './bench/memberships.mjs';
import { modeRows } from './bench/modes.mjs';
import { paymentRows } from './bench/payment.mjs';
import { promotionRows } from './bench/promotions.mjs';
import { notingPrinter, receiptRows } from './bench/receipt.mjs';
import { rechargeRows } from './bench/recharge.mjs';
import { returnRows } from './bench/returns.mjs';
import { salesRecordRows } from './bench/sales-records.mjs';
import { serviceCardRows } from './bench/service-cards.mjs';
import { takingsRows } from './bench/takings.mjs';
import { addPainted, medianRow, pressByHand, slowRow } from './bench/timing.mjs';
import { findBrowser, needBrowser } from './browser.mjs';
import { prepare, root } from './prepare.mjs';

await prepare();
needBrowser();
const { launch } = await import('puppeteer-core');

const folder = mkdtempSync(join(tmpdir(), 'till-bench-'));
const printer = notingPrinter(folder);
/**
 * The last three entries win over variables of the same name in the caller's environment, so the
 * till works in the temporary folder.
 */
const environment = {
  ...process.env,
  TILL_DATA: folder,
  TILL_CONFIG: join(folder, 'config'),
  TILL_LP: printer.program,
};

/** Starts the till, opens its page and measures until the login form can be used. */
async function open() {
  // The clock covers the start of the browser as well as that of the till.
  const begun = performance.now();
  const till = spawn(process.execPath, [join(root, 'scripts/start.mjs'), '--serve'], {
    env: environment,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Listened for from the start: if the till ended before `close` asked, a later `once` would wait
  // forever.
  const ended = once(till, 'exit');
  process.on('exit', () => till.kill());
  // Not awaited yet, so the browser starts while the till does.
  const launched = launch({
    executablePath: findBrowser(),
    pipe: true,
    // As in the till's own windows: reporting each request would cost the page time.
    networkEnabled: false,
    defaultViewport: { width: 1366, height: 768 },
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  // The first output of the till has to hold its address. `race` also handles the promise that
  // loses, so the timer's late error goes unnoticed once the till has spoken.
  const [line] = await Promise.race([
    once(till.stdout, 'data'),
    wait(30_000).then(() => {
      throw new Error('The till gave no address within 30 seconds');
    }),
  ]);
  const browser = await launched;
  const page = await browser.newPage();
  // Must come before `goto`. It runs again in each new document, so the reloads between the
  // measurements keep it.
  await page.evaluateOnNewDocument(addPainted);
  pressByHand(page);
  await page.goto(/http:\S+/.exec(line)[0]);
  await page.waitForSelector('input[type=password]');
  const milliseconds = performance.now() - begun;
  // Waits until the till has ended, so that its folder can be removed afterwards.
  const close = async () => {
    await browser.close();
    till.kill();
    await ended;
  };
  return { till, page, milliseconds, close };
}

/** Durations of calls as the page makes them: it waits for each answer. */
const callBackend = (count) =>
  Array.from({ length: count }, () => {
    const begun = performance.now();
    const request = new XMLHttpRequest();
    // `false` makes the request synchronous: `send` returns only with the answer, so the
    // difference is the whole round trip.
    request.open('POST', `/backend${location.search}`, false);
    request.setRequestHeader('content-type', 'application/json');
    request.send('{"className":"com.qom.common.config.Global","methodName":"checkSyncDate","args":[]}');
    return performance.now() - begun;
  });

/** Memory of processes in MB, what they share counted once. Only Linux tells. */
function memoryOf(pids) {
  // Pss charges each process its share of a common page, which is why a plain sum is right. 409600
  // kB and 204800 kB make 600 MB.
  const kilobytes = pids.map(
    (pid) => /^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))[1],
  );
  return `${Math.round(kilobytes.reduce((sum, each) => sum + Number(each), 0) / 1024)} MB`;
}

/**
 * The numbers are separated by spaces, with one after the last: "812 815 " gives two once the
 * empty piece is dropped.
 */
const childrenOf = (pid) =>
  readFileSync(`/proc/${pid}/task/${pid}/children`, 'utf8').split(' ').filter(Boolean);

// The figures of this first start are dropped; the row tells of the second start, on a folder that
// has been used.
await (await open()).close();
const { till, page, milliseconds, close } = await open();
try {
  const durations = await page.evaluate(callBackend, 1000);
  // Lets the processes settle after the thousand calls, since the memory rows speak of idle ones.
  await wait(2000);

  const rows = [
    ['Start to a usable login form', `${Math.round(milliseconds)} ms`],
    medianRow('One backend call', durations),
    slowRow('One backend call', durations),
  ];
  if (process.platform === 'linux') {
    // A session with the browser itself, not with the page, lists the processes of the whole
    // browser.
    const session = await page.browser().target().createCDPSession();
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    rows.push(
      ['Memory of the idle main process', memoryOf([till.pid])],
      ['Memory of the idle page host', memoryOf(childrenOf(till.pid))],
      ['Memory of the browser with the login form', memoryOf(processInfo.map(({ id }) => id))],
    );
  }
  // The order matters from here on, for all share one page and one store. The cashier screen comes
  // first: it expects the login form, registers the till and adds the many goods that later
  // measurements scan. The exchange needs a stored sale, and the conversions go on from the screen
  // they find, without a reload.
  rows.push(...(await cashierScreenRows(page, folder)), ...(await paymentRows(page, folder)));
  rows.push(...(await deliveryRows(page, folder)));
  rows.push(...(await returnRows(page, folder)));
  rows.push(...(await exchangeRows(page, folder)));
  rows.push(...(await promotionRows(page)));
  rows.push(...(await codeRows(page)));
  rows.push(...(await modeRows(page, folder)));
  if (process.platform === 'linux') rows.push(...(await receiptRows(page, printer.note)));
  rows.push(...(await labelRows(page)));
  rows.push(...(await takingsRows(page, folder)));
  rows.push(...(await salesRecordRows(page, folder)));
  rows.push(...(await conversionRows(page, printer.note)));
  rows.push(...(await serviceCardRows(page, folder, printer.note)));
  rows.push(...(await rechargeRows(page, folder, printer.note)));
  rows.push(...(await membershipRows(page, folder, printer.note)));
  // Labels are padded to 60 characters so that the figures line up.
  for (const [what, figure] of rows) console.log(`${what.padEnd(60)}${figure}`);
} finally {
  // Runs after a failed measurement too. The till must be gone before its folder is, and the
  // retries help where Windows still holds a file for a moment.
  await close();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
