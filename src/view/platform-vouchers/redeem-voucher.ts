/**
 * Redeems a voucher at its platform. Goods and coupons are handed out for it, so it is sent only once. A voucher without an
 * answer, or not confirmed by its platform, waits until somebody has cleared it up, also when the till dies.
 */

import dayjs from 'dayjs';
import { toJson } from '@/backend/contract';
import { PLATFORM_VOUCHERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type {
  GroupVerifyFailure,
  GroupVerifyRecord,
  GroupVerifyRequest,
  GroupVerifyResult,
} from '@/backend/contract/third-platform-group-utils';
import { type Answer, answerLater, answerTo, fateOf, refusalIn } from '@/core/calls/backend';
import { dayOf, daysAgo, momentOf, shortMomentOf, today } from '@/core/dates';
import { behind, whileWaiting } from '@/core/screen/busy-overlay';
import { setting } from '@/core/settings';
import type { Platform } from '@/services/coupons/platform-vouchers';
import {
  belongs,
  clearUp,
  forget,
  keepChanged,
  othersNow,
  type Seen,
  type SentEnd,
  type SentOnce,
  sendOnce,
  triedBefore,
  type Unanswered,
  unansweredOf,
} from '@/services/sent-once';
import { printAlike } from '@/view/slips/print-alike';
import { statusOf } from './verify-records';
import { voucherSlip } from './voucher-slip';

/** Goods that the customer gets, in units. */
export interface HandedGoods {
  name: string;
  barCode: string;
  taken: number;
  left: number;
}

/** A voucher as it was sent. Screen and slip are made of this, whenever its end becomes known. */
export interface SentVoucher {
  code: string;
  platform: Platform;
  /** What it stands for, how many vouchers there are, and whether for goods, coupons or services. */
  name: string;
  verifyCount: number;
  entityType: string;
  goods: HandedGoods[];
  member: Pick<Member, 'id' | 'no' | 'name' | 'mobile'>;
  guideName: string;
  /** Its customer gets a slip. */
  prints: boolean;
  request: GroupVerifyRequest;
  /**
   * Records that the member had before: one code may have several vouchers, redeemed one after the other. Null: they
   * couldn't be read.
   */
  before: string[] | null;
  /** Its records that somebody has already settled one by one. */
  over?: string[];
  /** So many were sent, and the platform has redeemed only `verifyCount` of them. */
  outOf?: number;
}

export type ReadyVoucher = Omit<SentVoucher, 'before'>;

/** Neither redeemed nor free: the platform hasn't confirmed it, or has refused it and may be asked again. */
interface Pending {
  end: 'pending';
  sent: SentVoucher;
  failure: GroupVerifyFailure;
  info: string;
  /** The platform was asked once more. */
  retried?: true;
}

export type Outcome =
  | { end: 'verified'; sent: SentVoucher; result: GroupVerifyResult }
  | Pending
  /** Without a `failure` it has left no record. */
  | {
      end: 'refused';
      sent: SentVoucher;
      failure: GroupVerifyFailure | null;
      info: string;
      retried?: true;
    }
  /** The store doubts a code, and has done nothing. */
  | { end: 'weak'; info: string }
  /** The store has no record of it: it may be sent again. */
  | { end: 'missing'; info: string }
  /** Nobody knows yet. */
  | { end: 'unknown'; sent: SentVoucher; info: string };

/** The platform hasn't confirmed it. */
export const isAwaited = ({ status }: { status: string }): boolean => status === '1';

/** The platform may still redeem it: it hasn't answered, or has refused it and may be asked again. */
export const isOpen = (record: { status: string }): boolean => isAwaited(record) || record.status === '3';

const isVerified = ({ status }: { status: string }): boolean => status === '2';

/** The platform has said no. */
export const isRefused = (outcome: Outcome): outcome is Extract<Outcome, { failure: unknown }> =>
  outcome.end === 'refused' || (outcome.end === 'pending' && outcome.failure.status === '3');

/** The platform has said neither yes nor no. */
export const isUnconfirmed = (outcome: Outcome): outcome is Pending =>
  outcome.end === 'pending' && !isRefused(outcome);

/** What the platform has said; null where only the store has spoken. */
export function failureIn(data: unknown): GroupVerifyFailure | null {
  const failure = data as Partial<GroupVerifyFailure> | null;
  return failure?.status || failure?.errorMsg ? { ...failure, status: failure.status ?? '' } : null;
}

/** A “success” proves that a voucher is redeemed only if it names the ids of its records. */
export const isRedemption = (told: unknown): told is GroupVerifyResult =>
  Boolean((told as GroupVerifyResult | null)?.exchangeIdJoin);

const idsIn = (told: { exchangeIdJoin?: string } | null): string[] =>
  told?.exchangeIdJoin ? told.exchangeIdJoin.split(',') : [];

/** What a member has redeemed on a platform since that day. Null: it can't be read. */
export function recordsOf(
  platform: string,
  { mobile, no }: Pick<Member, 'mobile' | 'no'>,
  since: string,
): GroupVerifyRecord[] | null {
  const member = mobile || no;
  const own = member ? recordsSince(platform, since, member) : [];
  // A store may not find a member by what the till knows of him.
  return own?.length === 0 ? recordsSince(platform, since) : own;
}

/** The records of all members, unless one is named. */
export function recordsSince(
  platformType: string,
  since: string,
  memberCond = '',
): GroupVerifyRecord[] | null {
  const answer = answerTo([
    PLATFORM_VOUCHERS,
    'queryVerifyByCond',
    toJson({
      platformType,
      memberCond,
      entityDefCond: '',
      certificateId: '',
      verifyStatus: '',
      exchangeSubType: '',
      verifyDateStart: `${since} 00:00:00`,
      verifyDateEnd: `${today()} 23:59:59`,
    }),
  ]);
  return answer.end === 'done' ? (answer.data?.grpExtExchangeList ?? []) : null;
}

/** For a cashier who has to find a voucher's record among them. */
export const listed = (records: GroupVerifyRecord[]): [string, string][] =>
  records.map((record) => [
    `${shortMomentOf(record.verifyDate)} ${record.entityName ?? record.id}`,
    [record.certificateId, record.memberName, statusOf(record)].filter(Boolean).join(' '),
  ]);

/** A record names the code that was scanned, or one of its certificates. */
const isNamedBy = ({ code, request }: SentVoucher, { certificateId }: GroupVerifyRecord): boolean =>
  Boolean(certificateId) && toJson([code, request.verifyItems]).includes(`"${certificateId}"`);

/** Some stores show only a part of the mobile. */
function isOthers({ name, mobile }: SentVoucher['member'], { memberName, memberMobile }: GroupVerifyRecord) {
  const told = [memberName, memberMobile].filter(Boolean);
  return told.length > 0 && !told.some((each) => each === name || each === mobile);
}

/** How many vouchers these records stand for. Null: they don't say. */
const countIn = (records: GroupVerifyRecord[]): number | null =>
  records.every(({ verifyCount }) => verifyCount)
    ? records.reduce((sum, { verifyCount = 0 }) => sum + verifyCount, 0)
    : null;

const resultOf = (sent: SentVoucher, records: GroupVerifyRecord[]): GroupVerifyResult => ({
  entityType: sent.entityType,
  exchangeIdJoin: records.map(({ id }) => id).join(','),
});

/** The records that the store has named for a voucher, also in an answer that came too late. */
function namedFor({ submission, toldData }: Unanswered<SentVoucher>): string[] {
  const fate = fateOf<GroupVerifyResult>(submission);
  const told = (toldData ?? (fate && 'data' in fate ? fate.data : null)) as GroupVerifyResult | null;
  return idsIn(told);
}

/** The member's records of the same kind that are newer than this voucher and not known to be another's. */
function newSince(
  records: GroupVerifyRecord[],
  sent: SentVoucher,
  since: string,
  others: readonly string[] = [],
): GroupVerifyRecord[] {
  const { before, entityType } = sent;
  const open = unansweredOf(voucherOnce).filter(
    (each) => voucherOnce.keyOf(each.sent) !== voucherOnce.keyOf(sent),
  );
  const old = [...(before ?? []), ...others.flatMap((ids) => ids.split(',')), ...open.flatMap(namedFor)];
  return records
    .filter((record) => record.entityType === entityType && !old.includes(record.id))
    .filter(({ verifyDate }) => before || momentOf(verifyDate) >= since);
}

/**
 * The records that name the voucher. Where none does, any of its member's may be its own: a platform may know it by another
 * code than the one that was scanned.
 */
function ownAmong(records: GroupVerifyRecord[], sent: SentVoucher) {
  const named = records.filter((record) => isNamedBy(sent, record));
  const isNamed = named.length > 0;
  return { isNamed, own: isNamed ? named : records.filter((record) => !isOthers(sent.member, record)) };
}

/** An answer that names the records of a submission. */
type Told = GroupVerifyResult | GroupVerifyFailure;

export const voucherOnce: SentOnce<SentVoucher, Told | 'WEAK'> = {
  kind: 'groupVoucher',
  screen: '/thirdParty/ticket-data',
  keyOf: ({ platform, code }) => `${platform.value} ${code}`,
  nameOf: ({ platform, code, name, verifyCount, member }) =>
    `${platform.name}团购券 ${code} ${name} ×${verifyCount} ${member.name}`,
  send: ({ request }, named) => answerLater([PLATFORM_VOUCHERS, 'douVerify', toJson(request)], named),
  isPending(data) {
    const failure = failureIn(data);
    return failure !== null && isOpen(failure);
  },
  isWhole: (told) => told === 'WEAK' || isRedemption(told),
  lacksData: '没有查找到数据',
  recordIn: (told) => (told === 'WEAK' ? undefined : told.exchangeIdJoin),
  look(sent, { since, others }) {
    const records = recordsOf(sent.platform.value, sent.member, dayOf(since));
    if (!records) return null;
    const fresh = newSince(records, sent, since, others);
    const list = listed(fresh);
    const { isNamed, own } = ownAmong(fresh, sent);
    const seenOf = (its: GroupVerifyRecord[]) => endOf(sent, resultOf(sent, its), its);
    const seen = seenOf(own);
    if (!seen.has || seen.undone) return { ...seen, has: false, list };
    if (!isNamed && own.length > 1) {
      const lists = own.map((record) => listed([record]));
      return { has: null, list, among: { lists, seen: (places) => seenOf(places.map((at) => own[at]!)) } };
    }
    // Where the records don't say how many they stand for, nothing speaks against them.
    const isWhole = (countIn(own) ?? sent.verifyCount) === sent.verifyCount;
    return { ...seen, has: isNamed && sent.before !== null && isWhole ? true : null, list };
  },
  lookAt: (sent, told) => (told === 'WEAK' ? null : standOf(sent, told)),
  finish(sent, told) {
    if (sent.prints && told !== 'WEAK')
      printAlike(voucherSlip(sent, resultIn(sent, told)), setting('posPrintNum'));
  },
};

/** Where only the cashier knows that it is redeemed, no record is named. */
const resultIn = (sent: SentVoucher, told: Told | null): GroupVerifyResult =>
  (told as GroupVerifyResult | null) ?? resultOf(sent, []);

/** Its records as the store has them now. Null: they can't be read. */
function recordsNow({ platform, code }: SentVoucher, told: Told): GroupVerifyRecord[] | null {
  // Around midnight a record may be of the day before.
  const begun = dayjs(openVoucher(platform, code)?.date);
  const records = recordsSince(platform.value, dayOf(begun.subtract(1, 'day')));
  return records?.filter(({ id }) => idsIn(told).includes(id)) ?? null;
}

/** What has become of the records that an answer names. Null: they can't be read. */
function standOf(sent: SentVoucher, told: Told): Seen<Told, SentVoucher> | null {
  const records = recordsNow(sent, told);
  return records && endOf(sent, told, records);
}

/**
 * What a submission has come to. `told` names all of its records, and `records` are those that the store still has: only
 * what was refused can be deleted. The submission waits while a record is open; then what is redeemed is handed out,
 * except what somebody has seen to already.
 */
function endOf(sent: SentVoucher, told: Told, records: GroupVerifyRecord[]): Seen<Told, SentVoucher> {
  const own = records.filter(({ id }) => !sent.over?.includes(id));
  if (own.length === 0) return { has: false };
  const redeemed = own.filter(isVerified);
  // What the platform has refused holds up nobody else's goods: it can be asked again among the records.
  const open = own.find(isAwaited) ?? (redeemed.length === 0 && own.find(isOpen));
  if (open) return { has: true, told: { ...told, status: open.status } };
  const record = told.exchangeIdJoin;
  if (redeemed.length === 0) {
    const now = [...new Set(own.map(statusOf))].join('、');
    return { has: true, record, undone: `门店系统的核销记录现在是“${now}”，请勿交付。` };
  }
  // Where the records don't say how many vouchers each stands for, all count the same.
  const known = countIn(records);
  const [count, all] =
    known !== null && known <= sent.verifyCount
      ? [countIn(redeemed)!, sent.verifyCount]
      : [redeemed.length, idsIn(told).length];
  if (count < all)
    return { has: true, record, told: resultOf(sent, redeemed), sent: partOf(sent, count, all) };
  return { has: true, record, told: failureIn(told) ? resultOf(sent, redeemed) : told };
}

/** Some vouchers were refused or taken back. Goods that don't divide evenly are left out: only the records name them. */
function partOf(sent: SentVoucher, redeemed: number, all: number): SentVoucher {
  const share = (units: number) => (units * redeemed) / all;
  const goods = sent.goods.map((each) => ({ ...each, taken: share(each.taken), left: share(each.left) }));
  const isWhole = goods.every(({ taken, left }) => Number.isInteger(taken) && Number.isInteger(left));
  return {
    ...sent,
    verifyCount: Math.floor(share(sent.verifyCount)),
    outOf: sent.verifyCount,
    goods: isWhole ? goods : [],
  };
}

/** Coupons and service cards that the customer got are read from the records, where the answer hasn't named them. */
function withHandedOut(result: GroupVerifyResult): GroupVerifyResult {
  const { entityType, exchangeIdJoin, sendTicketList = [], serviceCardList = [] } = result;
  if (entityType === 'G' || !exchangeIdJoin || sendTicketList.length + serviceCardList.length > 0)
    return result;
  const details = exchangeIdJoin.split(',').flatMap((id) => {
    const answer = answerTo([PLATFORM_VOUCHERS, 'douVerifyDetail', id]);
    return (answer.end === 'done' && answer.data) || [];
  });
  return {
    ...result,
    sendTicketList: details.flatMap((detail) => detail.sendTicketList ?? []),
    serviceCardList: details.flatMap((detail) => detail.serviceCardList ?? []),
  };
}

/** The voucher sent with this code, while it waits for an answer or for its platform. */
export const openVoucher = (platform: Platform, code: string): Unanswered<SentVoucher> | undefined =>
  unansweredOf(voucherOnce).find(({ sent }) => sent.platform.value === platform.value && sent.code === code);

/** Its end is known: the code may be used again, as far as the platform lets it. */
export function closeVoucher({ platform, code }: SentVoucher): void {
  const open = openVoucher(platform, code);
  if (open) forget(open);
}

/** A voucher's records: those that an answer names, or else those that can only be its own. */
function idsOf(open: Unanswered<SentVoucher>): string[] {
  const ids = namedFor(open);
  if (ids.length > 0) return ids;
  const { sent, date } = open;
  const records = recordsOf(sent.platform.value, sent.member, dayOf(date)) ?? [];
  const { isNamed, own } = ownAmong(newSince(records, sent, dayOf(date), othersNow()), sent);
  const its = isNamed ? own : own.filter(({ certificateId }) => !certificateId);
  return isNamed || its.length === 1 ? its.map(({ id }) => id) : [];
}

/**
 * Somebody has settled this record and its goods, so nobody is told of it again. `isRedeemed`: the platform has just
 * confirmed it. Where it is one of several, the others stay open, and what is redeemed of them is told together.
 */
export function closeByRecord(recordId: string, isRedeemed = false): void {
  const [its, another] = unansweredOf(voucherOnce)
    .map((own) => ({ own, ids: idsOf(own) }))
    .filter(({ ids }) => ids.includes(recordId));
  if (!its || another) return;
  const { own, ids } = its;
  const over = [...(own.sent.over ?? []), recordId];
  const isLast = ids.every((id) => over.includes(id));
  if (isRedeemed && !isLast) return;
  own.sent = { ...own.sent, over };
  const told = { entityType: own.sent.entityType, exchangeIdJoin: ids.join(',') };
  if (isLast || standOf(own.sent, told)?.undone) forget(own);
  else keepChanged(own);
}

export type VoucherEnd = SentEnd<SentVoucher, Told | 'WEAK'>;

export function outcomeOf(sent: SentVoucher, end: VoucherEnd): Outcome {
  const { info } = end;
  switch (end.end) {
    case 'done':
      if (end.data === 'WEAK') return { end: 'weak', info };
      return { end: 'verified', sent: end.sent, result: withHandedOut(resultIn(sent, end.data)) };
    case 'pending':
      return { end: 'pending', sent, failure: failureIn(end.data)!, info };
    case 'refused':
      return { end: 'refused', sent, failure: failureIn(end.data), info };
    case 'unknown':
      return { end: 'unknown', sent, info };
    default:
      return { end: 'missing', info };
  }
}

/** Nothing has come of it, and the code can be tried again. */
export const isFree = (outcome: Outcome): boolean =>
  outcome.end === 'missing' || (outcome.end === 'refused' && !outcome.failure);

/** What became of a code that was sent before; nothing is sent. Null: it wasn't, or it is free. */
export async function earlierOutcome(platform: Platform, code: string): Promise<Outcome | null> {
  const open = openVoucher(platform, code);
  const outcome = open && (await clearUpVoucher(open));
  return !outcome || isFree(outcome) ? null : outcome;
}

export const clearUpVoucher = async (open: Unanswered<SentVoucher>): Promise<Outcome> =>
  outcomeOf(open.sent, await clearUp(voucherOnce, open));

/** Where the code was sent before, its end is told and nothing is sent. What isn't confirmed is asked about at once. */
export async function redeemVoucher(voucher: ReadyVoucher): Promise<Outcome> {
  const earlier = await earlierOutcome(voucher.platform, voucher.code);
  if (earlier) return earlier;
  const outcome = await whileWaiting('请稍候,团购券核销处理中...', () => send(voucher));
  if (outcome.end !== 'pending') return outcome;
  if (isAwaited(outcome.failure)) return retryVoucher(outcome);
  return (isOfSeveral(outcome) && settledElsewhere(outcome)) || outcome;
}

/** Around midnight it may be looked for from yesterday on. */
const recordsBefore = ({ platform, member }: ReadyVoucher): string[] | null =>
  recordsOf(platform.value, member, daysAgo(1))?.map(({ id }) => id) ?? null;

async function send(voucher: ReadyVoucher): Promise<Outcome> {
  const first = triedBefore(voucherOnce, { ...voucher, before: null });
  const sent = { ...voucher, before: first ? first.sent.before : recordsBefore(voucher) };
  const end = await sendOnce(voucherOnce, sent);
  if (end.end === 'done') voucherOnce.finish(end.sent, end.data);
  return (end.end === 'refused' && redeemedJustNow(sent, failureIn(end.data))) || outcomeOf(sent, end);
}

/**
 * The refusal “redeemed already” may speak of this very press, and a refusal of several vouchers may not mean all: then
 * the records that it names are new.
 */
function redeemedJustNow(sent: SentVoucher, failure: GroupVerifyFailure | null): Outcome | null {
  const ids = idsIn(failure);
  if (!sent.before || !failure || !(isVerified(failure) || ids.length > 1)) return null;
  const records = recordsOf(sent.platform.value, sent.member, daysAgo(1)) ?? [];
  const own = newSince(records, sent, '', othersNow()).filter(({ id }) => ids.includes(id));
  return own.length === ids.length ? redeemedIn(sent, endOf(sent, failure, own)) : null;
}

const retries = {
  '': '请稍候,核销失败正在重试...',
  1: '请稍候,团购券核销查询重试处理中...',
};

const isOfSeveral = ({ failure }: Pending): boolean => idsIn(failure).length > 1;

/** The records that the platform may still be asked about: nothing that is settled goes out again. */
export function openIdsOf({ sent, failure }: Pending, isAsked = isOpen): string[] {
  const records = recordsNow(sent, failure) ?? [];
  const settled = records.filter((record) => !isAsked(record)).map(({ id }) => id);
  return idsIn(failure).filter((id) => !settled.includes(id) && !sent.over?.includes(id));
}

/** `times`: 1 for a press by hand. Without a word from the platform the failure stays the one that it was. */
export async function retryVoucher(pending: Pending, times: 1 | '' = ''): Promise<Outcome> {
  const { sent, failure } = pending;
  const ids = openIdsOf(pending);
  const over = ids.length === 0 ? settledElsewhere(pending) : null;
  if (over) return over;
  const answer = await behind(
    retries[times],
    answerLater([PLATFORM_VOUCHERS, 'batchRetryVerify', ids.join(','), times]),
  );
  const redeemed = redeemedBy(answer, pending, ids);
  if (redeemed) return redeemed;
  const info = refusalIn(answer) ?? '没有查找到数据';
  const told = answer.end === 'refused' ? failureIn(answer.data) : null;
  const { status, exchangeIdJoin } = failure;
  const now = { ...failure, ...told, status: told?.status || status, exchangeIdJoin };
  const isStillOpen = told !== null && isOpen(now);
  const hasRefused = told !== null && !isStillOpen && !isVerified(now);
  if (hasRefused && !isOfSeveral(pending)) {
    closeVoucher(sent);
    return { end: 'refused', sent, failure: now, info, retried: true };
  }
  // A no to several vouchers may not mean all of them, and “redeemed already” isn't a no: the records tell.
  const isClear = isStillOpen && !isOfSeveral(pending);
  const settled = isClear || answer.end === 'unknown' ? null : settledElsewhere(pending);
  if (settled) return settled.end === 'refused' && hasRefused ? { ...settled, failure: now, info } : settled;
  return { end: 'pending', sent, failure: isStillOpen ? now : failure, info, retried: true };
}

/**
 * Another till may have settled what is pending here. Then the store answers only in words, and the records are read.
 * `isGivenUp`: the cashier knows that it wasn't redeemed, so it is over when its record is gone. Null: it is still pending.
 */
function settledElsewhere({ sent, failure }: Pending, isGivenUp = false): Outcome | null {
  const seen = standOf(sent, failure);
  const isGone = isGivenUp && seen?.has === false;
  const info = isGone ? '门店系统已经没有该核销记录，请勿交付。' : seen?.undone;
  if (info) {
    closeVoucher(sent);
    return { end: 'refused', sent, failure: null, info, retried: true };
  }
  return redeemedIn(sent, seen);
}

const redeemedIn = (sent: SentVoucher, seen: Seen<Told, SentVoucher> | null): Outcome | null =>
  seen?.has && isRedemption(seen.told) && !failureIn(seen.told)
    ? redeemedAfterAll(seen.sent ?? sent, seen.told)
    : null;

/** An answer ends the whole submission only where all of its records were asked about, and it names them all. */
function redeemedBy(
  answer: Answer<GroupVerifyResult | null>,
  { sent, failure }: Pending,
  asked: string[],
): Outcome | null {
  if (answer.end !== 'done' || !isRedemption(answer.data)) return null;
  const named = Math.min(asked.length, idsIn(answer.data).length);
  return named >= idsIn(failure).length ? redeemedAfterAll(sent, answer.data) : null;
}

/** The cashier has given up the open vouchers: some may be redeemed all the same. Null: none is, and none waits. */
export function afterGivingUp(
  pending: Pending,
  asked: string[],
  answer: Answer<GroupVerifyResult | null>,
): Outcome | null {
  const now = redeemedBy(answer, pending, asked) ?? settledElsewhere(pending, true);
  if (now?.end === 'verified' || answer.end !== 'done') return now ?? pending;
  const isForAll = !isRedemption(answer.data) && asked.length >= idsIn(pending.failure).length;
  if (!now && !isForAll) return pending;
  closeVoucher(pending.sent);
  return null;
}

/** The platform has confirmed what was pending. */
function redeemedAfterAll(sent: SentVoucher, result: GroupVerifyResult): Outcome {
  closeVoucher(sent);
  belongs(result.exchangeIdJoin);
  voucherOnce.finish(sent, result);
  return { end: 'verified', sent, result: withHandedOut(result) };
}
