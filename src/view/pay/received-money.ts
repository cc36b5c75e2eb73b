/** What is still to pay, what the customer gives, and what comes back: worked out anew whenever it is asked for. */
import { checkValidReceiveMoneyForStaticCodePay } from '@/global/money-checks';
import type { Money } from '@/services/money';
import { roundingRule } from '@/services/payments/cash-rounding';
import { isTelesales } from '@/services/places/shop-type';
import { type RoundedDue, roundedDue } from './amount-still-due';
import { chosenWays, type PayDialogState } from './pay-dialog-state';
import type { PayDialog } from './pay-screen';
import { keysOf, type PayWayKey } from './payable';

export function dueNow({ screen, payable, state }: PayDialog): RoundedDue {
  const due = payable.due(state.bargain);
  if (!screen.keepsRounding) return roundedDue(due, chosenWays(state), roundingRule());
  const { combinationPay: isKept, keptRounding: gainsLoss } = state;
  const rule = { ...roundingRule(), isAllPayTypeGainLoss: isKept };
  return roundedDue(isKept ? { ...due, gainsLoss } : due, chosenWays(state), rule);
}

export const pointsMoney = ({ points }: PayDialogState): Money => points?.money ?? 0;

/** What the pay ways have to bring: points have paid their part. */
export const toPay = (pay: PayDialog): Money => dueNow(pay).stillDue - pointsMoney(pay.state);

/** What the pay ways of a combination bring, without the one that asks. */
const entered = ({ payMoney }: PayDialogState, asking?: PayWayKey): Money =>
  Object.entries(payMoney).reduce((sum, [key, money]) => (key === asking ? sum : sum + money), 0);

/** What the other ways leave to pay: every way is offered this amount. */
export const restToPay = (pay: PayDialog, asking?: PayWayKey): Money =>
  Math.max(0, toPay(pay) - entered(pay.state, asking));

/** What the pay ways bring. A single way other than cash brings what is due, to the unit. */
export function receivedMoney(pay: PayDialog): Money {
  const { state } = pay;
  if (state.combinationPay) return entered(state);
  const due = toPay(pay);
  if (pay.screen.paysBack || !typesReceivedMoney(pay)) return due;
  return state.receivedMoney === null ? Math.max(0, due) : Number(state.receivedMoney);
}

/** What a chosen pay way brings; a single one brings everything. */
export const moneyOf = (pay: PayDialog, key: PayWayKey): Money =>
  pay.state.combinationPay ? (pay.state.payMoney[key] ?? 0) : receivedMoney(pay);

/** Cash in the hand can be more or less than what is due; a telesales shop never sees any. */
export const typesReceivedMoney = ({ screen, state }: PayDialog): boolean =>
  !state.combinationPay && (screen.takesLess !== undefined || (state.paytype === 'cash' && !isTelesales()));

/** Positive: change. Negative: money is missing. */
export const surplus = (pay: PayDialog): Money => receivedMoney(pay) - toPay(pay);

/** All of the change goes to the member's card, unless the cashier has typed how much. */
export function moneyToCard(pay: PayDialog): Money {
  const { isReturnMemberCard, returnMemberMoney } = pay.state;
  return isReturnMemberCard ? (returnMemberMoney ?? Math.max(0, surplus(pay))) : 0;
}

const cashIn = (pay: PayDialog): Money | null =>
  keysOf(chosenWays(pay.state)).includes('cash') ? moneyOf(pay, 'cash') : null;

/** Why this money can't be taken: too little, too much, or change that only cash could give. */
export function receivedRefusal(pay: PayDialog): string | null {
  const { combinationPay, payMoney, paytype } = pay.state;
  const { takesLess } = pay.screen;
  // Points don't count as money received.
  if (takesLess && surplus(pay) < 0) return receivedMoney(pay) > 0 ? null : takesLess.nothing;
  if (takesLess?.tooMuch) return takesLess.tooMuch(surplus(pay), cashIn(pay));
  return checkValidReceiveMoneyForStaticCodePay({
    received: receivedMoney(pay),
    total: toPay(pay),
    payWay: combinationPay ? payMoney : paytype,
    combination: combinationPay,
    cash: payMoney.cash,
    staticCode: payMoney.static_code_pay,
    toMemberCard: moneyToCard(pay),
  });
}

/** The same while the amount is being typed, when too little only means that more is to come. */
export function changeRefusal(pay: PayDialog): string | null {
  const refusal = surplus(pay) > 0 ? receivedRefusal(pay) : null;
  if (pay.screen.takesLess?.tooMuch) return refusal;
  return refusal?.startsWith('找零') ? '找零金额不能大于¥100' : refusal;
}
