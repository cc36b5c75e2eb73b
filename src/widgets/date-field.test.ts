// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type App, type Component, createApp, h, nextTick, ref } from 'vue';
import { passingNotice } from '@/core/screen/passing-notice';
import DatePartField from '@/offered/DatePartField.vue';
import DateField from './DateField.vue';

/**
 * Stands in for the parent's model: the field's updates are written here, and a change here
 * reaches the field at the next render.
 */
const date = ref<string | null>(null);
let form: App | undefined;

function mount(settings: object, field: Component = DateField): HTMLInputElement {
  form = createApp(() =>
    h(field, {
      ...settings,
      modelValue: date.value,
      'onUpdate:modelValue': (value: string | null | undefined) => {
        date.value = value ?? null;
      },
    }),
  );
  form.mount(document.body.appendChild(document.createElement('div')));
  return document.querySelector('input')!;
}

/**
 * Setting the value from code fires no event, so the input event is sent by hand.
 */
function type(input: HTMLInputElement, text: string) {
  input.value = text;
  input.dispatchEvent(new Event('input'));
}

beforeEach(() => {
  // Starts with a day, so that a null expected later proves that the field has emptied it.
  date.value = '2024-02-01';
  passingNotice.value = '';
});
afterEach(() => {
  form?.unmount();
  document.body.replaceChildren();
  vi.useRealTimers();
});

/**
 * The upper limit carries the last second of its day, and March 31 typed without a time is still
 * accepted.
 */
const march = { min: '2024-03-01', max: '2024-03-31 23:59:59' };
test.each<[string, object, string, string | null]>([
  ['a day', {}, '2024-3-1', '2024-03-01'],
  ['the first of a period', { time: 'dayBegins' }, '20240301', '2024-03-01 00:00:00'],
  ['the last one', { time: 'dayEnds' }, '20240301', '2024-03-01 23:59:59'],
  ['a time too', { time: 'typed' }, '20240301 9:05', '2024-03-01 09:05:00'],
  ['no time', { time: 'typed', opensAt: '2024-01-01 23:59:59' }, '20240301', '2024-03-01 23:59:59'],
  ['nothing', { time: 'dayBegins' }, '', null],
  ['half a date', { time: 'dayEnds' }, '2024-3-', null],
  ['the last day allowed', march, '20240331', '2024-03-31'],
  ['a day too late', march, '20240401', null],
  ['a day too early', march, '20240229', null],
])('typed: %s', (_, settings, text, value) => {
  type(mount(settings), text);
  expect(date.value).toBe(value);
});

// Each tick lets Vue render before the input is read: first the emptied model after month 13, then
// the day set from outside, which clears the message and moves the typed text into the notice.
test('who saves hears of half a date; a screen that sets another says what it has replaced', async () => {
  const input = mount({});
  type(input, '2024-13-1');
  await nextTick();
  expect(input.validationMessage).toBe('输入时间无效');
  date.value = '2024-05-06';
  await nextTick();
  expect([input.value, input.validationMessage]).toEqual(['2024-05-06', '']);
  expect(passingNotice.value).toContain('2024-13-1');
});

test('a picked day keeps the time that stands in the field', async () => {
  // The stub shows nothing; the day buttons are looked up in the document instead.
  HTMLElement.prototype.showPopover = () => {};
  date.value = '2024-02-01 09:05:00';
  const input = mount({ time: 'typed' });
  input.click();
  await nextTick();
  // February 2024 is shown from January 29 on, so 29 stands there twice and find takes the earlier
  // one.
  const day = [...document.querySelectorAll<HTMLElement>('.days button')].find(
    ({ textContent }) => textContent?.trim() === '29',
  );
  // The week of Monday, January 29, comes first.
  day!.click();
  expect(date.value).toBe('2024-01-29 09:05:00');
});

test('a range is there once both of its days are, the first not after the last', async () => {
  date.value = '2024-03-01 - 2024-03-05';
  const first = mount({ picks: 'range' }, DatePartField);
  const last = document.querySelectorAll('input')[1]!;
  expect([first.value, last.value]).toEqual(['2024-03-01', '2024-03-05']);
  // These three entries follow without a tick between them, so the emptied range isn't rendered
  // back into the fields, and the first day still counts when March 31 completes the range.
  type(last, '2024-2-');
  expect(date.value).toBeNull();
  // A whole date, but before March 1, so the range stays empty.
  type(last, '2024-2-29');
  expect(date.value).toBeNull();
  type(last, '2024-3-31');
  expect(date.value).toBe('2024-03-01 - 2024-03-31');
  // Lets the new range reach the component before its first day is changed.
  await nextTick();
  type(first, '20240310');
  expect(date.value).toBe('2024-03-10 - 2024-03-31');
});
