/** What all measurements need. */
import { setTimeout as wait } from 'node:timers/promises';

/**
 * How often a figure is taken. With `--once` that is a single time, with less in the cart: only to see that it still can
 * be taken.
 */
export const rounds = (count, once = 1) => (process.argv.includes('--once') ? once : count);

/** Twenty a second. */
const betweenScans = 50;

/** The time within which this share of the measurements was over. */
const within = (share, times) => times.sort((one, other) => one - other)[Math.floor(times.length * share)];

export const median = (times) => within(0.5, times);

/**
 * Runs in each page before the till does: `window.painted` waits for the first picture that shows the wanted element,
 * a field with its text, and tells how many frames that took. The message that an animation frame sends comes when that frame has been painted.
 */
export const addPainted = () => {
  window.painted = (wanted) =>
    new Promise((resolve, reject) => {
      const begun = performance.now();
      let frames = 0;
      const look = () =>
        requestAnimationFrame(() => {
          frames += 1;
          const element = document.querySelector(wanted);
          if (!element || (element.matches('input, output') && element.value === '')) {
            if (performance.now() - begun < 30_000) look();
            else reject(new Error(`Not shown within 30 seconds: ${wanted}`));
            return;
          }
          const sent = new MessageChannel();
          sent.port1.onmessage = () => resolve(frames);
          sent.port2.postMessage(null);
        });
      look();
    });
};

/**
 * Runs in the page: waits for the next key of that name, and for the first picture after it in which the wanted
 * element is there with its text.
 */
const timeNext = (key, wanted = 'body') => {
  window.shownAfter = new Promise((resolve, reject) => {
    const timed = (event) => {
      if (event.key !== key) return;
      removeEventListener('keydown', timed, true);
      const begun = performance.now();
      window.painted(wanted).then(() => resolve(performance.now() - begun), reject);
    };
    addEventListener('keydown', timed, true);
  });
};

async function timeOf(page, key, wanted, act) {
  await page.evaluate(timeNext, key, wanted);
  await act();
  return page.evaluate(() => window.shownAfter);
}

/** A cashier looks at the page before he presses a key: what he presses while it stands still may not count. */
export function pressByHand(page) {
  const down = page.keyboard.down.bind(page.keyboard);
  page.keyboard.down = async (...stroke) => {
    await page.evaluate(() => new Promise(requestAnimationFrame));
    await down(...stroke);
  };
}

/** Keys that are held down together, the last one last. */
export async function press(page, ...keys) {
  for (const key of keys) await page.keyboard.down(key);
  for (const key of keys.toReversed()) await page.keyboard.up(key);
}

/** From a press of the key, or of several together, to the first picture that shows the wanted element. */
export const timeTo = (page, keys, wanted) => {
  const together = [keys].flat();
  return timeOf(page, together.at(-1), wanted, () => press(page, ...together));
};

/** The connection through which scans reach each page. */
const scanners = new WeakMap();

/** As a scanner types a code: each key says when it was struck, so that its pace holds on a busy machine. */
export async function scan(page, text) {
  if (!scanners.has(page)) scanners.set(page, await page.createCDPSession());
  const strike = (stroke) => scanners.get(page).send('Input.dispatchKeyEvent', stroke);
  const begun = Date.now();
  for (const [place, key] of [...text, 'Enter'].entries()) {
    const timestamp = (begun + place) / 1000;
    await strike({ type: 'keyDown', key, text: key === 'Enter' ? '\r' : key, timestamp });
    await strike({ type: 'keyUp', key });
  }
}

/** As `timeTo`, from the end of a scanned code. */
export const timeScan = (page, text, wanted) => timeOf(page, 'Enter', wanted, () => scan(page, text));

/** Codes that follow each other as fast as a practised hand scans them. */
export async function scanInBurst(page, codes) {
  const begun = performance.now();
  for (const [place, code] of codes.entries()) {
    await scan(page, code);
    await wait(begun + (place + 1) * betweenScans - performance.now());
  }
  await wait(500);
}

export const medianRow = (what, times) => [`${what}, median`, `${median(times).toFixed(1)} ms`];

/** A count of 0 is a fault: the page has changed, and the bench looks in the wrong place. */
export function shareRow(what, count, all) {
  if (count === 0) throw new Error(`None: ${what}`);
  return [what, `${count} of ${all}`];
}

/** What only one in twenty exceeds. */
export const slowRow = (what, times) => [`${what}, 95th percentile`, `${within(0.95, times).toFixed(1)} ms`];
