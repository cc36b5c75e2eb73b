// @vitest-environment happy-dom

import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type App, createApp, h, nextTick, ref } from 'vue';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { useBridge } from '@/core/calls/bridge';
import { startKeys } from '@/core/screen/keys';
import { messageBoxes } from '@/core/screen/message-boxes';
import { awaitLateCodes, lateCodes } from '@/core/screen/scans';
import CodeDialog from './CodeDialog.vue';
import { goodsRules } from './code-faults';
import { type CodedGoods, rowsFor } from './code-rows';
import type { CodeScreen } from './code-screen';

/**
 * Flag '2' asks for a code without a serial number. The barcode begins with 69, which the store
 * below refuses as a code and the screen takes for goods of the cart.
 */
const goods: CodedGoods = {
  goodsId: 'g',
  goodsName: '奶粉',
  barCode: '690001',
  salesPrice: 100,
  securityCodeFlag: '2',
};
/**
 * What the store was asked, in order: the method with the label or code it was given.
 */
const asked: [string, unknown][] = [];
const saved = vi.fn();
/**
 * Lets units go unless a test makes it decline.
 */
const removeUnits = vi.fn(async (_rows: SecurityCodeRow[]) => true);
let frame: App | undefined;

/** A label ends in its code. The store knows no code that begins like a barcode. */
beforeAll(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  useBridge({
    callSync: (_, method, args) => {
      // The label is the third argument of splitSecurityCode; the other calls carry their code as
      // the second.
      asked.push([method, args[method === 'splitSecurityCode' ? 2 : 1]]);
      if (method === 'checkValidBottomCode' && String(args[1]).startsWith('69'))
        return JSON.stringify({ result: 'error', info: '不是该商品的防伪码' });
      const data = method === 'splitSecurityCode' ? String(args[2]).split('/').pop() : {};
      return JSON.stringify({ result: 'success', data });
    },
    callAsync: () => {},
  });
  // Started once for all tests, since the document outlives each dialog. Codes that no dialog
  // takes are then found in lateCodes.
  startKeys(document);
  awaitLateCodes();
});
beforeEach(() => {
  // Setting the length empties the arrays in place, which matters for the two imported ones: the
  // modules that fill them hold the same arrays.
  asked.length = lateCodes.length = messageBoxes.length = 0;
  saved.mockClear();
});
afterEach(() => {
  frame?.unmount();
  document.body.replaceChildren();
});

/** The dialog for so many units, of which the first have codes already. */
async function open(
  all: number,
  codes: string[] = [],
  needed = all,
  own: Partial<CodeScreen> = {},
): Promise<SecurityCodeRow[]> {
  // Codes beyond the units get rows too: one unit with two codes makes two rows, while the screen
  // still tells of one unit.
  const rows = rowsFor(goods, Math.max(all, codes.length), []);
  for (const [place, code] of codes.entries())
    Object.assign(rows[place]!, { securityCode: code, inputCode: code });
  // `own` is spread last, so a test can replace a part of the screen or switch it off with null or
  // undefined.
  const screen: CodeScreen = {
    name: 'codes',
    checkType: () => '1',
    split: null,
    rules: goodsRules,
    saved,
    removeUnits,
    // `needed` is how many pieces must have a code, so with 3 and 2 one row may stay empty.
    units: () => ({ all, needed }),
    isForCart: (code) => code.startsWith('69'),
    ...own,
  };
  // Closing takes the dialog out of the page and the focus with it, which is why the cursor is ''
  // wherever a test expects it closed.
  const isOpen = ref(true);
  const onClose = () => {
    isOpen.value = false;
  };
  frame = createApp(() => isOpen.value && h(CodeDialog, { screen, goods, rows, onClose }));
  frame.mount(document.body.appendChild(document.createElement('div')));
  // Focused by hand, so that each test begins in the field that the dialog marks for it.
  document.querySelector<HTMLElement>('[autofocus]')!.focus();
  await nextTick();
  return rows;
}

