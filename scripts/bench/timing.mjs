/** What all measurements need. */

export const median = (times) => times.sort((one, other) => one - other)[Math.floor(times.length / 2)];

/**
 * Runs in the page: waits for the next key of that name, and for the first picture after it in which the wanted
 * element is there with its text. The message that an animation frame sends comes when that frame has been painted.
 */
const timeNext = (key, wanted = 'body') => {
  window.shownAfter = new Promise((resolve) => {
    const timed = (event) => {
      if (event.key !== key) return;
      removeEventListener('keydown', timed, true);
      const look = () =>
        requestAnimationFrame(() => {
          const element = document.querySelector(wanted);
          if (!element || element.value === '') return look();
          const painted = new MessageChannel();
          painted.port1.onmessage = () => resolve(performance.now() - event.timeStamp);
          painted.port2.postMessage(null);
        });
      look();
    };
    addEventListener('keydown', timed, true);
  });
};

async function timeOf(page, key, wanted, act) {
  await page.evaluate(timeNext, key, wanted);
  await act();
  return page.evaluate(() => window.shownAfter);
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

export async function scan(page, text) {
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

/** The same from the end of a scanned code. */
export const timeScan = (page, text, wanted) => timeOf(page, 'Enter', wanted, () => scan(page, text));

/** Their median, as a row for the table. */
export const medianRow = (what, times) => [`${what}, median`, `${median(times).toFixed(1)} ms`];
