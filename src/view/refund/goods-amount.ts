/** What returned goods are worth. */

import { type Money, toFen } from '@/services/money';
import { roundingRule } from '@/services/payments/cash-rounding';
import { type Refund, returnedLines } from './refund';
import { getGainsLossForPartRefund, type RoundedAmount } from './refund-rounding';
import { isWhole } from './route-rules';

export const worthOf = (refund: Refund): Money =>
  returnedLines(refund).reduce((sum, { dealPrice, salesReturnNo }) => sum + dealPrice * salesReturnNo, 0);

/**
 * With the whole sale its own rounding comes back; a part is rounded anew, and gift cards that were kept come off. No
 * more goes back than was `paid` for the goods: a coupon may have paid for some of them, and earlier returns may have
 * been rounded up. Nor is a part rounded to more than is `left` of the sale.
 */
export function goodsAmount(
  refund: Refund,
  paid = Number.POSITIVE_INFINITY,
  left = Number.POSITIVE_INFINITY,
): RoundedAmount {
  const kept = refund.sale?.useGiftCouponsMoney ?? 0;
  const { total, ...rounding } = roundedWorth(refund, kept + toFen(paid), kept + left);
  return { total: Math.max(0, total - kept), ...rounding };
}

function roundedWorth(refund: Refund, most: Money, left: Money): RoundedAmount {
  const { sale } = refund;
  const worth = toFen(worthOf(refund));
  if (!sale?.salesNo) return { total: worth, gainsLoss: 0 };
  if (!isWhole(refund)) {
    const short = Math.max(0, worth - most);
    const roundedBefore = short - Math.min(short, paidWithoutMoney(refund));
    const cap = short > 0 ? Math.min(most, left) : left;
    return { ...getGainsLossForPartRefund(worth - short, roundingRule(), cap), roundedBefore };
  }
  const own = Number(sale.gainsLoss);
  const gainsLoss = worth < Math.abs(own) ? -worth : own;
  return { total: Math.min(worth + gainsLoss, most), gainsLoss };
}

/** Coupons that stand apart from the goods, and the member's goods cards. */
const paidWithoutMoney = ({ sale, lines }: Refund): Money =>
  lines.reduce(
    (sum, { dealPrice, salesNumber }) => sum + Math.max(0, -dealPrice * salesNumber),
    sale?.msAcctBookGoodsMoney ?? 0,
  );
