import { reactive, shallowRef } from 'vue';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { newPayDialogState, type PayDialogState } from './pay-dialog-state';
import type { PayDialog, PayEvents, PayScreen } from './pay-screen';
import { changePayType, defaultWay, presetReceivedMoney } from './pay-way-choice';
import type { Payable } from './payable';

const open = shallowRef<PayDialog | null>(null);

/** The dialog on screen. Verification, card readers and coupons write into it from outside. */
export const currentPayDialog = (): PayDialog | null => open.value;

let lastId = 0;

/** The time in milliseconds; two openings within one still get two ids. */
function newRequestId(): string {
  lastId = Math.max(Date.now(), lastId + 1);
  return String(lastId);
}

/**
 * Starts a payment attempt. `earlier` is what an unfinished one for the same document leaves to it. Null: this
 * payment has no pay way, and the cashier has been told.
 */
export function openPayDialog(
  screen: PayScreen,
  payable: Payable,
  events: PayEvents,
  earlier: Partial<PayDialogState> = {},
): PayDialog | null {
  const ways = screen.ways.allowed();
  if (ways.length === 0 && screen.ways.noneAllowed) {
    showBox({ title: '操作提示', text: screen.ways.noneAllowed, kind: 'error' });
    return null;
  }
  const { requestId = newRequestId() } = earlier;
  const state = reactive({ ...newPayDialogState(setting('posPrintNum')), ...earlier, requestId });
  const pay: PayDialog = { screen, payable, events, state };
  const preset = ways.find((way) => way.type === defaultWay(pay));
  if (earlier.paytype === undefined) {
    if (preset) changePayType(pay, preset);
    else presetReceivedMoney(pay);
  }
  open.value = pay;
  return pay;
}

export function closePayDialog(): void {
  open.value = null;
}
