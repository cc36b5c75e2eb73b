/** What goods are worth that come back. */

import { type Money, toFen } from '@/services/money';
import { type RoundingRule, roundingRule } from '@/services/payments/cash-rounding';
import { type Refund, returnedLines } from './refund';
import { getGainsLossForPartRefund, type RoundedAmount } from './refund-rounding';
import { isWhole } from './route-rules';

export const worthOf = (refund: Refund): Money =>
  returnedLines(refund).reduce((sum, { dealPrice, salesReturnNo }) => sum + dealPrice * salesReturnNo, 0);

/** With the whole sale its own rounding comes back; a part is rounded anew, and gift cards that were kept come off. */
export function goodsAmount(refund: Refund, rule: RoundingRule = roundingRule()): RoundedAmount {
  const worth = toFen(worthOf(refund));
  const { total, gainsLoss } = roundedWorth(refund, worth, rule);
  return { total: Math.max(0, total - (refund.sale?.useGiftCouponsMoney ?? 0)), gainsLoss };
}

function roundedWorth(refund: Refund, worth: Money, rule: RoundingRule): RoundedAmount {
  const { sale } = refund;
  if (!sale?.salesNo) return { total: worth, gainsLoss: 0 };
  if (!isWhole(refund)) return getGainsLossForPartRefund(worth, rule);
  const own = Number(sale.gainsLoss ?? 0);
  const gainsLoss = worth < Math.abs(own) ? -worth : own;
  return { total: worth + gainsLoss, gainsLoss };
}
