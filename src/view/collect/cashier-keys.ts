/** How the cashier moves through the screen by keys, and the functions whose keys no shop can change. */
import type { KeyName } from '@/core/screen/key-names';
import type { KeyHandler } from '@/core/screen/keys';
import { fixedShortcuts, functionOf } from '@/core/screen/shortcuts';
import { shortFun } from '@/global/quick-keys';
import { choose } from './cart/add-to-cart';
import { eidtTr } from './cart/cart-editing';
import { type Direction, movedPlace, widened } from './cart/list-keys';
import type { Cashier } from './cashier';
import { getBaseList, type Sale } from './sale-state';
import { soldList } from './sold-lists';

/** A field needs arrows and Delete for itself, but the scan field only while it holds text. */
const isTyping = ({ target }: KeyboardEvent, scanField: unknown): boolean =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) &&
  (target !== scanField || target.value !== '');

/** A refused code stands marked in the scan field until the next one takes its place: nobody is typing there. */
const isRefused = ({ target }: KeyboardEvent, scanField: unknown, { barCode }: Cashier['screen']): boolean =>
  target instanceof HTMLInputElement &&
  target === scanField &&
  target.value === barCode &&
  target.selectionStart === 0 &&
  target.selectionEnd === barCode.length;

const marks = (sale: Sale) => getBaseList(sale).map((line) => Boolean(line.checked));

const moveChoice = (sale: Sale, direction: Direction): void =>
  choose(sale, getBaseList(sale)[movedPlace(marks(sale), direction)]);

function widenChoice(sale: Sale, direction: Direction): void {
  for (const [place, on] of widened(marks(sale), direction).entries()) {
    const line = getBaseList(sale)[place];
    if (line && on) line.checked = true;
  }
}

/** Left and right change the units, where there can be more than one. */
function stepChosen(sale: Sale, direction: 'left' | 'right'): unknown {
  const { quantity } = soldList(sale);
  return quantity && eidtTr(sale, direction, quantity.step);
}

/** Marks the selected lines for a counter's guide, or takes the marks away. */
function markForGuide(sale: Sale): void {
  for (const line of sale.salesGoodsList) if (line.checked) line.guideChecked = !line.guideChecked;
}

/** These keys also work while a quantity is typed. Delete doesn't: there it changes the text. */
export const functionKeys: Record<KeyName, KeyHandler> = Object.fromEntries(
  fixedShortcuts.filter(({ key }) => key !== 'delete').map(({ key, entry }) => [key, () => shortFun(entry)]),
);

/** `scanField` gives the element in which codes are scanned. */
export function cashierKeys(
  { sale, screen, focusCode }: Cashier,
  scanField: () => unknown,
): Record<KeyName, KeyHandler> {
  const step =
    (direction: 'left' | 'right'): KeyHandler =>
    (event) =>
      isTyping(event, scanField()) && !isRefused(event, scanField(), screen)
        ? false
        : stepChosen(sale, direction);
  return {
    ...functionKeys,
    arrowup: () => moveChoice(sale, 'up'),
    arrowdown: () => moveChoice(sale, 'down'),
    'shift+arrowup': () => widenChoice(sale, 'up'),
    'shift+arrowdown': () => widenChoice(sale, 'down'),
    arrowleft: step('left'),
    arrowright: step('right'),
    delete: (event) => (isTyping(event, scanField()) ? false : shortFun(functionOf('delTr').entry)),
    'shift+space': () => markForGuide(sale),
    escape: () => {
      Object.assign(screen, { barCode: '', notice: '' });
      focusCode();
    },
  };
}
