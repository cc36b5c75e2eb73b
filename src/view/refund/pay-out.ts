/** An advance, or goods that came back, are worth more than the new sale: the customer gets the rest. */
import { app, type ShopPayWay } from '@/core/application';
import { setting } from '@/core/settings';
import { fen } from '@/services/money';
import { roundingRule } from '@/services/payments/cash-rounding';
import { roundedDue } from '@/view/pay/amount-still-due';
import type { PayScreen } from '@/view/pay/pay-screen';
import type { Bargain, Payable } from '@/view/pay/payable';
import { plainly } from '@/view/pay/ways/pay-way-choice';
import { mayTake } from './money-back';

/**
 * Leaves the pay screen as it is while the customer still owes something, also after a bargain. `business` is what the
 * shop calls this kind of sale.
 */
export function orPayOut(
  screen: PayScreen,
  payable: Payable,
  business: string,
  bargain: Bargain | null = null,
): PayScreen {
  const due = payable.due(bargain);
  const { stillDue } = roundedDue(due, 'cash', roundingRule());
  if (due.credit === 0 || stillDue >= fen) return screen;
  const ways = payOutWays(payable.member() !== null);
  // Where nobody owes anything, the sale is only confirmed.
  const isEven = stillDue > -fen;
  const { road, holder, settle, keys } = screen;
  return {
    road,
    holder,
    settle,
    keys,
    paysBack: true,
    ways: {
      allowed: () => (isEven ? app.shopPayWays.slice(0, 1).map(plainly) : ways),
      noneAllowed: `${business}没有可用的退款支付方式，请联系管理员！`,
      atOpening: (isEven ? app.shopPayWays : ways)[0]?.type ?? '',
    },
  };
}

/** The member's card, cash, and the offline ways that the shop allows. */
function payOutWays(hasMember: boolean): ShopPayWay[] {
  const toCard = setting('isOpenRefundMembrPay') && hasMember;
  const first = [...(toCard ? ['memberpay'] : []), 'cash'];
  const open = app.shopPayWays.filter(({ able }) => able === 'true');
  const offline = open.filter(
    ({ type, onlineType }) =>
      onlineType === 'offOnline' &&
      mayTake(type, hasMember) &&
      setting('posSalesRefundPayType').includes(type),
  );
  const named = first.flatMap((type) => open.filter((way) => way.type === type));
  return [...new Set([...named, ...offline])].map(plainly);
}
