// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { showBusy } from './busy-overlay';
import { keepClicksToWhatWasSeen } from './clicks';
import { offerHomeFocus } from './focus';
import { keyFromText } from './key-names';
import { dispatchKey, type KeyLayer, type KeyPlace, listenToKeys } from './keys';
import { passingNotice } from './passing-notice';
import { awaitLateCodes, lateCodes } from './scans';
import { noteStandstill } from './seen';
import { forgetUntaken, noteUntaken } from './untaken';

/**
 * Whatever a test adds to shared state puts its undo function here: layers, fields, the overlay, a
 * home focus.
 */
const takenBack: (() => void)[] = [];
let now = 0;
// Time passes only where a test moves the clock, so gaps of 5 or 100 ms between keys are exact and
// cost no waiting.
vi.spyOn(performance, 'now').mockImplementation(() => now);

beforeEach(() => {
  // Far from any earlier key.
  now += 10_000;
  // What was noted as untaken outlives a test, and would have the first Enter of the next one
  // refused.
  forgetUntaken();
});
afterEach(() => {
  // The splice empties the list while it hands the functions over, so none runs again after a
  // later test. A lock layer that stayed behind would keep all later keys from the layers below
  // it.
  for (const takeBack of takenBack.splice(0)) takeBack();
});

const listen = (layer: KeyLayer) => takenBack.push(listenToKeys(layer));

/** Presses a key and tells whether the browser was kept from using it. */
function press(key: string, init: KeyboardEventInit = {}, after = 1000): boolean {
  // Sets the gap to the key before, which tells a scanner from a hand. The default of a second
  // stands for an unhurried press.
  now += after;
  return arrive(key, now, init);
}

/** The key may have been pressed some time ago, while the page stood still. */
function arrive(key: string, pressedAt: number, init: KeyboardEventInit = {}): boolean {
  // Without cancelable, preventDefault would have no effect and the result would be false for
  // every key.
  const event = new KeyboardEvent('keydown', { key, cancelable: true, ...init });
  // The event goes straight to dispatchKey and is never dispatched in the page, so it has no
  // target of its own. Both properties are read-only, and are therefore defined anew on this one
  // event.
  Object.defineProperties(event, {
    timeStamp: { value: pressedAt },
    target: { value: document.activeElement },
  });
  dispatchKey(event);
  return event.defaultPrevented;
}

const drawn = () => new Promise(requestAnimationFrame);

/** A field that has the cursor until the test is over. */
function typeIn(type = 'text'): HTMLInputElement {
  const field = document.body.appendChild(Object.assign(document.createElement('input'), { type }));
  field.focus();
  takenBack.push(() => field.remove());
  return field;
}

/** The page waits for the store. */
function standStill(time = 2000): void {
  // The clock moves before the standstill is noted, so a key that is given a time between the old
  // and the new value was pressed while the page stood still.
  now += time;
  noteStandstill();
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
  // Push returns the new length, which is never false, so the first layer that is asked counts as
  // having used the key and ends the search. A second entry in the list would mean that the key
  // went on to another layer.
  for (const place of open) listen({ place, keys: { f5: () => got.push(place) } });
  press('F5');
  expect(got).toEqual([reached]);
});

test('a dialog keeps keys that it does not use from the screen', () => {
  const onScreen = vi.fn();
  listen({ place: 'screen', keys: { enter: onScreen } });
  // An empty table is enough: while a dialog is the holder, layersInTurn leaves the screen out
  // altogether, whether or not the dialog uses the key.
  listen({ place: 'dialog', keys: {} });
  press('Enter');
  expect(onScreen).not.toHaveBeenCalled();
});

test('what the screen passes on reaches the global keys', () => {
  const global = vi.fn();
  listen({ place: 'global', keys: { 'ctrl+f8': global } });
  // Only a result of exactly false passes a key on. A handler that returns nothing has used it.
  listen({ place: 'screen', keys: { 'ctrl+f8': () => false } });
  expect(press('F8', { ctrlKey: true })).toBe(true);
  expect(global).toHaveBeenCalledOnce();
});

test('the busy overlay swallows every key', () => {
  const lock = vi.fn();
  listen({ place: 'lock', keys: { a: lock } });
  takenBack.push(showBusy(''));
  // True because a dropped key is still taken from the browser. The overlay is checked before any
  // layer is asked, which is why even the lock gets nothing.
  expect(press('a')).toBe(true);
  expect(lock).not.toHaveBeenCalled();
});

