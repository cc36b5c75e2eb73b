// @vitest-environment happy-dom

import { expect, test, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import type { Authoriser } from '@/global/authorisation';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import ReservationsScreen from './ReservationsScreen.vue';

test('after a lost answer the list shows what the store has made of a reservation', async () => {
  const till = openCheckout();
  const screen = createApp(ReservationsScreen);
  const place = document.body.appendChild(document.createElement('div'));
  screen.mount(place);
  await nextTick();
  // Reads the page anew at each call, so the same check works before and after the change.
  const shown = () => place.querySelector('.when')!.textContent;
  const press = (text: string) =>
    [...place.querySelectorAll<HTMLElement>('dialog button')]
      .find((each) => each.textContent!.includes(text))!
      .click();
  // The starting point: without it, the evening found later wouldn't prove a change.
  expect(shown()).toContain('上午');

  runOperation('serviceChangePreserve', {} as Authoriser);
  await nextTick();
  const period = place.querySelector<HTMLSelectElement>('dialog select')!;
  period.value = 'P3';
  // Setting `value` in code fires no event, so Vue learns of the choice only through this one.
  period.dispatchEvent(new Event('change'));
  // Set just before the press, so that what the dialog asked for while opening was still answered.
  till.faults.saveChange = 'answerLost';
  press('确定');
  answerBox(messageBoxes[0]!.id, 'confirm');
  press('取消');
  await nextTick();
  // The dialog was left by cancelling, yet the list shows the new period.
  expect(shown()).toContain('晚上');

  till.faults.canclePreserve = 'answerLost';
  runOperation('cancelPreserve');
  // The cancellation waits for the cashier's consent, so its box has to be there before it can be
  // answered.
  await vi.waitFor(() => expect(messageBoxes).toHaveLength(1));
  answerBox(messageBoxes[0]!.id, 'confirm');
  await vi.waitFor(() => expect(place.textContent).toContain('状态已取消'));
  screen.unmount();
  till.close();
});
