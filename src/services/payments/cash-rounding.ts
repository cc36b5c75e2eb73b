/** Many shops collect no fen: the amount due is rounded, and the difference booked as gain or loss. */
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { fen, jiao, yuan } from '../money';

export interface RoundingRule {
  precisionType: number;
  /** Every pay way is rounded, not only cash. */
  isAllPayTypeGainLoss: boolean;
  /** "7" marks a telesales shop, whose amounts are never rounded. */
  shopType: string;
}

/** The shop's rule as it stands now. */
export const roundingRule = (): RoundingRule => ({
  precisionType: setting('precisionType'),
  isAllPayTypeGainLoss: setting('isAllPayTypeGainLoss'),
  shopType: String(app.currentUser?.shopType ?? ''),
});

const halfYuan = yuan / 2;

const down = (amount: number, unit: number) => Math.floor(amount / unit) * unit;
const nearest = (amount: number, unit: number) => down(amount + unit / 2, unit);

function downToHalfYuan(amount: number): number {
  const wholeYuan = Math.trunc(amount / yuan) * yuan;
  return amount - wholeYuan >= halfYuan ? wholeYuan + halfYuan : wholeYuan;
}

const roundings: Record<number, (amount: number) => number> = {
  2: (amount) => nearest(amount, jiao),
  3: downToHalfYuan,
  4: (amount) => down(amount, jiao),
  5: (amount) => nearest(amount, yuan),
  6: (amount) => down(amount, yuan),
};

/** By the shop's rule alone: a share of cash may have more than two decimals. */
export function rounded(amount: number, { precisionType, shopType }: RoundingRule): number {
  const round = amount % yuan !== 0 && shopType !== '7' ? roundings[precisionType] : undefined;
  return round ? round(amount) : amount;
}

/** `paytype` is the key of a single pay way; a combination of pay ways never counts as cash. */
export const isRounded = (paytype: unknown, { isAllPayTypeGainLoss }: RoundingRule): boolean =>
  isAllPayTypeGainLoss || paytype === 'cash';

/**
 * The amount to collect, and what rounding adds to or takes from the amount due.
 */
export function getGainsLoss(totalPrice: number, paytype: unknown, rule: RoundingRule) {
  const due = nearest(totalPrice, fen);
  const gainsLossTotalPrice = isRounded(paytype, rule) ? rounded(due, rule) : due;
  return { gainsLoss: gainsLossTotalPrice - due, gainsLossTotalPrice };
}
