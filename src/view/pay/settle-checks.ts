/** The checks of a payment that every screen makes. What only one screen asks stands in its own setting. */

import { inLine, type PayDialog, type Refusal } from './pay-screen';
import { isChosen } from './pay-way-choice';
import type { Money, PayWayKey } from './payable';
import { receivedMoney, receivedRefusal } from './received-money';

export function receivedMoneyFits(pay: PayDialog): Refusal | null {
  const refusal = receivedRefusal(pay);
  return refusal === null ? null : inLine(refusal);
}

/** What a chosen pay way brings; a single one brings everything. */
export const moneyOf = (pay: PayDialog, key: PayWayKey): Money =>
  pay.state.combinationPay ? (pay.state.payMoney[key] ?? 0) : receivedMoney(pay);

/** Vouchers and web orders can only be traced by what the cashier notes about them. */
export function remarksGiven(pay: PayDialog): Refusal | null {
  const missing = Object.entries({
    moneyticket: '请输入代金券供货商或使用品牌备注或代金券号',
    app_pay: '请输入网上订单交易号',
  }).findLast(([key]) => isChosen(pay, key) && !pay.state.remarks.trim());
  return missing ? inLine(missing[1]) : null;
}

export function childPaysComplete({ state }: PayDialog): Refusal | null {
  const children = Object.values(state.ext3PayList);
  const complete = children.every((lines) => lines.length > 0 && lines.every(({ useMoney }) => useMoney > 0));
  return complete ? null : inLine('请输入子支付方式金额!');
}

/** One way is no combination, unless it is made of child pays. */
export function severalWays({ state }: PayDialog): Refusal | null {
  if (!state.combinationPay || Object.keys(state.ext3PayList).length > 0) return null;
  return Object.keys(state.payMoney).length < 2 ? inLine('请选择至少两种支付方式!') : null;
}