test('a blank within a scanned code is typing, a blank pressed by hand is a key', () => {
  const space = vi.fn();
  listen({ place: 'screen', keys: { space } });
  // The blank arrives 5 ms after the 9 and counts as part of the code, so dispatchKey skips the
  // table of the screen for it.
  for (const character of '69 01') press(character, {}, 5);
  expect(space).not.toHaveBeenCalled();
  press('Enter', {}, 5);
  // This blank comes just as quickly, but behind the Enter that ended the code. Speed alone
  // doesn't turn a key into typing.
  press(' ', {}, 5);
  expect(space).toHaveBeenCalledOnce();
});

test.each<[string, KeyPlace[], { busy?: true; scans?: true | KeyPlace; typing?: true | 'units' }, string]>([
  ['the screen reads it in its own fields', ['screen'], { typing: true }, 'enter on the screen'],
  ['a screen without any doesn’t drop it', ['screen'], {}, 'for the cart'],
  ['a box answers nothing with it', ['screen', 'box'], {}, 'for the cart'],
  ['so does the busy overlay', ['screen'], { busy: true, typing: true }, 'for the cart'],
  ['a screen that wants codes, also under a box', ['screen', 'box'], { scans: true, typing: true }, 'screen'],
  ['what the screen leaves to a part of it', ['part', 'screen'], { scans: 'part' }, 'part'],
  ['a dialog that wants codes', ['screen', 'dialog'], { scans: true, typing: true }, 'dialog'],
  ['also under a box and the overlay', ['dialog', 'box'], { scans: true, busy: true }, 'dialog'],
  ['a dialog with a field that is typed in', ['screen', 'dialog'], { typing: true }, 'enter on the dialog'],
  ['a dialog without one', ['screen', 'dialog'], {}, 'for the cart'],
  ['an article is no quantity', ['screen', 'dialog'], { typing: 'units' }, 'for the cart'],
  ['the lock screen', ['dialog', 'box', 'lock'], { scans: true, typing: true }, 'enter on the lock'],
])('a scanned code reaches one place: %s', (_, open, { busy, scans, typing }, reached) => {
  awaitLateCodes();
  const got: string[] = [];
  for (const place of open) {
    // The lock never gets a scan handler, even where the row wants codes everywhere. handOver then
    // returns false without keeping the code for the cart, and its Enter goes on to the keys of
    // the lock.
    const scan = (scans === place || scans === true) && place !== 'lock' ? () => got.push(place) : undefined;
    listen({ place, scan, keys: { enter: () => got.push(`enter on the ${place}`) } });
  }
  if (busy) takenBack.push(showBusy(''));
  const field = document.createElement('input');
  document.body.append(field);
  if (typing) field.focus();
  // Makes the field a figure for isFigure. A code that may be goods is then not meant for it,
  // although the field has the cursor and could take the text.
  if (typing === 'units') field.inputMode = 'numeric';
  for (const character of '69012345') press(character, {}, 5);
  press('Enter', {}, 5);
  field.remove();
  // Layers reached and codes kept are joined into one list, so a code that arrived in two places,
  // or in none, fails as well.
  expect([...got, ...lateCodes.map(() => 'for the cart')]).toEqual([reached]);
});

/**
 * The notice is recognised by its exact wording, so whoever changes that text must change it here
 * too.
 */
