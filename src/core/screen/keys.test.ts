// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { showBusy } from './busy-overlay';
import { offerHomeFocus } from './focus';
import { dispatchKey, type KeyLayer, type KeyPlace, keyFromText, listenToKeys } from './keys';
import { awaitLateCodes, lateCodes } from './scans';

const takenBack: (() => void)[] = [];
let now = 0;

beforeEach(() => {
  // Far from any earlier key.
  now += 10_000;
});
afterEach(() => {
  for (const takeBack of takenBack.splice(0)) takeBack();
});

const listen = (layer: KeyLayer) => takenBack.push(listenToKeys(layer));

/** Presses a key and tells whether the browser was kept from using it. */
function press(key: string, init: KeyboardEventInit = {}, after = 1000): boolean {
  now += after;
  const event = new KeyboardEvent('keydown', { key, cancelable: true, ...init });
  Object.defineProperties(event, { timeStamp: { value: now }, target: { value: document.activeElement } });
  dispatchKey(event);
  return event.defaultPrevented;
}

test.each<[KeyPlace[], string]>([
  [['global'], 'global'],
  [['global', 'screen'], 'screen'],
  [['part', 'screen', 'global'], 'part'],
  [['global', 'screen', 'part', 'dialog'], 'dialog'],
  [['screen', 'box', 'dialog'], 'box'],
  [['global', 'lock', 'screen', 'box', 'dialog'], 'lock'],
  [['box', 'dialog', 'always'], 'always'],
  [['always', 'lock'], 'lock'],
])('of %j the key reaches only: %s', (open, reached) => {
  const got: string[] = [];
  for (const place of open) listen({ place, keys: { f5: () => got.push(place) } });
  press('F5');
  expect(got).toEqual([reached]);
});

test('a dialog keeps keys that it does not use from the screen', () => {
  const onScreen = vi.fn();
  listen({ place: 'screen', keys: { enter: onScreen } });
  listen({ place: 'dialog', keys: {} });
  press('Enter');
  expect(onScreen).not.toHaveBeenCalled();
});

test('what the screen passes on reaches the global keys', () => {
  const global = vi.fn();
  listen({ place: 'global', keys: { 'ctrl+f8': global } });
  listen({ place: 'screen', keys: { 'ctrl+f8': () => false } });
  expect(press('F8', { ctrlKey: true })).toBe(true);
  expect(global).toHaveBeenCalledOnce();
});

test('the busy overlay swallows every key', () => {
  const lock = vi.fn();
  listen({ place: 'lock', keys: { a: lock } });
  takenBack.push(showBusy(''));
  expect(press('a')).toBe(true);
  expect(lock).not.toHaveBeenCalled();
});

test('a blank within a scanned code is typing, a blank pressed by hand is a key', () => {
  const space = vi.fn();
  listen({ place: 'screen', keys: { space } });
  for (const character of '69 01') press(character, {}, 5);
  expect(space).not.toHaveBeenCalled();
  press('Enter', {}, 5);
  press(' ', {}, 5);
  expect(space).toHaveBeenCalledOnce();
});

test.each<[string, KeyPlace[], { busy?: true; scans?: true | KeyPlace; typing?: true }, string]>([
  ['the screen reads it in its own fields', ['screen'], { typing: true }, 'enter on the screen'],
  ['a box answers nothing with it', ['screen', 'box'], {}, 'for the cart'],
  ['so does the busy overlay', ['screen'], { busy: true, typing: true }, 'for the cart'],
  ['a screen that wants codes, also under a box', ['screen', 'box'], { scans: true, typing: true }, 'screen'],
  ['what the screen leaves to a part of it', ['part', 'screen'], { scans: 'part' }, 'part'],
  ['a dialog that wants codes', ['screen', 'dialog'], { scans: true, typing: true }, 'dialog'],
  ['also under a box and the overlay', ['dialog', 'box'], { scans: true, busy: true }, 'dialog'],
  ['a dialog with a field that is typed in', ['screen', 'dialog'], { typing: true }, 'enter on the dialog'],
  ['a dialog without one', ['screen', 'dialog'], {}, 'for the cart'],
  ['the lock screen', ['dialog', 'box', 'lock'], { scans: true, typing: true }, 'enter on the lock'],
])('a scanned code reaches one place: %s', (_, open, { busy, scans, typing }, reached) => {
  awaitLateCodes();
  const got: string[] = [];
  for (const place of open) {
    const scan = (scans === place || scans === true) && place !== 'lock' ? () => got.push(place) : undefined;
    listen({ place, scan, keys: { enter: () => got.push(`enter on the ${place}`) } });
  }
  if (busy) takenBack.push(showBusy(''));
  const field = document.createElement('input');
  document.body.append(field);
  if (typing) field.focus();
  for (const character of '6901') press(character, {}, 5);
  press('Enter', {}, 5);
  field.remove();
  expect([...got, ...lateCodes.map(() => 'for the cart')]).toEqual([reached]);
});

