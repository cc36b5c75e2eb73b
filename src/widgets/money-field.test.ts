// @vitest-environment happy-dom

import { afterEach, expect, test, vi } from 'vitest';
import { createApp, h } from 'vue';
import MoneyField from './MoneyField.vue';

afterEach(() => vi.useRealTimers());

test('the end of an amount that was refused is none', () => {
  vi.useFakeTimers();
  const counted: unknown[] = [];
  const form = createApp(() =>
    h(MoneyField, { modelValue: '', 'onUpdate:modelValue': (units: number | '') => counted.push(units) }),
  );
  form.mount(document.body);
  const input = document.querySelector('input')!;
  const type = (keys: string) => {
    for (const key of keys) {
      input.value += key;
      input.dispatchEvent(new Event('input'));
      vi.advanceTimersByTime(200);
    }
  };
  type('12,50');
  expect([input.value, counted.at(-1)]).toEqual(['', '']);
  vi.advanceTimersByTime(1000);
  type('12.5');
  expect([input.value, counted.at(-1)]).toEqual(['12.5', 125000]);
  form.unmount();
});
