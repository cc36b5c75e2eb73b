/** A top-up as the cashier enters it: the member's book, an amount, and what is given with it. */

import { toJson } from '@/backend/contract';
import type { MsAcctBookDef } from '@/backend/contract/account-changes';
import { MEMBERS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { askAloud } from '@/core/calls/ask-aloud';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { type Money, yuan } from '@/services/money';
import { newRequestId } from '@/services/request-id';
import type { RfCard } from '@/view/members/rf-card';
import type { BookChange } from './book-change';
import { type BookGroup, type BookRules, booksToTopUp, type OfferedBook } from './offered-books';
import { type Amount, mostTimes, type Tier, tiersOf } from './top-up-amounts';

export interface TopUpForm extends Amount {
  readonly member: Member;
  readonly groups: BookGroup[];
  group: BookGroup | null;
  book: OfferedBook | null;
  tiers: Tier[];
  /** What the typed amount earns, as far as the store has said. */
  promised: Money;
  /** The member's card for a reader that goes with the book. */
  card: RfCard | null;
  cardNo: string;
  /** The payment has asked for the card. */
  asksCard?: boolean;
  guide: GuideRecord | null;
  /** The change as the cashier was asked about it. */
  change: BookChange | null;
  /** The member has just had a top-up. */
  isAnew?: boolean;
}

/** The shop runs several books for each member. */
const severalBooks = (): boolean =>
  app.shopPayWays.some(({ type, ext2 }) => type === 'memberpay' && ext2 === 'combination');

export const bookRules = (offered: string[]): BookRules => ({
  offered,
  severalBooks: severalBooks(),
  credit: setting('membercreditOpen'),
  hidesExpired: setting('expiredLedgerBalancesNotDisplayedChannels').includes('pos'),
  now: new Date(),
});

/** None where the shop runs none, or the store doesn't tell. */
export const booksOf = ({ id }: Member): MsAcctBookDef[] =>
  severalBooks() || setting('membercreditOpen')
    ? (askAloud([MEMBERS, 'getMsMemberAcctBook', id])?.useMsAcctBookDeflist ?? [])
    : [];

/** `wanted` is the kind for which another screen has sent him. */
export function newTopUpForm(member: Member, books: MsAcctBookDef[], wanted = ''): TopUpForm {
  const offered = setting('rechargeMemberCardType');
  const rebates = offered.includes('salesRebate') ? askAloud([MEMBERS, 'getMemberCash', member.id]) : [];
  const groups = booksToTopUp(member, books, rebates ?? [], bookRules(offered));
  return {
    member,
    groups,
    guide: null,
    change: null,
    ...chosen(member, groups.findLast(({ type }) => type === wanted) ?? groups[0]),
  };
}

/** Only books that he has stand on the screen; one that he lacks is opened by itself. */
export const shownBooks = ({ books, isAlone }: BookGroup): OfferedBook[] =>
  isAlone ? books : books.filter(({ id }) => id);

/** With its first amount; whatever was entered for another book is gone. */
function chosen(member: Member, group: BookGroup | undefined, book = group && shownBooks(group)[0]) {
  const rules = book?.rewardsId && askAloud([MEMBERS, 'getMsRewardRuleConfig', book.rewardsId, member.id]);
  const tiers = tiersOf(rules || []);
  return {
    group: group ?? null,
    book: book ?? null,
    tiers,
    tier: tiers[0] ?? null,
    times: 1,
    typed: '' as const,
    promised: 0,
    card: null,
    cardNo: '',
  };
}

export const chooseBook = (form: TopUpForm, group: BookGroup, book?: OfferedBook): void => {
  Object.assign(form, chosen(form.member, group, book));
};

/** By the arrows: the tiers, and after them the amount that is typed. */
export function stepTier(form: TopUpForm, by: number): void {
  const { tiers, tier } = form;
  const at = tier ? tiers.indexOf(tier) : tiers.length;
  chooseTier(form, tiers[Math.min(Math.max(at + by, 0), tiers.length)] ?? null);
}

export function chooseTier(form: TopUpForm, tier: Tier | null): void {
  if (tier !== form.tier) Object.assign(form, { tier, times: 1, typed: '', promised: 0 });
}

export function changeDouble(form: TopUpForm, by: number): void {
  if (form.tier) form.times = Math.min(Math.max(form.times + by, 1), mostTimes);
}

/** What any amount earns on the member's card, or with his rebates. `unknown`: why the store doesn't say. */
export function promisedFor({ member }: TopUpForm, money: Money): { gift: Money; unknown: string } {
  const asked = [newRequestId(), toJson(member), toJson(Math.trunc(money))] as const;
  const answer = answerTo([MEMBERS, 'rechargePromotion', ...asked]);
  if (answer.end !== 'done') return { gift: 0, unknown: `没有查到赠送金额：${refusalIn(answer)}` };
  return { gift: Math.max(0, Number(answer.data) || 0), unknown: '' };
}

/** The preview is asked for from one yuan on. */
export const isWorthAsking = ({ book, typed }: TopUpForm): boolean =>
  book?.group === 'member' && Number(typed) >= yuan;
