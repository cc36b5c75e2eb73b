import { isPressedAgain, type Pressed, worksOnce } from './double-press';
import { keyFromText } from './key-names';
import { isTooEarly } from './seen';

/** A click counts as the key that its button names. Without one only main buttons count: steps are clicked quickly. */
function pressedBy(hit: Element): Pressed {
  const key = keyFromText(hit.querySelector?.('kbd')?.textContent ?? '');
  if (worksOnce(key)) return key;
  return hit.matches?.('.main, .danger') ? hit : '';
}

/**
 * A dialog may have come or gone under the cashier's hand: a click from before doesn't mean what lies there now. The
 * second half of a double click is meant for what the first hit.
 */
export function keepClicksToWhatWasSeen(page: Document): void {
  let last: EventTarget | null = null;
  page.addEventListener(
    'click',
    (event) => {
      const hit = (event.target as Element).closest?.('button') ?? (event.target as Element);
      // A click that the browser makes of a key was checked when the key came.
      const isAgain = event.detail > 0 && isPressedAgain(pressedBy(hit), event);
      if (isTooEarly(event) || isAgain || (event.detail > 1 && hit !== last)) {
        event.preventDefault();
        event.stopPropagation();
      } else last = hit;
    },
    { capture: true },
  );
}
