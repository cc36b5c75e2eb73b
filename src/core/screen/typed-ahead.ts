import type { KeyName } from './key-names';
import { scanPause } from './scans';
import { forgetUntaken } from './untaken';

/** What was typed by hand before something came over the field goes on into it afterwards. */
export function newTypedAhead() {
  let text = '';
  let lastAt = Number.NEGATIVE_INFINITY;
  let isOver = false;
  return {
    /**
     * True for what will go on into the field. A code that was scanned finds its own way; with the first Enter another
     * text would begin.
     */
    follow({ key, timeStamp, ctrlKey, altKey }: KeyboardEvent): boolean {
      const isScanned = timeStamp - lastAt < scanPause;
      lastAt = timeStamp;
      if (isScanned && !isOver) text = '';
      isOver ||= isScanned || key === 'Enter';
      const isKept = !isOver && key.length === 1 && !ctrlKey && !altKey;
      if (isKept) text += key;
      return isKept;
    },
    typeInto(field: Element | null): void {
      if (!text || !(field instanceof HTMLInputElement) || !field.isConnected || field.readOnly) return;
      const { selectionStart, selectionEnd } = field;
      if (selectionStart === null) return;
      field.setRangeText(text, selectionStart, selectionEnd!, 'end');
      field.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}

/** Keys that lead somewhere, or look for what was typed before them. */
const leads = /^(enter|f\d+)$/;

/** Characters and such keys, struck under the busy overlay. The next key behind it forgets them. */
let struck: string[] = [];

/** Sees every key. `code`: what was scanned up to this key finds its own way. */
export function followStruck({ key }: KeyboardEvent, name: KeyName, code: string, isUnder: boolean): void {
  if (!isUnder) struck = [];
  else if (code) struck.splice(-code.length);
  else if (name === 'backspace' && struck.at(-1)?.length === 1) struck.pop();
  else if (name.length === 1 || leads.test(name)) struck.push(name.length === 1 ? key : name);
}

/**
 * What was typed under the overlay behind the key that leads to its field. `isHome`: the cursor goes there by itself, so
 * the key may be missing. It counts now. `isEntered`: Enter or a function key followed. Null: nobody went there.
 */
export function takeStruck(key: KeyName, isHome = false): { text: string; isEntered: boolean } | null {
  const place = struck.lastIndexOf(key);
  const typed = struck.slice(place + 1);
  struck = [];
  const end = typed.findIndex((each) => leads.test(each));
  const text = (end < 0 ? typed : typed.slice(0, end)).join('');
  if (place < 0 && !(isHome && text)) return null;
  forgetUntaken();
  return { text, isEntered: text !== '' && end >= 0 };
}
