import { fen, type Money, toFen } from '@/services/money';
import { getGainsLoss, isRounded, type RoundingRule } from '@/services/payments/cash-rounding';
import type { AmountDue } from './payable';

export interface RoundedDue {
  /** The goods after cash rounding, credit included, freight not. */
  total: Money;
  /** What rounding adds to or takes from the goods. */
  gainsLoss: Money;
  /** What the customer pays now. */
  stillDue: Money;
}

/**
 * The amounts as they stand with the pay way chosen: only cash is rounded, unless the shop rounds every way.
 * `paytype` is the key of a single pay way; several ways at once never count as cash.
 */
export function roundedDue(due: AmountDue, paytype: unknown, rule: RoundingRule): RoundedDue {
  const { total, gainsLoss } = roundedGoods(due, paytype, rule);
  return { total, gainsLoss, stillDue: total + due.freight - due.freightDiscount - due.credit };
}

/** With a credit it is the rest that is rounded, to be paid or to go back, because only that rest changes hands. */
function roundedGoods({ exact, credit, gainsLoss }: AmountDue, paytype: unknown, rule: RoundingRule) {
  if (gainsLoss !== undefined) {
    const own = isRounded(paytype, rule) ? gainsLoss : 0;
    return { total: toFen(exact) + own, gainsLoss: own };
  }
  const rounded = (amount: Money) => {
    const { gainsLoss, gainsLossTotalPrice } = getGainsLoss(amount, paytype, rule);
    return { total: gainsLossTotalPrice, gainsLoss };
  };
  const settled = (total: Money) => Math.abs(total - credit) < fen;
  const asItStands = { total: exact, gainsLoss: 0 };

  if (credit === 0) return rounded(exact);
  if (settled(exact)) return asItStands;
  const whole = rounded(exact);
  if (settled(whole.total)) return whole;
  if (exact < credit) {
    const back = rounded(credit - exact);
    return { total: credit - back.total, gainsLoss: 0 - back.gainsLoss };
  }
  const rest = rounded(exact - credit);
  return { total: rest.total + credit, gainsLoss: rest.gainsLoss };
}