test('a key held down confirms once', () => {
  const enter = vi.fn();
  listen({ place: 'box', keys: { enter } });
  press('Enter');
  expect(press('Enter', { repeat: true })).toBe(true);
  expect(enter).toHaveBeenCalledOnce();
});

test('a double press answers nothing that the first one has opened, and switches nothing back', () => {
  const used: string[] = [];
  const open = (place: KeyPlace) => listen({ place, keys: { enter: () => used.push(place) } });
  const keys = { enter: () => open('box'), f5: () => used.push('f5'), 'ctrl+9': () => used.push('ctrl+9') };
  listen({ place: 'dialog', keys });
  for (const init of [{ key: 'F5' }, { key: '9', ctrlKey: true }, { key: 'Enter' }]) {
    press(init.key, init);
    // Impatience may press three times.
    press(init.key, init, 100);
    press(init.key, init, 150);
  }
  expect(used).toEqual(['f5', 'ctrl+9']);
  press('Enter', {}, 100);
  expect(used.at(-1)).toBe('box');
});

test('another key in between shows that the cashier has gone on: Enter works at once', () => {
  const enter = vi.fn();
  listen({ place: 'screen', keys: { enter } });
  press('Enter');
  press('5', {}, 80);
  press('Enter', {}, 80);
  expect(enter).toHaveBeenCalledTimes(2);
});

test('the browser gets typing, but no key that would leave or cover the till', () => {
  listen({ place: 'dialog', keys: {} });
  expect([press('F5'), press('r', { ctrlKey: true }), press('ArrowLeft', { altKey: true })]).toEqual([
    true,
    true,
    true,
  ]);
  expect([press('a'), press('Backspace'), press('v', { ctrlKey: true })]).toEqual([false, false, false]);
});

test('keys of an input method at work are left to it', () => {
  const enter = vi.fn();
  listen({ place: 'screen', keys: { enter } });
  press('Enter', { isComposing: true });
  expect(enter).not.toHaveBeenCalled();
});

test('typing without a cursor goes to the main field of the screen, unless a dialog is open', () => {
  const focus = vi.fn();
  takenBack.push(offerHomeFocus(focus));
  press('6');
  expect(focus).toHaveBeenCalledOnce();
  listen({ place: 'dialog', keys: {} });
  press('6');
  expect(focus).toHaveBeenCalledOnce();
});

test.each([
  ['F5', 'f5'],
  ['CTRL+DEL', 'ctrl+delete'],
  ['shift+ctrl+Up', 'ctrl+shift+arrowup'],
])('the table writes %s for %s', (text, name) => {
  expect(keyFromText(text)).toBe(name);
});

test('the end of a code after which the scanner paused is no part of the next one', () => {
  awaitLateCodes();
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  const scan = (text: string, pauseBeforeLast = 5) => {
    for (const [place, character] of [...text].entries()) {
      press(character, {}, place === text.length - 1 ? pauseBeforeLast : 5);
      field.value += character;
    }
    press('Enter', {}, 5);
  };
  scan('6901234', 80);
  field.value = '';
  listen({ place: 'box', keys: {} });
  scan('6905678');
  field.remove();
  expect(lateCodes).toEqual(['6905678']);
});
