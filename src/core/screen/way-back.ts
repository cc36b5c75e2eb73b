/** Where Escape leads from the screen shown: back to the cashier, or to the screen from which something was looked up. */
import { onBeforeUnmount, shallowRef } from 'vue';

const cashier = { name: '收银', address: '/collect/index' };

export const wayBack = shallowRef(cashier);

/** Whoever has come from one of these screens, each by its address and name, goes on there. */
export function leadBackTo(screens: Record<string, string>): void {
  const address = String(window.history.state?.back ?? '');
  const name = screens[address.replace(/\?.*/, '')];
  if (!name) return;
  wayBack.value = { name, address };
  onBeforeUnmount(() => {
    wayBack.value = cashier;
  });
}