const text = '刚才的输入没有录入，请核对后再确认';
/** Each key with the time since the one before. */
test.each<[string, KeyPlace, 'text' | 'radio', [string, number][], string]>([
  [
    'digits that no field takes',
    'dialog',
    'radio',
    [
      ['5', 200],
      ['Enter', 5000],
    ],
    'told',
  ],
  [
    'and impatient Enters behind it',
    'dialog',
    'radio',
    [
      ['5', 200],
      ['Enter', 400],
      ['Enter', 400],
    ],
    'told',
  ],
  [
    'until he has read that',
    'dialog',
    'radio',
    [
      ['5', 200],
      ['Enter', 400],
      ['Enter', 1000],
    ],
    'told, done',
  ],
  [
    'digits under a box',
    'box',
    'text',
    [
      ['5', 200],
      ['Enter', 400],
    ],
    'told',
  ],
  [
    'a function key under a box',
    'box',
    'text',
    [
      ['F8', 200],
      ['Enter', 400],
    ],
    'told',
  ],
  [
    'but not in a dialog',
    'dialog',
    'text',
    [
      ['F8', 200],
      ['Enter', 400],
    ],
    'done',
  ],
  [
    'digits in their field',
    'dialog',
    'text',
    [
      ['5', 200],
      ['Enter', 400],
    ],
    'done',
  ],
  [
    'Escape after them',
    'box',
    'text',
    [
      ['5', 200],
      ['Escape', 400],
      ['Enter', 400],
    ],
    'done',
  ],
  [
    'a key that does something',
    'dialog',
    'radio',
    [
      ['5', 200],
      ['F9', 400],
      ['Enter', 400],
    ],
    'done',
  ],
  [
    'a scanned code',
    'box',
    'text',
    [...[...'6901234'].map((key): [string, number] => [key, 5]), ['Enter', 5], ['Enter', 400]],
    'done',
  ],
  [
    'digits before a code',
    'box',
    'text',
    [
      ['5', 200],
      ['6', 200],
      ...[...'901234'].map((key): [string, number] => [key, 5]),
      ['Enter', 5],
      ['Enter', 400],
    ],
    'told',
  ],
  [
    'a scanner that sends two Enters',
    'dialog',
    'text',
    [...[...'6901234'].map((key): [string, number] => [key, 5]), ['Enter', 5], ['Enter', 5]],
    '',
  ],
])('what the next Enter does after %s', (_, place, type, strokes, end) => {
  const said: string[] = [];
  // The notice is shared by all rows. One left from the row before would count as told at the
  // first key.
  passingNotice.value = '';
  awaitLateCodes();
  // A radio button has the focus but takes no text, so a digit pressed on it is noted as untaken.
  typeIn(type);
  // Only the scan of a dialog matters here: handOver never asks a box for one, so in the rows with
  // a box the code is kept for the cart. Returning nothing counts as having taken the code.
  listen({ place, keys: { enter: () => said.push('done'), escape: () => {}, f9: () => {} }, scan: () => {} });
  for (const [key, after] of strokes) {
    press(key, {}, after);
    // The notice may stay up over several keys but is recorded once, at the key that brought it.
    // The strokes 5, Enter after 400 ms and Enter after another 1000 ms thus give "told, done".
    if (passingNotice.value === text && !said.includes('told')) said.push('told');
  }
  expect(said.join(', ')).toBe(end);
});

test.each([
  ['a key struck while the store is at work', '5', 0],
  ['the same key out of impatience', 'F8', 1],
])('what the next Enter does after %s', (_, before, times) => {
  const enter = vi.fn();
  listen({ place: 'screen', keys: { enter, f8: () => {} } });
  typeIn();
  press(before);
  const endWork = showBusy('');
  // The overlay drops this key in both rows. After a 5 it is a new wish and is noted as untaken;
  // after an F8 it equals lastName and asks for nothing more, so the later Enter isn't refused.
  press('F8', {}, 500);
  endWork();
  press('5', {}, 200);
  press('Enter', {}, 200);
  expect(enter).toHaveBeenCalledTimes(times);
});

test('a code that finds its place ends what is said of the one before it', () => {
  const done = vi.fn();
  listen({
    place: 'dialog',
    keys: { enter: done },
    // The first code is noted as untaken from within its own handler, as a dialog does that finds
    // no use for it. The second one returns true and so clears what was noted.
    scan: (code) => code !== '6901234' || noteUntaken(),
  });
  for (const code of ['6901234', '6901235']) {
    for (const key of code) press(key, {}, 5);
    press('Enter', {}, 5);
    press('Enter', {}, 400);
    // The calls add up over both rounds: the Enter by hand is refused behind the first code, and
    // the one behind the second code is the only call.
    expect(done).toHaveBeenCalledTimes(code === '6901234' ? 0 : 1);
  }
});

test('the end of a text whose beginning nobody took counts as lost too; a new text does not', () => {
  const enter = vi.fn();
  listen({ place: 'screen', keys: { enter } });
  // Not put on the list of things to take back, because the box has to go in the middle of the
  // test, between the 1 that it swallows and the 2 that reaches the field.
  const box = listenToKeys({ place: 'box', keys: {} });
  typeIn();
  press('1');
  box();
  press('2', {}, 200);
  press('Enter', {}, 200);
  expect(enter).not.toHaveBeenCalled();
  // Comes a full second after the refused Enter and begins a new text, which the field takes from
  // its first character on.
  press('3');
  press('Enter', {}, 200);
  expect(enter).toHaveBeenCalledOnce();
});

test('a key held down confirms once', () => {
  const enter = vi.fn();
  listen({ place: 'box', keys: { enter } });
  press('Enter');
  // True although nothing is done: a repeated key is dropped, but still kept from the browser,
  // which might press a focused button with it.
  expect(press('Enter', { repeat: true })).toBe(true);
  expect(enter).toHaveBeenCalledOnce();
});

