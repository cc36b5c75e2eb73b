// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { type App, createApp, h, nextTick } from 'vue';
import { useBridge } from '@/core/calls/bridge';
import { listenToKeys, startKeys } from '@/core/screen/keys';
import { answerBox, messageBoxes, showBox } from '@/core/screen/message-boxes';
import { passingNotice } from '@/core/screen/passing-notice';
import { lateCodes } from '@/core/screen/scans';
import ServedMember from './ServedMember.vue';
import { type ServedMember as Served, serveMember } from './served-member';

const names: Record<string, string> = { 13900000001: '陈静', 13900000002: '刘洋' };
const came: (string | null)[] = [];
let served: Served;
/**
 * Silence isn't the same as nobody: a number that is missing from the names gets a successful
 * answer with null as its data.
 */
let isSilent = false;
/** What is listed for him, and what of it was looked for. */
const listed = ['6901234'];
const found: string[] = [];
let hasFilter = false;
let screen: App;

beforeAll(() => {
  useBridge({
    callSync: (_, __, [mobile]) => {
      if (isSilent) return '';
      const name = names[String(mobile)];
      return JSON.stringify({ result: 'success', data: name ? { id: mobile, mobile, name } : null });
    },
    callAsync: () => {},
  });
  startKeys(document);
});

beforeEach(() => {
  // Emptied in place, since other modules and the callbacks below hold the same arrays.
  came.length = lateCodes.length = messageBoxes.length = found.length = 0;
  isSilent = hasFilter = false;
  // `served` is assigned in setup, so it exists only once the app is mounted. The inputs beside
  // his field are other places into which a code may be scanned: free text, a choice and a
  // quantity.
  screen = createApp({
    setup() {
      served = serveMember({
        changed: (member) => came.push(member?.name ?? null),
        records: () =>
          hasFilter ? { holds: (code) => listed.includes(code), find: (code) => found.push(code) } : null,
      });
      return () => [
        h(ServedMember, { served }),
        h('input', { id: 'remarks' }),
        h('input', { type: 'radio' }),
        h('input', { id: 'units', inputmode: 'numeric' }),
      ];
    },
  });
  screen.mount(document.body.appendChild(document.createElement('div')));
});
afterEach(() => {
  screen.unmount();
  document.body.replaceChildren();
});

const element = (place: string) => document.querySelector<HTMLInputElement>(place)!;
const field = () => element('.member');
const settled = () => new Promise((done) => setTimeout(done, 10));

/**
 * A made-up key event takes no time from its options and types nothing. So the time is defined on
 * the event, and the character is appended by hand, unless a listener has prevented the key or the
 * target is no plain text input, like the radio button.
 */
function press(at: HTMLElement, key: string, timeStamp: number): void {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  Object.defineProperty(event, 'timeStamp', { value: timeStamp });
  if (at.dispatchEvent(event) && key.length === 1 && at.matches('input:not([type])')) {
    (at as HTMLInputElement).value += key;
    at.dispatchEvent(new Event('input', { bubbles: true }));
  }
}

/** Far ahead of the clock, so that each key is pressed after the cashier has seen what came up. */
let now = 1e6;
/**
 * Keys that are 5 ms apart stand for a scanner, 100 or 200 ms for typing by hand. A second parts
 * the code from what came before: 11 digits and Enter end 1060 ms after the last key.
 */
async function enter(at: HTMLElement, code: string, pause = 5): Promise<void> {
  now += 1000;
  for (const key of [...code, 'Enter']) {
    now += pause;
    press(at, key, now);
  }
  await settled();
}

// The last column is what the remarks hold in every row: the code stays there only when it was
// scanned into that field.
test.each([
  ['his field', '.member', ['陈静'], ''],
  ['a choice', '[type=radio]', ['陈静'], ''],
  ['a quantity', '#units', ['陈静'], ''],
  ['another field, whose it is', '#remarks', [], '13900000001'],
])('a card that is scanned into %s', async (_, place, expected, left) => {
  await enter(element(place), '13900000001');
  expect([came, element('#remarks').value]).toEqual([expected, left]);
});

// 13900000002 isn't listed but is a customer's, 6901234 is listed, and 6909999 is neither: it goes
// to the filter as well, without a box.
test.each([
  ['finds the next customer by his card', '13900000002', ['陈静', '刘洋'], []],
  ['keeps what is listed', '6901234', ['陈静'], ['6901234']],
  ['keeps what is nobody’s, and whoever was there stays', '6909999', ['陈静'], ['6909999']],
])('a filter into which a code is scanned %s', async (_, code, expected, looked) => {
  await enter(field(), '13900000001');
  hasFilter = true;
  await enter(element('#remarks'), code);
  expect([came, found, messageBoxes.length]).toEqual([expected, looked, 0]);
});

