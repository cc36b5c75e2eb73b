/** Whoever is paid in cash gets no fen that the shop doesn't have. */

import { fen, jiao, type Money, toFen } from '@/services/money';
import { type RoundingRule, rounded } from '@/services/payments/cash-rounding';
import type { RefundEntry } from './refund';
import { bringTo, isPaidBack, setMoney, sumOf } from './refund-entries';

/** An amount after rounding, and what that has added or taken. */
export interface RoundedAmount {
  total: Money;
  gainsLoss: Money;
  /** What the rounding of the sale and of its earlier returns has taken from it beforehand. */
  roundedBefore?: Money;
}

/**
 * A part of a sale, where the shop rounds every way. Elsewhere only cash is rounded, once the ways are known. `left`: what
 * is left of the sale, where the goods are worth more.
 */
export function getGainsLossForPartRefund(
  worth: Money,
  rule: RoundingRule,
  left = Number.POSITIVE_INFINITY,
): RoundedAmount {
  const total = rule.isAllPayTypeGainLoss ? payableCash(worth, rule, left) : worth;
  return { total, gainsLoss: total - worth };
}

/** To the nearest jiao or yuan; elsewhere cash is only rounded down. */
export const mayRoundUp = ({ precisionType }: RoundingRule): boolean => [2, 5].includes(precisionType);

/** Cash as the shop pays it out. Where rounding up would give more than is `left` of the sale, only the fen go. */
export function payableCash(share: Money, rule: RoundingRule, left: Money): Money {
  const paidOut = rounded(share, rule);
  return paidOut > share && paidOut > left ? Math.floor(share / jiao) * jiao : paidOut;
}

/**
 * Of several ways only the cash is rounded. A share with more than two decimals is rounded as it is. All of them
 * together give back no more than is `left` of what was paid.
 */
export function getGainsLossCash(
  entries: RefundEntry[],
  rule: RoundingRule,
  left = Number.POSITIVE_INFINITY,
): void {
  const cash = entries.find(({ way }) => way === 'cash');
  const share = cash?.money ?? 0;
  inWholeFen(entries);
  const others = sumOf(entries.filter((entry) => entry !== cash && isPaidBack(entry)));
  const paidOut = payableCash(share, rule, left - others);
  if (!cash || rule.isAllPayTypeGainLoss || paidOut === share) return;
  setMoney(cash, Math.round(paidOut));
  cash.atLeast = Math.min(cash.atLeast, cash.money);
}

/** Shares of a part may have more decimals; what is paid back has two. */
export function inWholeFen(entries: RefundEntry[]): void {
  const total = toFen(sumOf(entries));
  for (const entry of entries) {
    const round = entry.trade ? Math.floor : Math.round;
    setMoney(entry, round(entry.money / fen) * fen);
  }
  bringTo(entries, total);
}