/** Far ahead of the clock, so that each key is pressed after the cashier has seen what came up. */
let now = 1e6;
/**
 * Presses a key on whatever has the focus. The text goes in only if no handler has prevented the
 * key, as in a browser; the answer tells whether that was so.
 */
async function press(key: string, pause = 1000) {
  now += pause;
  const target = document.activeElement!;
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  // An event's own time is read-only and comes from the real clock. Defining it sets the pace: 1
  // ms between the keys of a scan, 1000 ms for fingers.
  Object.defineProperty(event, 'timeStamp', { value: now });
  const goesOn = target.dispatchEvent(event);
  // Keys with longer names, such as Enter or ArrowUp, type nothing.
  if (goesOn && key.length === 1 && target instanceof HTMLInputElement) {
    target.value += key;
    // Setting the value from a script fires no event, so the dialog would not hear of the text.
    target.dispatchEvent(new Event('input', { bubbles: true }));
  }
  await nextTick();
  return goesOn;
}

/**
 * The second before each code sets it apart from the keys before it; its own keys and the closing
 * Enter follow 1 ms apart.
 */
async function scan(...codes: string[]) {
  for (const code of codes) {
    now += 1000;
    for (const key of [...code, 'Enter']) await press(key, 1);
  }
}

/**
 * One list of codes for each save, taken from the rows in the second argument.
 */
const savedCodes = () =>
  saved.mock.calls.map(([, rows]) => (rows as SecurityCodeRow[]).map(({ securityCode }) => securityCode));
const cursor = () => document.activeElement?.id ?? '';

// The columns are the name, the arguments of `open`, the scans, the codes of each save, what is
// left for the cart, and where the cursor ends. Row ids count from 0, so securityCode2 is the
// third row.
test.each<[string, [number, string[]?, number?], string[], string[][], string[], string]>([
  ['each code moves the cursor on', [3], ['8801', '8802'], [], [], 'securityCode2'],
  ['the last one to the save button', [2], ['8801', '8802'], [], [], 'saveSecurityId'],
  ['the next goods save and join the cart', [1], ['8801', '690002'], [['8801']], ['690002'], ''],
  ['the goods’ own barcode waits for the cart', [1], ['690001'], [], ['690001'], 'securityCode0'],
  ['so do other goods, while a code is missing', [2], ['8801', '690002'], [], ['690002'], 'securityCode1'],
  ['a label gives its code', [1], ['http://x/8801', 'next'], [['8801']], ['next'], ''],
  [
    'what stays in the shop needs none',
    [3, ['8801'], 2],
    ['8802', 'next'],
    [['8801', '8802', '']],
    ['next'],
    '',
  ],
  ['a code twice is not saved', [2], ['ab12', 'AB12', 'next'], [], ['next'], 'securityCode1'],
])('the scanner is enough: %s', async (_, units, codes, expected, late, at) => {
  await open(...units);
  await scan(...codes);
  expect([savedCodes(), [...lateCodes], cursor()]).toEqual([expected, late, at]);
});

test('a code too many is taken out with the keyboard', async () => {
  // Three codes for one piece: the first is kept, so the cursor starts at the second row.
  await open(3, ['8801', '8802', '8803'], 1);
  for (const expected of ['clearCode1', 'clearCode2']) {
    expect(cursor()).toBe(expected);
    // True means that the dialog leaves Enter to the button. A browser would turn it into a click,
    // which has to be sent by hand here.
    expect(await press('Enter')).toBe(true);
    document.activeElement!.dispatchEvent(new MouseEvent('click'));
    await nextTick();
    await nextTick();
  }
  await press('Enter');
  expect(savedCodes()).toEqual([['8801', '', '']]);
});