test('a card that is scanned over a question changes nobody, and the cashier hears so', async () => {
  await enter(field(), '13900000001');
  const { answer } = showBox({ text: '是否确认？' });
  // The scan isn't made up for when the box closes: the notice names the code, and the cashier has
  // to scan it again.
  await enter(document.body, '13900000002');
  answerBox(messageBoxes[0]!.id, 'cancel');
  await answer;
  await settled();
  expect([came, passingNotice.value]).toEqual([['陈静'], '没有录入 13900000002，请稍后再扫描']);
  await enter(document.body, '13900000002');
  expect([came, field().value]).toEqual([['陈静', '刘洋'], '13900000002']);
  // The next one is typed over it.
  expect([field().selectionStart, field().selectionEnd]).toEqual([0, 11]);
});

test.each([
  ['nobody has it', false, ['陈静', null], '没有查找到会员信息'],
  ['the store is silent, and whoever was there stays', true, ['陈静'], '未能查询会员'],
])('a mistyped number can be mended: %s', async (_, silent, expected, told) => {
  await enter(field(), '13900000001');
  isSilent = silent;
  // The keys are appended to what is there, so the field is emptied first.
  field().value = '';
  // Ten digits find nobody, but they stay in the field even when the cursor leaves it. So one more
  // digit, the 2 below, makes 13900000002.
  await enter(field(), '1390000000', 200);
  field().dispatchEvent(new Event('blur'));
  await nextTick();
  expect([came, field().value]).toEqual([expected, '1390000000']);
  expect(messageBoxes.pop()!.text).toContain(told);

  isSilent = false;
  await enter(field(), '2', 200);
  expect(served.member?.name).toBe('刘洋');
  // What was typed and not searched is gone when the cursor leaves.
  field().value = '139';
  field().dispatchEvent(new Event('input'));
  field().dispatchEvent(new Event('blur'));
  await nextTick();
  expect(field().value).toBe('13900000002');
});

function type(text: string): void {
  now += 1000;
  for (const key of text) {
    now += 200;
    press(field(), key, now);
  }
}

// The code arrives behind 11 typed digits that weren't searched yet. A customer's card wins, and
// the typed number is never taken; when the code is nobody's, the customer with the typed mobile
// is taken.
test.each([
  ['another card takes its place', '13900000002', ['刘洋'], ''],
  ['what is nobody’s is named', '6909999', ['陈静'], '没有录入 6909999，请稍后再扫描'],
])('a code that is scanned behind a whole mobile: %s', async (_, code, expected, told) => {
  // beforeEach doesn't reset the notice, and an earlier test may have left one.
  passingNotice.value = '';
  type('13900000001');
  await enter(field(), code);
  expect([came, passingNotice.value, messageBoxes.length]).toEqual([expected, told, 0]);
});

const tap = (place: string) => element(place).dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));

// These events don't move the focus, so the blur is sent by hand after each of them. Tab and a tap
// elsewhere look for the typed mobile, Escape drops it. `now` is read when the function runs,
// after the typing has moved it on.
test.each<[string, () => unknown, string[]]>([
  ['a key', () => press(field(), 'Tab', now + 200), ['陈静']],
  ['a finger', () => tap('#remarks'), ['陈静']],
  ['Escape', () => press(field(), 'Escape', now + 200), []],
])('a whole mobile from which %s leads away', async (_, lead, expected) => {
  type('13900000001');
  lead();
  field().dispatchEvent(new Event('blur'));
  await settled();
  expect([came, field().value]).toEqual([expected, expected.length > 0 ? '13900000001' : '']);
});

test('the key cap beside the field looks for whoever was typed, and else only leads there', async () => {
  const keyCap = element('.key-cap');
  type('13900000001');
  // Only this first click brings a change: at the second the field holds the customer who is
  // already there.
  keyCap.click();
  await settled();
  keyCap.click();
  await settled();
  expect(came).toEqual(['陈静']);
});

test('while another is typed than who is there, he is looked for and nothing is done', async () => {
  await enter(field(), '13900000001');
  field().value = '13900000002';
  field().dispatchEvent(new Event('input'));
  // True tells the caller to hold back, because the search for the other customer has begun. Once
  // he is there, the answer is false.
  expect(served.findOther()).toBe(true);
  await settled();
  expect([served.member?.name, served.findOther()]).toEqual(['刘洋', false]);
});

test('Enter acts for the customer who is there; his number typed once more only finds him again', async () => {
  // Enter alone acts, as the field still shows the customer who is there. Typing the same number
  // again makes Enter search once more, so the action runs once in all.
  const takeBack = listenToKeys({ place: 'screen', keys: { enter: served.orFind(() => came.push('acts')) } });
  await enter(field(), '13900000001', 100);
  await enter(field(), '', 100);
  field().value = '';
  await enter(field(), '13900000001', 100);
  takeBack();
  expect(came).toEqual(['陈静', 'acts', '陈静']);
});
