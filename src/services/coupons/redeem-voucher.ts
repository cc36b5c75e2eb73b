/**
 * A voucher goes to its platform. Whether it is redeemed decides over goods and coupons, so it is sent once, and what
 * nobody has confirmed stays open until somebody has cleared it up, also when the till dies.
 */
import { toJson } from '@/backend/contract';
import type { Member } from '@/backend/contract/member';
import type {
  GroupVerifyFailure,
  GroupVerifyRecord,
  GroupVerifyRequest,
  GroupVerifyResult,
} from '@/backend/contract/third-platform-group-utils';
import { answerLater, answerTo, refusalIn, type Undone } from '@/core/calls/backend';
import { daysAgo } from '@/core/dates';
import { behind, whileWaiting } from '@/core/screen/busy-overlay';
import { forget, leftUnanswered, sendOnce } from '../sent-once-old';
import { GROUPS, type Platform } from './group-vouchers';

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
  /** What it stands for, how many of them, and as what. */
  name: string;
  verifyCount: number;
  entityType: string;
  goods: HandedGoods[];
  member: Pick<Member, 'id' | 'no' | 'name' | 'mobile'>;
  guideName: string;
  /** The day, and the records that the member had then: one more is this voucher's. */
  sentOn: string;
  before: string[];
}

/** The platform hasn't confirmed it: neither redeemed nor free. */
export interface Pending {
  end: 'pending';
  sent: SentVoucher;
  failure: GroupVerifyFailure;
  info: string;
}

export type Outcome =
  | { end: 'verified'; sent: SentVoucher; result: GroupVerifyResult }
  | Pending
  /** Without a `failure` it has left no record. `retried`: only when the platform was asked once more. */
  | {
      end: 'refused';
      sent: SentVoucher;
      failure: GroupVerifyFailure | null;
      info: string;
      retried?: true;
    }
  /** The store doubts a code, and has done nothing. */
  | { end: 'weak'; info: string }
  /** No answer came, and the store has no record of it: it may be sent again. */
  | { end: 'missing'; info: string }
  /** Nobody knows, and the records can't be read. */
  | { end: 'unknown'; sent: SentVoucher };

const SCREEN = 'groupVouchers';
const keyOf = ({ platform, code }: Pick<SentVoucher, 'platform' | 'code'>) =>
  `voucher ${platform.value} ${code}`;

/** "1": the platform hasn't confirmed it; "3": it may be tried again. */
export const isOpen = ({ status }: { status: string }): boolean => status === '1' || status === '3';

/** Vouchers of which nobody knows yet whether they are redeemed. */
export const openVouchers = (): SentVoucher[] => leftUnanswered<SentVoucher>(SCREEN);

export const openVoucher = (platform: Platform, code: string): SentVoucher | undefined =>
  openVouchers().find((each) => keyOf(each) === keyOf({ platform, code }));

/** Its end is known: the code may be used again, as far as the platform lets it. */
export const closeVoucher = (sent: SentVoucher): void => forget(keyOf(sent));

type Owner = Pick<SentVoucher, 'platform' | 'member'>;

/** What a member has redeemed on a platform since that day. Null: it can't be read. */
function recordsOf({ platform, member }: Owner, since: string): GroupVerifyRecord[] | null {
  const answer = answerTo([
    GROUPS,
    'queryVerifyByCond',
    toJson({
      platformType: platform.value,
      memberCond: member.mobile || member.no || '',
      ...{ entityDefCond: '', certificateId: '', verifyStatus: '', exchangeSubType: '' },
      verifyDateStart: `${since} 00:00:00`,
      verifyDateEnd: `${daysAgo(0)} 23:59:59`,
    }),
  ]);
  return answer.end === 'done' ? (answer.data?.grpExtExchangeList ?? []) : null;
}

const ownRecords = (sent: SentVoucher): GroupVerifyRecord[] | null =>
  recordsOf(sent, sent.sentOn)?.filter(
    ({ id, entityType }) => !sent.before.includes(id) && entityType === sent.entityType,
  ) ?? null;

/** Somebody has seen to it among the records, and to the goods: nobody is told once more. */
export function closeByRecord(recordId: string): void {
  for (const sent of openVouchers())
    if (ownRecords(sent)?.some(({ id }) => id === recordId)) closeVoucher(sent);
}

function isRedeemed(records: GroupVerifyRecord[] | null): boolean | null {
  if (!records || records.some(isOpen)) return null;
  return records.some(({ status }) => status === '2');
}

