import { nextTick } from 'vue';
import { endsWithPart } from './ends-with-part';

/**
 * Where typing goes when nothing else asks for it. A scanner types into whatever has the focus, so the focus
 * must never rest on a button or on nothing.
 */
const homes: (() => void)[] = [];

/** A screen or dialog names the field where typing goes on while it is shown. */
export function offerHomeFocus(focus: () => void): () => void {
  homes.push(focus);
  return endsWithPart(() => {
    const place = homes.indexOf(focus);
    if (place >= 0) homes.splice(place, 1);
  });
}

/** Puts the cursor where typing goes on, on what lies on top. */
export function focusHome(): void {
  homes.at(-1)?.();
}

/** What was looked for stays to be read; whatever is typed next takes its place. */
export async function markSearched(): Promise<void> {
  const searched = document.activeElement;
  await nextTick();
  // A box or the busy overlay may lie over it by now.
  const at = [document.activeElement, searched].find((each) => each instanceof HTMLInputElement);
  at?.select();
}

/** After a dialog or box has closed: back to where typing continues, unless something has taken the focus. */
export function focusHomeIfLost(): void {
  const at = document.activeElement;
  if (!at || at === document.body || !at.isConnected) focusHome();
}

/**
 * A dialog that closes gives the focus back to a field, but takes the caret with it when that stood in one of the
 * dialog's own fields: what is typed next would go nowhere.
 */
export function placeCaret(): void {
  const at = document.activeElement;
  if (!(at instanceof HTMLInputElement || at instanceof HTMLTextAreaElement)) return;
  // Fields for dates and the like have no caret.
  if (at.selectionStart !== null) at.setSelectionRange(at.selectionStart, at.selectionEnd);
}

/** Closes a box over a field: a text that is marked there, to be typed over, stays marked. */
export function closeOver(field: Element | null, close: () => void): void {
  const typedInto = field instanceof HTMLInputElement ? field : null;
  const { selectionStart = null, selectionEnd = null } = typedInto ?? {};
  close();
  if (selectionStart !== null) typedInto?.setSelectionRange(selectionStart, selectionEnd);
}

export const isField = (element: Element | null): boolean =>
  Boolean(element?.closest?.('input, select, textarea'));

/** A field in which something can be typed: no ticks, no list, and nothing that only shows its text. */
export const takesText = (element: Element | null): element is HTMLInputElement | HTMLTextAreaElement =>
  Boolean(element?.matches?.('input:not([type=radio], [type=checkbox]), textarea')) &&
  !(element as HTMLInputElement).readOnly;

/** The next character has a place there: the browser drops what is longer than a field may hold. */
export function hasRoom(element: Element | null): boolean {
  if (!takesText(element)) return false;
  const { value, maxLength, selectionStart, selectionEnd } = element;
  return maxLength < 0 || value.length < maxLength || selectionStart !== selectionEnd;
}

/** What is typed next takes the place of the whole text. */
export const isMarked = ({ value, selectionStart, selectionEnd }: HTMLInputElement): boolean =>
  selectionStart === 0 && selectionEnd === value.length;

/** What was typed wasn't taken: it stays to be read, and what is typed next takes its place. The field hears of it. */
export function refuseText(field: Element | null): void {
  if (!takesText(field)) return;
  field.select();
  field.dispatchEvent(new Event('refused'));
}

/** For a field whose text is typed anew whenever the cursor comes. */
export const markText = ({ target }: Event): void => (target as HTMLInputElement).select();

/** Where something was typed since the last Enter. */
const halfTyped = new WeakSet<EventTarget>();

/** For a quantity, an amount or a day, which is typed anew rather than mended. */
export const isFigure = (field: Element): boolean =>
  field.matches('[inputmode=numeric], [inputmode=decimal]');

/**
 * A press into the field that has the cursor already is like coming there anew: a field that marks its text then does so
 * again, so that nothing is hung onto it. Half a code or name can be mended.
 */
function markAgain(event: MouseEvent): void {
  const field = event.target as HTMLInputElement;
  if (!field.matches('input:focus:not(.date)') || (halfTyped.has(field) && !isFigure(field))) return;
  field.dispatchEvent(new FocusEvent('focus'));
  if (!isMarked(field)) return;
  event.preventDefault();
  // When the button is let go over a marked text, the browser would take the mark away.
  field.addEventListener('mouseup', (release) => release.preventDefault(), { once: true });
}

/** A press with mouse or finger moves the cursor into another field, and never out of its own onto nothing. */
export function keepFocusOnPress(page: Document): void {
  page.addEventListener('mousedown', (event) => {
    if (isField(event.target as Element)) markAgain(event);
    else event.preventDefault();
  });
  page.addEventListener(
    'keydown',
    ({ key, target }) => {
      // These keys look for what was typed.
      if (/^(Enter|F\d+)$/.test(key)) halfTyped.delete(target!);
      // An input method says "Process" for each of its keys.
      else if (/^(.|Backspace|Process)$/u.test(key)) halfTyped.add(target!);
    },
    { capture: true },
  );
}

/** Enter in a filled field goes on to the next one while that is empty. False when there is nothing to go on to. */
export function goOnToEmptyField({ target }: Event): boolean {
  if (!(target instanceof HTMLInputElement || target instanceof HTMLSelectElement) || !target.value)
    return false;
  const around = target.closest('form, dialog');
  const fields = [...(around?.querySelectorAll<HTMLInputElement | HTMLSelectElement>('input, select') ?? [])];
  const next = fields[fields.indexOf(target) + 1];
  if (!next || next.value) return false;
  next.focus();
  return true;
}
