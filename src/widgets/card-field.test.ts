// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type App, createApp, h } from 'vue';
import { messageBoxes } from '@/core/screen/message-boxes';
import CardField from './CardField.vue';

const read = vi.fn();
let form: App | undefined;

/**
 * Mounted inside the document, since the input is looked up there; the settings go to the field as
 * its props.
 */
function mount(settings: object): HTMLInputElement {
  form = createApp(() => h(CardField, { ...settings, onRead: read }));
  form.mount(document.body.appendChild(document.createElement('div')));
  return document.querySelector('input')!;
}

/** Each key follows the one before after so many milliseconds. */
function type(input: HTMLInputElement, keys: string[], pause: number, location = 0) {
  // A dispatched key event writes nothing into the input, so the character is added by hand, after
  // the event. Names such as "Enter" are longer than one character and add nothing.
  for (const key of keys) {
    input.dispatchEvent(new KeyboardEvent('keydown', { key, location, cancelable: true }));
    if (key.length === 1) input.value += key;
    vi.advanceTimersByTime(pause);
  }
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // The message boxes and the mock are shared by the whole module, so what one case leaves there
  // would be counted in the next.
  form?.unmount();
  document.body.replaceChildren();
  vi.useRealTimers();
  messageBoxes.splice(0);
  read.mockClear();
});

const both = { letters: true };
test.each<[string, object, string, number, string | null]>([
  ['a card read at once', {}, '12345678', 5, '12345678'],
  ['two cards: the second counts', {}, '1234567887654321', 5, '87654321'],
  ['too short', {}, '1234567', 5, null],
  ['typed slowly', {}, '12345678', 700, null],
  ['a letter begins the number anew', {}, 'x12345678', 5, null],
  ['letters where the shop has them', both, 'AB345678', 5, 'AB345678'],
  ['gift cards of any length', { ...both, split: '=' }, '1234567890=42', 5, '1234567890=42'],
])('%s', (_, settings, keys, pause, cardNo) => {
  type(mount(settings), [...keys, 'Enter'], pause);
  // A row with null expects no reading and exactly one refusal; the same eight figures pass with 5
  // ms between keys and fail with 700.
  expect(read.mock.calls).toEqual(cardNo ? [[cardNo]] : []);
  expect(messageBoxes.map(({ text }) => text)).toEqual(cardNo ? [] : ['非正常读卡输入,请重新读卡']);
});