const resultIn = (sent: SentVoucher, records = ownRecords(sent)): GroupVerifyResult => ({
  entityType: sent.entityType,
  exchangeIdJoin: (records ?? []).map(({ id }) => id).join(','),
});

/** What the records say of a voucher whose answer was lost. */
function outcomeByRecords(sent: SentVoucher): Outcome {
  const records = ownRecords(sent);
  if (!records) return { end: 'unknown', sent };
  const open = records.find(isOpen);
  const result = resultIn(sent, records);
  if (open) return { end: 'pending', sent, failure: { ...result, status: open.status }, info: '' };
  closeVoucher(sent);
  return isRedeemed(records)
    ? { end: 'verified', sent, result }
    : { end: 'missing', info: `券码 ${sent.code} 上次没有核销成功，可以重新核销。` };
}

/** Looks what became of an open voucher; nothing is sent. */
export const clearUp = (sent: SentVoucher): Promise<Outcome> =>
  whileWaiting('正在核对核销记录，请稍候...', () => outcomeByRecords(sent));

/** What the platform has said of a verification that has its record. */
export const failureIn = (answer: Undone): GroupVerifyFailure | null => {
  const data = answer.end === 'refused' ? answer.data : null;
  return data && typeof data === 'object' && 'status' in data ? (data as GroupVerifyFailure) : null;
};

/** What stays open is asked about once more at once. */
export async function redeemVoucher(
  voucher: Omit<SentVoucher, 'sentOn' | 'before'>,
  request: GroupVerifyRequest,
): Promise<Outcome> {
  const outcome = await whileWaiting('请稍候,团购券核销处理中...', () => send(voucher, request));
  return outcome.end === 'pending' ? retryVoucher(outcome) : outcome;
}

function send(voucher: Omit<SentVoucher, 'sentOn' | 'before'>, request: GroupVerifyRequest): Outcome {
  const sentOn = daysAgo(0);
  const before = recordsOf(voucher, sentOn);
  if (!before) return { end: 'missing', info: '未能读取核销记录，没有提交核销，请稍后再试。' };
  const sent = { ...voucher, sentOn, before: before.map(({ id }) => id) };
  const told = { failure: null as GroupVerifyFailure | null, info: '' };
  const end = sendOnce<SentVoucher, GroupVerifyResult | 'WEAK' | null>(
    {
      key: keyOf(sent),
      keepsFor: SCREEN,
      send() {
        const answer = answerTo([GROUPS, 'douVerify', toJson(request)]);
        if (answer.end === 'unknown') return answer;
        told.info = answer.info;
        if (answer.end === 'refused') told.failure = failureIn(answer);
        return told.failure && isOpen(told.failure) ? { end: 'unknown' } : answer;
      },
      look: (earlier) => (told.failure ? null : isRedeemed(ownRecords(earlier))),
    },
    sent,
  );
  if (end.end === 'refused') return { end: 'refused', sent, failure: told.failure, info: refusalIn(end) };
  if (end.end === 'missing') return { end: 'missing', info: end.info };
  if (end.end === 'unknown')
    return told.failure
      ? { end: 'pending', sent, failure: told.failure, info: told.info }
      : outcomeByRecords(openVoucher(sent.platform, sent.code) ?? sent);
  if (end.data === 'WEAK') return { end: 'weak', info: told.info };
  return { end: 'verified', sent: end.sent, result: end.data ?? resultIn(end.sent) };
}

const retries = {
  '': '请稍候,核销失败正在重试...',
  1: '请稍候,团购券核销查询重试处理中...',
};

/** `times`: 1 for a press by hand. Without a word from the platform the failure stays the one that it was. */
export async function retryVoucher({ sent, failure }: Pending, times: 1 | '' = ''): Promise<Outcome> {
  const ids = failure.exchangeIdJoin ?? '';
  const answer = await behind(retries[times], answerLater([GROUPS, 'batchRetryVerify', ids, times]));
  if (answer.end === 'done') {
    closeVoucher(sent);
    return { end: 'verified', sent, result: answer.data ?? resultIn(sent) };
  }
  const info = refusalIn(answer);
  const told = failureIn(answer);
  if (!told) return { end: 'pending', sent, failure, info };
  const now = { ...failure, ...told, exchangeIdJoin: ids };
  if (isOpen(now)) return { end: 'pending', sent, failure: now, info };
  closeVoucher(sent);
  return { end: 'refused', sent, failure: now, info, retried: true };
}
