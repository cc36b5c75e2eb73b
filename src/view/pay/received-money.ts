import { app } from '@/core/application';
import { roundingRule } from '@/services/cash-rounding';
import { type RoundedDue, roundedDue } from './amount-still-due';
import { chosenWays, type PayDialogState } from './pay-dialog-state';
import type { PayDialog } from './pay-screen';
import type { Money, PayWayKey } from './payable';

export const dueNow = ({ payable, state }: PayDialog): RoundedDue =>
  roundedDue(payable.due(), chosenWays(state), roundingRule());

/** What the pay ways of a combination bring, without the one that asks. */
export const alreadyEntered = ({ payMoney }: PayDialogState, asking?: PayWayKey): Money =>
  Object.entries(payMoney).reduce((sum, [key, money]) => (key === asking ? sum : sum + money), 0);

/** What an amount field offers when the cursor comes into it: the rest. */
export const restToPay = (pay: PayDialog, asking: PayWayKey): Money =>
  Math.max(0, dueNow(pay).stillDue - alreadyEntered(pay.state, asking));

/** What the customer pays. A single way other than cash brings what is due, to the unit. */
export function receivedMoney(pay: PayDialog): Money {
  const { state } = pay;
  if (state.combinationPay) return alreadyEntered(state);
  return typesReceivedMoney(state) ? Number(state.receivedMoney) : dueNow(pay).stillDue;
}

/** Only cash in the hand can be more or less than what is due; a telesales shop never sees any. */
export const typesReceivedMoney = ({ combinationPay, paytype }: PayDialogState): boolean =>
  !combinationPay && paytype === 'cash' && app.currentUser?.shopType !== '7';

/** Positive: change. Negative: money is missing. */
export const surplus = (pay: PayDialog): Money => receivedMoney(pay) - dueNow(pay).stillDue;

/** The part of the payment that can give change. */
export const cashPaid = (pay: PayDialog): Money => {
  const { state } = pay;
  if (state.combinationPay) return state.payMoney.cash ?? 0;
  return state.paytype === 'cash' ? receivedMoney(pay) : 0;
};