test('a double press answers nothing that the first one has opened, and switches nothing back', () => {
  const used: string[] = [];
  // The box is added while the handler of the dialog is still running, so it is already the holder
  // when the second Enter arrives.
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
  // Counts although only 100 ms have passed since the last ignored press: ignored presses don't
  // put off the key for good. It is the first Enter that the box gets, 350 ms after the one that
  // opened it.
  press('Enter', {}, 100);
  expect(used.at(-1)).toBe('box');
});

test('another key in between shows that the cashier has gone on: Enter works at once', () => {
  const enter = vi.fn();
  listen({ place: 'screen', keys: { enter } });
  typeIn();
  press('Enter');
  press('5', {}, 80);
  // Only 160 ms after the first Enter, a gap at which the same key alone would be ignored. The 5
  // between them makes the difference.
  press('Enter', {}, 80);
  expect(enter).toHaveBeenCalledTimes(2);
});

test('the browser gets typing, but no key that would leave or cover the till', () => {
  listen({ place: 'dialog', keys: {} });
  // No layer uses these keys, so they fall through to browserKeys, which names all three. Pasting
  // with ctrl+v is not in that pattern and stays with the browser.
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
  // The count stays at one: with a dialog open, typing must not move the cursor to a field
  // underneath.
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
      // dispatchKey never writes into a field, so the test adds each character as the browser
      // would.
      field.value += character;
    }
    press('Enter', {}, 5);
  };
  // The 4 comes 80 ms after the 3, the other characters 5 ms apart. If that 4 were carried over,
  // the next code would be read as 46905678.
  scan('6901234', 80);
  field.value = '';
  // Under a box a code can't stay in its field and is kept for the cart, which makes it readable
  // in lateCodes.
  listen({ place: 'box', keys: {} });
  scan('6905678');
  field.remove();
  expect(lateCodes).toEqual(['6905678']);
});

test.each<[KeyPlace, boolean]>([
  ['dialog', false],
  ['box', false],
  ['lock', false],
  ['screen', false],
  ['dialog', true],
])('what was pressed before a %s could be seen does nothing there, typing goes on', (place, isDrawnLate) => {
  typeIn();
  const used: string[] = [];
  const use = (name: string) => () => used.push(name);
  // Lies 500 ms into a standstill of 2000 ms, and so before the layer is added.
  const pressedAt = now + 500;
  standStill();
  listen({
    place,
    keys: { enter: use('confirm'), escape: use('close'), f8: use('act'), arrowdown: use('move') },
    // Early keys skip the table but are still offered here. For any key but F5 the result is
    // false, so Enter, Escape and F8 remain unused.
    otherKeys: ({ key }) => key === 'F5' && use('choose')(),
  });
  // The layer asks the store for more before it is drawn.
  if (isDrawnLate) standStill();
  // With the second standstill the layer is there from 2000 ms on and the clock shows 4000. A key
  // from 3000 ms came after the layer was added, but before it could be drawn.
  const early = isDrawnLate ? now - 1000 : pressedAt;
  expect(['Enter', 'Escape', 'F8', 'ArrowDown', 'F5', '5'].map((key) => arrive(key, early))).toEqual([
    true,
    true,
    true,
    true,
    true,
    place === 'box',
  ]);
  expect(used).toEqual(['move', 'choose']);
  press('Enter', {}, 1000);
  // In a box the early 5 counts as lost, so the Enter before this one is only refused. This second
  // one confirms in every row.
  press('Enter', {}, 1000);
  expect(used.at(-1)).toBe('confirm');
});

test('a dialog that goes leaves the one below to be seen first; a cart takes keys that were pressed ahead', () => {
  const used: string[] = [];
  const layer = (place: KeyPlace) => ({ place, keys: { enter: () => used.push(place) } });
  const dialog = listenToKeys(layer('dialog'));
  const upper = listenToKeys(layer('dialog'));
  const pressedAt = now + 500;
  standStill();
  upper();
  arrive('Enter', pressedAt);
  dialog();
  listen({ ...layer('screen'), takesEarly: true });
  // Another key in between, so that the next Enter isn't taken for the earlier one pressed again.
  // The screen doesn't use F1 itself.
  arrive('F1', pressedAt);
  arrive('Enter', pressedAt);
  expect(used).toEqual(['screen']);
});

