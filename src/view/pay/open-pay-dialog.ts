import { shallowRef } from 'vue';
import { newPayment } from './new-payment';
import type { PayDialog } from './pay-screen';

const open = shallowRef<PayDialog | null>(null);

/** The dialog on screen. Verification, card readers and coupons write into it from outside. */
export const currentPayDialog = (): PayDialog | null => open.value;

/** Null: this payment can't be made here, and the cashier has been told. */
export function openPayDialog(...payment: Parameters<typeof newPayment>): PayDialog | null {
  const pay = newPayment(...payment);
  if (pay) open.value = pay;
  return pay;
}

export async function leavePayDialog(): Promise<void> {
  const left = open.value;
  closePayDialog();
  await left?.events.left?.();
}

export function closePayDialog(): void {
  open.value = null;
}
