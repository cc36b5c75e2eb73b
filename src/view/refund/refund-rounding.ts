/** Whoever is paid in cash gets no fen that the shop doesn't have. */

import { fen, type Money, toFen } from '@/services/money';
import { getGainsLoss, type RoundingRule, rounded } from '@/services/payments/cash-rounding';
import type { RefundEntry } from './refund';
import { bringTo, setMoney, sumOf } from './refund-entries';

/** An amount after rounding, and what that has added or taken. */
export interface RoundedAmount {
  total: Money;
  gainsLoss: Money;
  /** What the rounding of the sale and of its earlier returns has taken from it beforehand. */
  roundedBefore?: Money;
}

/** A part of a sale, where the shop rounds every way. Elsewhere only cash is rounded, once the ways are known. */
export function getGainsLossForPartRefund(total: Money, rule: RoundingRule): RoundedAmount {
  if (!rule.isAllPayTypeGainLoss) return { total, gainsLoss: 0 };
  const { gainsLossTotalPrice, gainsLoss } = getGainsLoss(total, '', rule);
  return { total: gainsLossTotalPrice, gainsLoss };
}

/** Of several ways only the cash is rounded. A share with more than two decimals is rounded as it is. */
export function getGainsLossCash(entries: RefundEntry[], rule: RoundingRule): void {
  const cash = entries.find(({ way }) => way === 'cash');
  const share = cash?.money ?? 0;
  const paidOut = rounded(share, rule);
  inWholeFen(entries);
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
