/** A plan in the making. */
import { type Money, toFen } from '@/services/money';
import type { PayWayKey } from '@/view/pay/payable';
import type { Planning } from './money-back';
import type { RefundEntry } from './refund';
import { newEntry, wayName } from './refund-entries';

export interface RefundPlan {
  /** One way takes all. */
  isSingle: boolean;
  entries: RefundEntry[];
  /** For the dialog's message line. */
  message: string;
  /** Coupons that paid and don't come back, a text for each. */
  couponNotes: string[];
  /** Some money that came another way becomes cash. */
  roundsCash: boolean;
}

export interface PlanDraft extends RefundPlan {
  /** Ways that the shop's rule locks (true) or leaves open. A way that was once opened stays open. */
  locks: Map<PayWayKey, boolean>;
  /** The cashier may choose these too. */
  offered: Set<PayWayKey>;
  /** Some money may go another way than it came. */
  offersMore: boolean;
}

export const newDraft = (): PlanDraft => ({
  isSingle: false,
  entries: [],
  message: '',
  couponNotes: [],
  roundsCash: false,
  locks: new Map(),
  offered: new Set(),
  offersMore: false,
});

export function say(draft: PlanDraft, text: string, mark = ';'): void {
  draft.message += draft.message ? mark + text : text;
}

export function lock({ locks }: PlanDraft, way: PayWayKey): void {
  if (!locks.has(way)) locks.set(way, true);
}

export const open = ({ locks }: PlanDraft, way: PayWayKey): unknown => locks.set(way, false);

export function offer(draft: PlanDraft, way: PayWayKey): void {
  draft.offered.add(way);
  open(draft, way);
}

/** What is offered beside the way at hand, wherever the cashier may choose. */
export function offerCashAndCard(draft: PlanDraft, { shop, hasMember }: Planning): void {
  offer(draft, 'cash');
  if (shop.toCard && hasMember) offer(draft, 'memberpay');
}

/**
 * Amounts of the same way or book are added up. Of a whole sale an amount that stands alone stays as it is, and only
 * sums are rounded.
 */
export function put(
  { entries }: PlanDraft,
  { shop, rules }: Planning,
  way: PayWayKey,
  money: Money,
  { part = '', name, points = 0, gift = 0, trade = null }: Partial<RefundEntry> = {},
): RefundEntry {
  let entry = entries.find((each) => each.way === way && each.part === part);
  if (!entry) {
    entry = newEntry(way, part && name ? name : wayName(shop.ways, way, name), 0, { part, trade });
    entries.push(entry);
  }
  const isExact = trade !== null || (entry.money === 0 && rules.keepsFirstAmount);
  entry.money = isExact ? money : toFen(entry.money + money);
  entry.points += points;
  entry.gift = Math.min(entry.money, entry.gift + gift);
  entry.own = entry.money - entry.gift;
  return entry;
}
