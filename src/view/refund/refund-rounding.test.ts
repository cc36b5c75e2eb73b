/*
 * Checks how rounding changes a refund: first one amount under each mode from 1 to 6, then an
 * amount split between cash and a card. The tables are in yuan, and `units` turns them into the
 * whole numbers that the rounding functions take and that are compared exactly.
 */
import { expect, test } from 'vitest';
import { toFen, yuan } from '@/services/money';
import { getGainsLoss, type RoundingRule } from '@/services/payments/cash-rounding';
import { newEntry, sumOf } from './refund-entries';
import { getGainsLossCash, getGainsLossForPartRefund } from './refund-rounding';

const rule = (precisionType: number, more: Partial<RoundingRule> = {}): RoundingRule => ({
  precisionType,
  isAllPayTypeGainLoss: false,
  shopType: '1',
  ...more,
});
const everyWay = { isAllPayTypeGainLoss: true };
/**
 * The product may miss a whole number by a floating point error, which an exact comparison would
 * not forgive.
 */
const units = (amount: number) => Math.round(amount * yuan);

/** What is paid out and what rounding has changed, for the modes 1 to 6. */
test.each<[number, ...[number, number][]]>([
  [12.3456, [12.35, 0], [12.4, 0.05], [12, -0.35], [12.3, -0.05], [12, -0.35], [12, -0.35]],
  [12.78, [12.78, 0], [12.8, 0.02], [12.5, -0.28], [12.7, -0.08], [13, 0.22], [12, -0.78]],
  [0.5, [0.5, 0], [0.5, 0], [0.5, 0], [0.5, 0], [1, 0.5], [0, -0.5]],
  [0.49, [0.49, 0], [0.5, 0.01], [0, -0.49], [0.4, -0.09], [0, -0.49], [0, -0.49]],
  [12, [12, 0], [12, 0], [12, 0], [12, 0], [12, 0], [12, 0]],
  [1.235, [1.24, 0], [1.2, -0.04], [1, -0.24], [1.2, -0.04], [1, -0.24], [1, -0.24]],
])('%s yuan go back in cash, or any way where the shop rounds every one', (amount, ...modes) => {
  // A pair's place in its row is its mode less one, so the order of the pairs matters.
  for (const [place, [total, gainsLoss]] of modes.entries()) {
    const expected = { total: units(total), gainsLoss: units(gainsLoss) };
    const cash = getGainsLoss(units(amount), 'cash', rule(place + 1));
    // The change counts from whole fen: 1.235 is 1.24 first, so mode 2 pays 1.2 and reports -0.04,
    // not -0.035.
    expect({ total: cash.gainsLossTotalPrice, gainsLoss: cash.gainsLoss }).toEqual(expected);
    // Goods come to whole fen before.
    const part = getGainsLossForPartRefund(toFen(units(amount)), rule(place + 1, everyWay));
    expect(part).toEqual(expected);
    const asItIs = { total: units(amount), gainsLoss: 0 };
    expect(getGainsLossForPartRefund(units(amount), rule(place + 1))).toEqual(asItIs);
  }
});

// Shares of 7.245 make 14.49 together. Rounded to fen first, the cash would be 7.25 and then 7.3;
// taken as it is, it becomes 7.2. The card gets 7.24, since two shares of 7.25 would exceed the
// total by a fen.
test.each<[string, number, number, RoundingRule, number, number]>([
  ['only the cash is rounded', 12.35, 7.65, rule(2), 12.4, 7.65],
  ['a share with more decimals as it is, not to the fen first', 7.245, 7.245, rule(2), 7.2, 7.24],
  ['without a rule the shares still come to whole fen, and to the total', 7.245, 7.245, rule(1), 7.25, 7.24],
  ['a telesales shop has no cash to round', 12.35, 7.65, rule(2, { shopType: '7' }), 12.35, 7.65],
  ['where every way is rounded, the total was before', 12.35, 7.65, rule(2, everyWay), 12.35, 7.65],
])('of several ways: %s', (_, cash, card, shop, paidInCash, paidToCard) => {
  const entries = [newEntry('cash', '现金', units(cash)), newEntry('memberpay', '会员卡', units(card))];
  getGainsLossCash(entries, shop);
  // The entries are changed in place and keep their order, cash first.
  expect(entries.map(({ money }) => money)).toEqual([units(paidInCash), units(paidToCard)]);
  expect(sumOf(entries) % 100).toBe(0);
});