test('a code too many goes with its row, and all of them when the rows are taken out', async () => {
  const click = (button: string) => document.querySelector<HTMLElement>(button)!.click();
  await open(1, ['8801', '8802'], 1, { removeUnits: null });
  // With two codes for one unit, the cursor starts at the surplus one. Clearing it leads to the
  // save button, and the button of the first row then saves an empty list.
  expect(cursor()).toBe('clearCode1');
  click('#clearCode1');
  await vi.waitFor(() => expect(cursor()).toBe('saveSecurityId'));
  click('tbody .button');
  expect(savedCodes()).toEqual([[]]);
});

test('each new text is cut and checked once, however the cursor moves', async () => {
  await open(2);
  for (const key of [...'x/88', 'Enter', 'ArrowUp', 'ArrowDown']) await press(key);
  // "x/88" is cut to "88", and only the cut code is checked. Leaving the field and coming back
  // with the arrows asks nothing more.
  expect(asked).toEqual([
    ['splitSecurityCode', 'x/88'],
    ['checkValidBottomCode', '88'],
  ]);
  await press('Enter');
  await press('Enter');
  expect(savedCodes()).toEqual([['88', '']]);
});

test('a scanner that pauses within a code loses nothing; a new code takes the place of the old one', async () => {
  await open(2);
  // Four keys without an Enter. The scan that follows a second later adds to them, so the row
  // holds 88012345.
  for (const key of '8801') await press(key, 10);
  await scan('2345');
  await scan('8802');
  // Goes back from the save button to the second row, where 8803 replaces 8802 instead of being
  // added to it.
  await press('ArrowUp');
  await scan('8803');
  await press('Enter');
  expect(savedCodes()).toEqual([['88012345', '8803']]);
  // The cutting is left out. The checks show that the halves of the first code were never asked
  // about separately.
  expect(asked.flatMap(([method, code]) => (method === 'checkValidBottomCode' ? [code] : []))).toEqual([
    '88012345',
    '8802',
    '8803',
  ]);
});

test('where no goods follow, the next scan replaces a refused code, and Enter keeps it', async () => {
  for (const [next, expected] of [
    ['8802', ['8801', '8802']],
    ['', ['8801', '690009']],
  ] as const) {
    // Without isForCart, 690009 is no sign of the next goods: it lands in the second row, where
    // the store refuses it.
    await open(2, [], 2, { isForCart: undefined });
    await scan('8801', '690009', ...(next ? [next] : []));
    if (!next) await press('Enter');
    await press('Enter');
    // Both rounds save into the same mock, so the last call is the one that counts.
    expect(savedCodes().at(-1)).toEqual(expected);
  }
});

test('codes that were scanned before the dialog was there fill its rows, up to the next goods', async () => {
  // Two codes fill both rows, and 690002 then saves them and stays for the cart together with what
  // was scanned after it.
  lateCodes.push('8801', '8802', '690002', '8803');
  await open(2);
  expect([savedCodes(), [...lateCodes]]).toEqual([[['8801', '8802']], ['690002', '8803']]);
  // The same queue now begins with goods for the cart while codes are missing, so nothing is
  // taken, not even 8803 behind them.
  await open(2);
  expect([cursor(), [...lateCodes]]).toEqual(['securityCode0', ['690002', '8803']]);
});

test('exactly the row goes whose unit is taken away, and none when the cashier keeps it', async () => {
  const rows = await open(3, ['8801', '8802', '8803']);
  const remove = async () => {
    document.querySelectorAll<HTMLElement>('tbody .button')[1]!.click();
    // removeUnits answers with a promise, so the dialog gets a turn to act on the answer before
    // the test goes on.
    await new Promise((done) => setTimeout(done));
  };
  removeUnits.mockResolvedValueOnce(false);
  await remove();
  await remove();
  // The second try hits the row of 8802 again. Had the declined one removed it, the same place
  // would hold 8803.
  expect(removeUnits.mock.lastCall).toEqual([[rows[1]]]);
  await press('Enter');
  expect(savedCodes()).toEqual([['8801', '8803']]);
});
