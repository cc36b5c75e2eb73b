/**
 * The member whom the till serves: with the sale at hand, and for the screens that work on his account. Nobody else
 * writes him or his paid membership.
 */

import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberBook } from '@/backend/contract/ms-member-utils';
import { app } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { pick } from '@/core/pick';
import { warn } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';

/** The member served before, and the one served now; each with his paid membership while it counts. */
export interface MemberChange {
  before: Member | null;
  now: Member | null;
  /** The new member's prices came with him, as those of a held sale do. */
  keepsPrices: boolean;
}

declare module '@/core/screen/operations' {
  interface Operations {
    /** Offered by the screen that prices goods for him. */
    memberChanged(change: MemberChange): void;
  }
}

/** The ids of members who have bought a paid membership while their sale waits at the cashier's. */
export const newMemberships = new Set<string>();

interface Arrival {
  /** He has proved who he is, at the lookup or not long before. */
  proved?: boolean;
  keepsPrices?: boolean;
}

const hasPaidMembership = (member: Member): boolean =>
  Boolean(member.superMemberStatus && member.superMemberId && member.superInstanceId);

/** Members of these levels have to prove themselves; else another level counts. */
const isProvedLevel = ({ levelId = '' }: Member): boolean =>
  levelId !== '' && setting('superMemberQryLevelChk').includes(levelId);

/** With the name that the shop gives his level. */
export const withLevelName = (member: Member): Member => ({
  ...member,
  levelName: app.mapMsLevl[member.levelId ?? '']?.name ?? member.levelName,
});

/** Whether the shop wants a member like him to prove who he is when he is looked up. */
export const provesAtLookup = (member: Member): boolean =>
  (setting('checkSuperMemberQry') && hasPaidMembership(member)) ||
  (setting('checkNormalMemberQry') && isProvedLevel(member));

/** The same on the screen that sells memberships, where one setting switches it on for both kinds of members. */
export const provesForMembership = (member: Member): boolean =>
  setting('checkSuperMemberQry') && (hasPaidMembership(member) || isProvedLevel(member));

/** Another level or membership means other prices, and so another buyer. */
export const isSameBuyer = (one: Member | null, other: Member | null): boolean =>
  one?.id === other?.id && one?.levelId === other?.levelId && one?.superMemberId === other?.superMemberId;

/** What a member is served with: his paid membership, if any, and his level. */
type Standing = Pick<Member, 'superMemberId' | 'levelId'>;

/**
 * The member as he is served: without a proof where the shop wants one, neither his paid membership nor his level
 * counts. What he was `granted` before needs no new proof.
 */
export function asServed(member: Member, proved: boolean, granted: Standing | null = null): Member {
  const needsNone = proved || !setting('checkSuperMemberQry') || Boolean(granted?.superMemberId);
  if (hasPaidMembership(member) && needsNone) return withLevelName(member);
  const ordinary = { ...member, superMemberId: undefined, superInstanceId: undefined };
  const levelId = setting('superMemberQryLevelDefault');
  const isDoubted = isProvedLevel(member) && !proved && granted?.levelId !== member.levelId;
  return withLevelName(levelId && isDoubted ? { ...ordinary, levelId } : ordinary);
}

function write(member: Member | null, proved: boolean): void {
  app.msMember = member;
  app.superMemberId = member?.superMemberId ?? '';
  app.superInstanceId = member?.superInstanceId ?? '';
  app.isCheckedByQryMode = member !== null && proved;
}

/** Null: nobody. Who keeps his prices also keeps the membership and level behind them. */
export function setMsMember(
  member: Member | null,
  { proved = false, keepsPrices = false }: Arrival = {},
): void {
  const before = app.msMember;
  const now = member && (keepsPrices ? withLevelName(member) : asServed(member, proved));
  write(now, proved);
  runIfOffered('memberChanged', { before, now, keepsPrices });
}

/** Fields that the answer to a change of his account lacks: the member keeps them. */
const lasting = [
  'normalMemberLevelCfg',
  'superMemberLevelCfg',
  'memberTypeIdCfg',
  'dtmMember',
  'singleLimitType',
  'singleLimitValue',
  'singleFullMoney',
  'acctBookDefList',
  'ticketCount',
  'msMemberTicket',
] as const;

/**
 * The same member with a newer record, and with the book that was changed: what he was granted goes on counting. Nothing
 * happens when the record is of somebody else.
 */
export function renewMsMember(record: Member, changed?: MemberBook): void {
  const before = app.msMember;
  if (before?.id !== record.id) return;
  const proved = app.isCheckedByQryMode;
  const lacking = lasting.filter((field) => !(field in record));
  const now = asServed({ ...record, ...pick(before, lacking) }, proved, before);
  now.acctBookDefList = now.acctBookDefList?.map((book) =>
    book.id === changed?.id ? { ...book, balance: changed.balance, giftBalance: changed.giftBalance } : book,
  );
  write(now, proved);
  if (!isSameBuyer(before, now)) runIfOffered('memberChanged', { before, now, keepsPrices: false });
}

const figures = ['remainPointAmount', 'balance', 'exchangeBalance', 'acctBalance'] as const;
const level = ['levelId', 'levelName', 'normalMemberLevelCfg'] as const;
const membership = [
  'superMemberId',
  'superInstanceId',
  'gradeName',
  'superMemberLevel',
  'superMemberLevelCfg',
] as const;

/** Takes over what the member has and is by now. While the store doesn't tell, nobody may count on his money. */
export function refreshMsMember(): void {
  const member = app.msMember;
  if (!member) return;
  const answer = answerTo([MEMBERS, 'queryMemberTicketCount', member.id]);
  const told = answer.end === 'done' ? answer.data : null;
  const news = told?.msMember;
  const known = news
    ? pick(withNews(member, news), [...figures, ...level])
    : pick<Partial<Member>, (typeof figures)[number]>({ balance: 0, exchangeBalance: 0 }, figures);
  renewMsMember({
    ...member,
    ...known,
    // The store leaves out a paid membership that has ended.
    ...(news && app.superMemberId && pick(news, membership)),
    ticketCount: told?.memberTicketCount ?? member.ticketCount,
  });
}

/** Loads a member by his id, for whichever document he belongs to. Null: he doesn't exist; undefined: nobody answered. */
export function queryMsMemberById(id: string): Member | null | undefined {
  const answer = answerTo([MEMBERS, 'queryMsMemberByMemberId', id]);
  if (answer.end === 'unknown') return undefined;
  return answer.end === 'done' && answer.data ? withLevelName(answer.data) : null;
}

/** Loads the books into which the member can pay, for the screen where he does. After a failure he keeps those he had. */
export function getMemberCash(): void {
  if (!app.msMember) return;
  const answer = answerTo([MEMBERS, 'getMemberCash', app.msMember.id]);
  if (answer.end === 'done') app.msMember.acctBookDefList = answer.data ?? [];
  else warn(refusalIn(answer), { kind: 'error' });
}
