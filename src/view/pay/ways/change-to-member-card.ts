/** Change may go to the member's card instead of his hand. */

import { inLine, type PayDialog, type SettleCheck } from '../pay-screen';
import { moneyToCard, surplus } from '../received-money';

export function selectReturnMemberCard({ state }: PayDialog): void {
  state.isReturnMemberCard = !state.isReturnMemberCard;
  state.returnMemberMoney = null;
}

/** What is still missing of a part payment is no change. */
export const noMoreThanTheChange: SettleCheck = (pay) =>
  moneyToCard(pay) > Math.max(0, surplus(pay)) ? inLine('存入会员卡金额不能大于找零金额') : null;
