// @vitest-environment happy-dom

import { afterEach, expect, test, vi } from 'vitest';
import { createApp, h, nextTick, ref } from 'vue';
import { followScan, untypeScan } from '@/core/screen/scans';
import MoneyField from './MoneyField.vue';

// Only one test stops the clock; this gives the real one back even if that test fails.
afterEach(() => vi.useRealTimers());

test('what a limit leaves of an amount is what stands there', async () => {
  const limited = createApp({
    setup() {
      // An amount counts 10000 to the whole: 300000 is 30.00, and the 12.5 further down is 125000.
      const units = ref<number | ''>(300000);
      return () =>
        h(MoneyField, {
          modelValue: units.value,
          'onUpdate:modelValue': (typed: number | '') => {
            // 500 would be 5000000 and is cut to 300000, which the ref already holds. So no change
            // of the model makes the field write 30.00 again; it must do so by itself. An emptied
            // field counts as 0 here.
            units.value = Math.min(typed || 0, 300000);
          },
        });
    },
  });
  limited.mount(document.body);
  const input = document.querySelector('input')!;
  for (const [text, stands] of [
    ['500', '30.00'],
    ['12.', '12.'],
  ] as const) {
    input.value = text;
    input.dispatchEvent(new Event('input'));
    // The first tick lets the parent draw; the second leaves room for what that drawing has
    // queued.
    await nextTick();
    await nextTick();
    expect(input.value).toBe(stands);
  }
  limited.unmount();
});

test('the end of an amount that was refused is none', () => {
  vi.useFakeTimers();
  const counted: unknown[] = [];
  const form = createApp(() =>
    h(MoneyField, { modelValue: '', 'onUpdate:modelValue': (units: number | '') => counted.push(units) }),
  );
  form.mount(document.body);
  const input = document.querySelector('input')!;
  // Keys are added to whatever the field holds by then, so a field that empties itself starts
  // again from nothing. On the stopped clock 200 ms pass after each key.
  const type = (keys: string) => {
    for (const key of keys) {
      input.value += key;
      input.dispatchEvent(new Event('input'));
      vi.advanceTimersByTime(200);
    }
  };
  // The comma is refused and takes the 12 with it; the 5 and 0 right behind it must not count as
  // an amount of 50. After a further second without keys, typing counts again.
  type('12,50');
  expect([input.value, counted.at(-1)]).toEqual(['', '']);
  vi.advanceTimersByTime(1000);
  type('12.5');
  expect([input.value, counted.at(-1)]).toEqual(['12.5', 125000]);
  form.unmount();
});

test('where a third decimal changes nothing, the amount before it stays', () => {
  const counted: unknown[] = [];
  const form = createApp(() =>
    h(MoneyField, {
      modelValue: '',
      tooFine: '请输入整数或两位以内小数',
      staysWhenTooFine: true,
      'onUpdate:modelValue': (units: number | '') => counted.push(units),
    }),
  );
  form.mount(document.body);
  const input = document.querySelector('input')!;
  // 12.345 and 12.346 both fall back to 12.34, and the last count stays 123400.
  for (const text of ['12.34', '12.345', '12.346']) {
    input.value = text;
    input.dispatchEvent(new Event('input'));
  }
  expect([input.value, counted.at(-1)]).toEqual(['12.34', 123400]);
  form.unmount();
});

test('an amount into which a phone was scanned counts again, and so does what follows', () => {
  const counted: unknown[] = [];
  const form = createApp(() =>
    h(MoneyField, {
      modelValue: 505000,
      tooFine: '请输入整数或两位以内小数',
      'onUpdate:modelValue': (units: number | '') => counted.push(units),
    }),
  );
  form.mount(document.body);
  const input = document.querySelector('input')!;
  const type = (key: string) => {
    input.value += key;
    input.dispatchEvent(new Event('input'));
  };
  for (const [place, key] of [...'130000000000000000'].entries()) {
    // The stroke is never dispatched, so its target and time are set by hand; strokes 1 ms apart
    // pass for a scanner's. It is reported before its character arrives, as a keydown comes before
    // its input.
    const stroke = new KeyboardEvent('keydown', { key });
    Object.defineProperties(stroke, { target: { value: input }, timeStamp: { value: 1000 + place } });
    followScan(stroke);
    type(key);
  }
  expect([input.value, counted.at(-1)]).toEqual(['', '']);
  // Taking the scan back restores the text from before it, and the amount is counted anew although
  // the model never changed.
  untypeScan();
  expect([input.value, counted.at(-1)]).toEqual(['50.50', 505000]);
  input.value = '';
  // The 7 alone counts as 70000: nothing of the scan or of the 50.50 is left over.
  type('7');
  expect([input.value, counted.at(-1)]).toEqual(['7', 70000]);
  form.unmount();
});
