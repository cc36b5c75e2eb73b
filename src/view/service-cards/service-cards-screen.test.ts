// @vitest-environment happy-dom

import { expect, test } from 'vitest';
import { createApp, nextTick } from 'vue';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import ServiceCardsScreen from './ServiceCardsScreen.vue';

test('while the store is silent on the next customer’s cards, the field names her whose cards are shown', async () => {
  const till = openCheckout();
  const screen = createApp(ServiceCardsScreen);
  screen.mount(document.body.appendChild(document.createElement('div')));
  const field = document.querySelector<HTMLInputElement>('.member')!;
  // Types and presses Enter as the cashier would, gives the search 10 ms and Vue a tick to redraw,
  // then returns what the field shows.
  async function find(text: string): Promise<string> {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
    await new Promise((done) => setTimeout(done, 10));
    await nextTick();
    return field.value;
  }
  expect(await find('13900000011')).toBe('13900000011');
  till.faults.queryUseServiceAndPreserve = 'unreachable';
  // The second number finds nothing while the store is unreachable. The first customer's cards
  // stay on the screen, so the field must go back to her number; otherwise her cards would stand
  // under another's name.
  expect(await find('13900000001')).toBe('13900000011');
  screen.unmount();
  till.close();
});
