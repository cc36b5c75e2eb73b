/** The windows that shops have, from the small terminal with its touch screen on. The last one is that of all tests. */
import type { Page } from 'playwright-core';

const sizes = [
  { width: 1024, height: 768 },
  { width: 1280, height: 800 },
  { width: 1366, height: 768 },
];

/** By the sizes: what a finger can't press there, and which sums, days and barcodes aren't read whole. */
export async function findCutOff(page: Page): Promise<Record<string, string[]>> {
  const found: Record<string, string[]> = {};
  for (const size of sizes) {
    await page.setViewportSize(size);
    const faults = await page.evaluate(findFaults);
    if (faults.length > 0) found[`${size.width} × ${size.height}`] = faults;
  }
  return found;
}

/** Runs in the page: what lies on top is looked at. */
function findFaults(): string[] {
  const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  const layer = middle?.closest('dialog') ?? document.body;

  const pressed = 'button, input, select, textarea';
  const figures = /\d\.\d\d(?![\d.])|\d{4}-\d\d-\d\d|\d{13}/;
  const hasFigures = ({ childNodes }: Element) =>
    [...childNodes].some((node) => node instanceof Text && figures.test(node.data));
  const isSeen = (part: Element) =>
    part.checkVisibility({ opacityProperty: true, visibilityProperty: true }) && !part.closest('[popover]');

  /** From where to where it is shown: a list is scrolled up and down. */
  function heightOf(part: Element): [top: number, bottom: number] {
    let { top, bottom } = part.getBoundingClientRect();
    for (let around = part.parentElement; around; around = around.parentElement) {
      if (!/auto|scroll/.test(getComputedStyle(around).overflowY)) continue;
      const frame = around.getBoundingClientRect();
      top = Math.max(top, frame.top);
      bottom = Math.min(bottom, frame.bottom);
    }
    return [top, bottom];
  }

  /** A finger on its middle or on one of its edges meets something else, or nothing. A label does what its field does. */
  function isCovered(part: Element): boolean {
    const { left, right } = part.getBoundingClientRect();
    const [top, bottom] = heightOf(part);
    // Of a row that is pressed as a whole, nothing takes a finger by itself.
    if (bottom - top < 4 || getComputedStyle(part).pointerEvents === 'none') return false;
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    const line: [x: number, y: number][] = [
      [x, y],
      [left + 2, y],
      [right - 2, y],
    ];
    // Lines of text reach a little into each other.
    const points: typeof line = part.matches(pressed) ? [...line, [x, top + 2], [x, bottom - 2]] : line;
    return points.some((point) => {
      const hit = document.elementFromPoint(...point);
      return !part.contains(hit) && !hit?.closest('label')?.contains(part);
    });
  }

  /** Its text has no room. Only a field for words may hold more than it shows. */
  function isCut(part: Element): boolean {
    if (part instanceof HTMLInputElement && !/^[\d.]+$/.test(part.value)) return false;
    const isWider = ({ scrollWidth, clientWidth }: Element) =>
      clientWidth > 0 && scrollWidth > clientWidth + 1;
    if ([part, ...part.querySelectorAll('*')].some(isWider)) return true;
    const text = document.createRange();
    text.selectNodeContents(part);
    const [inner, outer] = [text.getBoundingClientRect(), part.getBoundingClientRect()];
    return inner.width > 0 && (inner.left < outer.left - 1 || inner.right > outer.right + 1);
  }

  const parts = [...layer.querySelectorAll('*')].filter(
    (part) => (part.matches(pressed) || hasFigures(part)) && isSeen(part),
  );
  const nameOf = (part: Element) =>
    part.textContent?.trim() || part.ariaLabel || part.getAttribute('placeholder') || part.outerHTML;
  return [
    ...parts.filter(isCovered).map((part) => `${nameOf(part)}: covered`),
    ...parts.filter(isCut).map((part) => `${nameOf(part)}: cut`),
  ];
}