test.each<[string, KeyPlace, string[]]>([
  ['on a new screen it is looked up', 'screen', ['enter']],
  ['in a new dialog it may confirm something', 'dialog', []],
])('a text is typed ahead with its Enter: %s', (_, place, expected) => {
  const used: string[] = [];
  typeIn();
  const pressedAt = now + 500;
  listen({ place, keys: { enter: () => used.push('enter') } });
  standStill();
  // Enter directly follows a character in a field, which on a screen makes it meant even when
  // early. In a dialog that exception doesn't hold, and the Enter is dropped.
  for (const key of ['5', 'Enter']) arrive(key, pressedAt);
  expect(used).toEqual(expected);
});

test('a key that is pressed again while the page stands still counts once, unless the cashier has gone on', async () => {
  const enter = vi.fn();
  listen({ place: 'dialog', keys: { enter } });
  typeIn();
  // The dialog must have been drawn before the standstill. Otherwise the Enter behind the 5 would
  // be dropped as too early, as it is for a dialog that is new.
  await drawn();
  press('Enter');
  const pressedAt = now + 1000;
  standStill();
  expect(arrive('Enter', pressedAt)).toBe(true);
  expect(enter).toHaveBeenCalledOnce();
  arrive('5', pressedAt);
  arrive('Enter', pressedAt);
  press('Enter');
  // One call before the standstill, one for the Enter behind the 5 and one for the last press. The
  // Enter that was merely repeated adds none.
  expect(enter).toHaveBeenCalledTimes(3);
});

test('each Delete counts, however quick, but not one more while the page stands still', async () => {
  const remove = vi.fn();
  listen({ place: 'screen', keys: { delete: remove } });
  await drawn();
  press('Delete');
  press('Delete', {}, 100);
  expect(remove).toHaveBeenCalledTimes(2);
  const pressedAt = now + 1000;
  standStill();
  arrive('Delete', pressedAt);
  expect(remove).toHaveBeenCalledTimes(2);
});

test('goods that were scanned before a dialog came up are no answer in its field', () => {
  awaitLateCodes();
  const field = document.body.appendChild(document.createElement('input'));
  const enter = vi.fn();
  const begun = now;
  standStill();
  listen({ place: 'dialog', keys: { enter } });
  field.focus();
  // The times start before the standstill and run 1 ms apart, so the code is quick enough for a
  // scanner and older than the dialog. The field is no figure: being too early is what sends the
  // code to the cart.
  for (const [place, key] of [...'69012345', 'Enter'].entries()) arrive(key, begun + place);
  field.remove();
  expect([[...lateCodes], enter.mock.calls]).toEqual([['69012345'], []]);
});

test('a click hits what could be seen, and does the same as its key: once while the page stands still', async () => {
  keepClicksToWhatWasSeen(document);
  await drawn();
  const hits: string[] = [];
  const add = (name: string, keyCap = '') => {
    const button = document.body.appendChild(document.createElement('button'));
    button.className = name;
    if (keyCap) button.append(Object.assign(document.createElement('kbd'), { textContent: keyCap }));
    button.onclick = () => hits.push(name);
    return button;
  };
  const [main, step, act] = [add('main'), add('step'), add('act', 'F8')];
  listen({ place: 'screen', keys: { f8: () => hits.push('f8') } });
  await drawn();
  const click = (button: HTMLElement, pressedAt = now) => {
    // A detail of 1 marks a click by mouse or finger; one that a key causes on a button has 0.
    const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 });
    Object.defineProperty(event, 'timeStamp', { value: pressedAt });
    button.dispatchEvent(event);
  };
  for (const button of [main, step, act]) {
    now += 1000;
    click(button);
    const pressedAt = now + 1000;
    standStill();
    click(button, pressedAt);
    // The F8 named on the button was already used by the click, so the key may not do the same
    // thing again during the standstill.
    if (button === act) arrive('F8', pressedAt);
  }
  // Of the second clicks only the one on "step" counts, since such a button is meant to be pressed
  // repeatedly. Neither "main" nor "act" is hit twice, and no "f8" appears.
  expect(hits).toEqual(['main', 'step', 'step', 'act']);
  const pressedAt = now + 1000;
  standStill();
  listen({ place: 'dialog', keys: {} });
  click(main, pressedAt);
  expect(hits).toHaveLength(4);
  // The default time is read anew at each call, so this click is made now, after the dialog came,
  // and counts where the one before it didn't.
  click(main);
  expect(hits).toHaveLength(5);
  for (const button of [main, step, act]) button.remove();
});
