// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { keyName } from './key-names';
import { followStruck, newTypedAhead, takeStruck } from './typed-ahead';

/**
 * Milliseconds between two keys. `scanPause` has to lie above 5 and at most at 120, or the cases
 * below change sides.
 */
const [byHand, byScanner] = [120, 5];

test.each<[string, string[], number, string]>([
  ['takes the place of what is marked', ['1', '2'], byHand, '12'],
  ['up to its Enter, with which another begins', ['1', '2', 'Enter', '7'], byHand, '12'],
  ['but for what a scanner types', ['6', '9', '0', '1', 'Enter'], byScanner, 'unknown'],
])('text that was typed before a box came over its field %s', (_, keys, pause, stands) => {
  const field = document.body.appendChild(document.createElement('input'));
  field.value = 'unknown';
  // The marked text is what `setRangeText` replaces; unmarked, the old text would stay beside the
  // new.
  field.select();
  const ahead = newTypedAhead();
  for (const [place, key] of keys.entries()) {
    const event = new KeyboardEvent('keydown', { key });
    // An own property hides the event's read-only `timeStamp`. By scanner, "6" at 0 is kept at
    // first, then "9" at 5 wipes it and ends the collecting, so `typeInto` finds no text.
    Object.defineProperty(event, 'timeStamp', { value: place * pause });
    ahead.follow(event);
  }
  ahead.typeInto(field);
  expect(field.value).toBe(stands);
  field.remove();
});

const mobile = [...'139'];

test.each<[string, string[], ReturnType<typeof takeStruck>]>([
  ['is looked for behind its Enter', ['5', 'F4', ...mobile, 'Enter', 'F8'], { text: '139', isEntered: true }],
  ['or behind a key that does something for him', ['F4', ...mobile, 'F8'], { text: '139', isEntered: true }],
  ['goes on in his field', ['F4', '1', '4', 'Backspace', '3'], { text: '13', isEntered: false }],
  ['begins there', ['F4'], { text: '', isEntered: false }],
  ['was meant for something else', [...mobile, 'Enter'], null],
])('what was typed under the busy overlay for a customer %s', (_, keys, typed) => {
  // Keys struck outside the overlay empty the list, so this F4 leads nowhere: in the last case
  // "139" stands without a leading key and gives null.
  for (const key of ['F4', '7']) strike(key, false);
  for (const key of keys) strike(key, true);
  expect(takeStruck('f4')).toEqual(typed);
  // Taking empties the list, whatever came out of it.
  expect(takeStruck('f4')).toBeNull();
});

function strike(key: string, isUnder: boolean): void {
  const event = new KeyboardEvent('keydown', { key });
  followStruck(event, keyName(event), '', isUnder);
}
