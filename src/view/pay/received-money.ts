import { checkValidReceiveMoneyForStaticCodePay } from '@/global/money-checks';
import { roundingRule } from '@/services/cash-rounding';
import type { Money } from '@/services/money';
import { isTelesales } from '@/services/shop-type';
import { type RoundedDue, roundedDue } from './amount-still-due';
import { chosenWays, type PayDialogState } from './pay-dialog-state';
import type { PayDialog } from './pay-screen';
import type { PayWayKey } from './payable';

export const dueNow = ({ payable, state }: PayDialog): RoundedDue =>
  roundedDue(payable.due(), chosenWays(state), roundingRule());

/** What the pay ways of a combination bring, without the one that asks. */
const alreadyEntered = ({ payMoney }: PayDialogState, asking?: PayWayKey): Money =>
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
  !combinationPay && paytype === 'cash' && !isTelesales();

/** Positive: change. Negative: money is missing. */
export const surplus = (pay: PayDialog): Money => receivedMoney(pay) - dueNow(pay).stillDue;

/** Why this money can't be taken: too little, too much, or change that only cash could give. */
export function receivedRefusal(pay: PayDialog): string | null {
  const { combinationPay, payMoney, paytype } = pay.state;
  return checkValidReceiveMoneyForStaticCodePay({
    received: receivedMoney(pay),
    total: dueNow(pay).stillDue,
    payWay: combinationPay ? payMoney : paytype,
    combination: combinationPay,
    cash: payMoney.cash,
  });
}

/** The same while the amount is being typed, when too little only means that more is to come. */
export function changeRefusal(pay: PayDialog): string | null {
  const refusal = surplus(pay) > 0 ? receivedRefusal(pay) : null;
  return refusal?.startsWith('找零') ? '找零金额不能大于¥100' : refusal;
}
