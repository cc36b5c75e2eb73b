// @vitest-environment happy-dom

import { expect, test } from 'vitest';
import { createApp, h, nextTick, ref } from 'vue';
import UnitsField from './UnitsField.vue';

// Each row holds the keys, the settings, the number counted and the text left standing. 9.5 is cut
// to the most of 4, but a number as long as a phone's counts as 0, not as 4.
test.each<[string, object, number, string]>([
  ['12', {}, 12, '12'],
  ['1.5', {}, 1, '1'],
  ['1.5', { halves: true }, 1.5, '1.5'],
  ['1.25', { halves: true }, 1.5, '1.5'],
  ['9.5', { most: 4 }, 4, '4'],
  ['13900000002', { most: 4 }, 0, '0'],
])('%s typed with %o', async (keys, settings, counted, stands) => {
  const units = ref(0);
  const form = createApp(() =>
    h(UnitsField, {
      ...settings,
      modelValue: units.value,
      'onUpdate:modelValue': (typed: number) => {
        units.value = typed;
      },
    }),
  );
  form.mount(document.body);
  const input = document.querySelector('input')!;
  input.value = '';
  for (const key of keys) {
    // False means that the field cancelled the keydown. A browser would then insert nothing, so
    // neither does the test.
    if (input.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }))) {
      input.value += key;
      input.dispatchEvent(new Event('input'));
    }
    await nextTick();
  }
  // Number and text are compared only once the field has been left.
  input.dispatchEvent(new Event('blur'));
  expect([units.value, input.value]).toEqual([counted, stands]);
  form.unmount();
});
