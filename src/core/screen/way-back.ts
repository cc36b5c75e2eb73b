/** Where Escape leads from the screen shown: back to the cashier, or to the screen from which something was looked up. */
import { onBeforeUnmount, shallowRef } from 'vue';

const cashier = { name: '收银', address: '/collect/index' };

export const wayBack = shallowRef(cashier);

/** Leads Escape back to the screen from which the cashier has come, when it is one of these: address to name. */
export function leadBackTo(screens: Record<string, string>): void {
  const address = String(window.history.state?.back ?? '');
  const name = screens[address.replace(/\?.*/, '')];
  if (!name) return;
  wayBack.value = { name, address };
  onBeforeUnmount(() => {
    wayBack.value = cashier;
  });
}
