/** What comes onto a book, and what is given with it: worked out once for preview, question and posting. */
import type { MsRewardRule } from '@/backend/contract/account-changes';
import { fen, type Money, moneyText, toFen } from '@/services/money';

interface GiftCoupon {
  id: string;
  name: string;
  /** For one such amount, and how many are left; null for any number. */
  each: number;
  left: number | null;
}

/** An amount that earns something. */
export interface Tier {
  money: Money;
  gift: Money;
  coupons: GiftCoupon[];
}

/** Rules for the same amount are one tier. They keep the store's order. */
export function tiersOf(rules: MsRewardRule[]): Tier[] {
  const tiers: Tier[] = [];
  for (const rule of rules.filter(({ rewardType }) => ['M', 'T'].includes(rewardType))) {
    const { baseValue: money, rewardType, rewardValue, ticketName, rewardNum = 0, canSendTiketNum } = rule;
    const tier = tiers.find((each) => each.money === money) ?? { money, gift: 0, coupons: [] };
    if (!tiers.includes(tier)) tiers.push(tier);
    if (rewardType === 'M') tier.gift = Number(rewardValue);
    else if (rewardValue && ticketName)
      tier.coupons.push({
        id: String(rewardValue),
        name: ticketName,
        each: rewardNum,
        left: canSendTiketNum ?? null,
      });
  }
  return tiers;
}

/** A tier so many times; without one what the cashier has typed. */
export interface Amount {
  tier: Tier | null;
  times: number;
  typed: Money | '';
}

export const mostTimes = 99;

/** Empty while nothing is typed or chosen. */
export const moneyOf = ({ tier, times, typed }: Amount): Money | '' =>
  tier ? toFen(tier.money * times) : typed;

export interface Gifts {
  money: Money;
  coupons: { id: string; name: string; count: number }[];
}

/** A typed amount earns what the store has promised for it; only the member's card and his rebates ask for that. */
export function giftsOf({ tier, times }: Omit<Amount, 'typed'>, promised: Money = 0): Gifts {
  if (!tier) return { money: promised, coupons: [] };
  const coupons = tier.coupons.map(({ id, name, each, left }) => {
    const count = Math.floor(each * times);
    return { id, name, count: left === null ? count : Math.min(count, Math.floor(left)) };
  });
  return { money: toFen(tier.gift * times), coupons };
}

export const couponsText = ({ coupons }: Gifts): string =>
  coupons.map(({ name, count }) => `${name}[${count}张]`).join('，');

export const giftsText = (gifts: Gifts): string =>
  [gifts.money >= fen && `赠送 ${moneyText(gifts.money)}`, couponsText(gifts)].filter(Boolean).join('，');
