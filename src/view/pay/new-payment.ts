import { reactive } from 'vue';
import { copyOf } from '@/core/calls/kept-records';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { moneyText } from '@/services/money';
import { newRequestId } from '@/services/request-id';
import { newPayDialogState, type PayDialogState } from './pay-dialog-state';
import type { PayDialog, PayEvents, PayScreen } from './pay-screen';
import type { Payable } from './payable';
import { dueNow } from './received-money';
import { holderOf, isLocked, type SentDocument } from './sent-document';
import { changePayType, waysOf } from './ways/pay-way-choice';

/** What was entered for a document that has been sent. */
const leftBy = ({ payment: { entered } }: SentDocument): PayDialogState => ({
  ...copyOf(entered),
  isEnterAccount: true,
  isUseEsc: true,
  isPayError: false,
  proved: [],
  authcode: '',
  paymentMessage: '',
});

/**
 * Starts a payment, for a dialog or for a page, or goes on with what was sent for the same document; `begun` is what
 * a new payment takes over. Null: this payment can't be made here, and the cashier has been told.
 */
export function newPayment(
  screen: PayScreen,
  payable: Payable,
  events: PayEvents,
  begun: Partial<PayDialogState> = {},
): PayDialog | null {
  const holder = screen.holder ?? holderOf(payable.documentNo());
  const left = holder.sent?.isToReturn ? null : holder.sent;
  const state = reactive(
    left
      ? leftBy(left)
      : { ...newPayDialogState(setting('posPrintNum')), ...begun, requestId: newRequestId() },
  );
  const pay: PayDialog = { screen, payable, events, state, holder, asked: {} };
  const ways = waysOf(pay);
  // What was sent is only finished, whatever the shop takes by now.
  const refusal = isLocked(holder) ? null : refusalOf(pay, ways.length);
  if (refusal !== null) {
    warn(refusal, { kind: 'error' });
    return null;
  }
  const preset = ways.find(({ type }) => type === screen.ways.atOpening);
  if (!left && preset) changePayType(pay, preset);
  return pay;
}

function refusalOf(pay: PayDialog, ways: number): string | null {
  const { stillDue } = dueNow(pay);
  if (stillDue < 0 && !pay.screen.paysBack) return `应退顾客${moneyText(-stillDue)}元，这里只能收款`;
  return ways === 0 ? pay.screen.ways.noneAllowed : null;
}
