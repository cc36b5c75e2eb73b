/** Change may go to the member's card instead of his hand. */

import type { Money } from '@/services/money';
import { inLine, type PayDialog, type SettleCheck } from './pay-screen';
import { surplus } from './received-money';

/** All of the change, unless the cashier has typed how much. */
export function moneyToCard(pay: PayDialog): Money {
  const { isReturnMemberCard, returnMemberMoney } = pay.state;
  return isReturnMemberCard ? (returnMemberMoney ?? Math.max(0, surplus(pay))) : 0;
}

export function selectReturnMemberCard({ state }: PayDialog): void {
  state.isReturnMemberCard = !state.isReturnMemberCard;
  state.returnMemberMoney = null;
}

export const noMoreThanTheChange: SettleCheck = (pay) =>
  moneyToCard(pay) > Math.abs(surplus(pay)) ? inLine('存入会员卡金额不能大于找零金额') : null;
