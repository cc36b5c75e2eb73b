// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test } from 'vitest';
import { type App, createApp, h } from 'vue';
import { keyFromText } from '@/core/screen/key-names';
import { startKeys } from '@/core/screen/keys';
import { currentPayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import PayPart from '@/view/pay/PayPart.vue';
import { orPayOut } from '@/view/refund/pay-out';
import { salePayable, salePayScreen } from './cashier-pay-screen';
import { openCheckout } from './checkout-fixture';

let till: ReturnType<typeof openCheckout>;
let page: App;
beforeEach(() => {
  till = openCheckout();
  till.putInCart();
});
// The cases share one document. A page that stayed mounted would leave its title there for the
// next case to find.
afterEach(() => {
  page.unmount();
  till.close();
});

/** Far ahead of the clock: the cashier looks before he presses. */
let pressedAt = 1e6;
/**
 * Takes names such as “ctrl+x” apart into key and modifier. The event's own timeStamp can't be
 * assigned, so a property is defined over it, a second later with each press.
 */
function press(key: string): void {
  const event = new KeyboardEvent('keydown', {
    key: key.split('+').at(-1)!,
    ctrlKey: key.startsWith('ctrl+'),
    bubbles: true,
    cancelable: true,
  });
  pressedAt += 1000;
  Object.defineProperty(event, 'timeStamp', { value: pressedAt });
  document.body.dispatchEvent(event);
}

test.each([
  ['the pay dialog', '收款', 0],
  ['the one in which money goes back', '退款', 9990000],
])('%s hides no key that the cashier’s screen brings', (_, title, credit) => {
  const payable = salePayable(till.sale);
  // Lays the credit over what the sale owes. Zero opens the pay dialog, 9990000, or 999 yuan, the
  // one that pays out.
  const paid = { ...payable, due: () => ({ ...payable.due(null), credit }) };
  openPayDialog(orPayOut(salePayScreen(till.sale, till.marks), paid, '换货'), paid, { paid() {} });
  const { screen } = currentPayDialog()!;
  const pressed: string[] = [];
  const brought = Object.keys(screen.keys!);
  // Each handler is replaced by one that notes its name, before the page is mounted. A key that
  // the dialog took for itself would be missing from the list.
  screen.keys = Object.fromEntries(brought.map((name) => [name, () => pressed.push(name)]));
  startKeys(document);
  page = createApp(() => h(PayPart));
  page.mount(document.body.appendChild(document.createElement('main')));
  expect(document.querySelector('h2')?.textContent).toBe(title);
  for (const name of brought) press(keyFromText(name));
  // The length is checked too, since two empty lists would also be equal.
  expect([brought.length > 0, pressed]).toEqual([true, brought]);
});
