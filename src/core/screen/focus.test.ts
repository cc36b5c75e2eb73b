// @vitest-environment happy-dom
import { beforeAll, expect, test } from 'vitest';
import { keepFocusOnPress, markText } from './focus';

// One registration serves all rows, since the listeners sit on the document and not on a field.
beforeAll(() => keepFocusOnPress(document));

interface Typed {
  /** Keys since the cursor came. */
  keys?: string[];
  inputmode?: string;
  class?: string;
  /**
   * False leaves out the listener for focus, so the focus event that a press sends again finds
   * nobody to mark the text.
   */
  marks?: boolean;
}

test.each<[string, Typed, boolean]>([
  ['a figure is typed over', { inputmode: 'numeric' }, true],
  ['also while it is typed', { inputmode: 'decimal', keys: ['4'] }, true],
  ['a code that had its Enter is typed over', { keys: ['4', 'Enter'] }, true],
  ['half a code is mended', { keys: ['Enter', '4'] }, false],
  ['so is half a name', { keys: ['Process'] }, false],
  ['so are the parts of a date', { inputmode: 'numeric', class: 'date' }, false],
  ['and remarks', { marks: false }, false],
])('a press into the field that has the cursor: %s', (_, { keys = [], marks = true, ...look }, isMarked) => {
  const field = document.body.appendChild(document.createElement('input'));
  for (const [name, value] of Object.entries(look)) field.setAttribute(name, value);
  if (marks) field.addEventListener('focus', markText);
  field.value = '40';
  field.focus();
  for (const key of keys) field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  // Undoes the mark that coming into the field has set: the caret now stands behind both
  // characters of "40", so a selection that starts at 0 afterwards can only come from the press.
  field.setSelectionRange(2, 2);
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  field.dispatchEvent(press);
  const release = new MouseEvent('mouseup', { bubbles: true, cancelable: true });
  field.dispatchEvent(release);
  // A marked text needs both defaults prevented, as either could take the mark away. Otherwise the
  // browser places the caret itself.
  expect([field.selectionStart, press.defaultPrevented, release.defaultPrevented]).toEqual(
    isMarked ? [0, true, true] : [2, false, false],
  );
  field.remove();
});
