/**
 * Points go out without a number by which the store would know a second press. After no answer its own records say
 * whether it was done.
 */
import { toJson } from '@/backend/contract';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type {
  PointExchangeItem,
  PointExchangeRecord,
  PointExchangeResult,
  PointsKind,
  PointWithdrawal,
  WithdrawRecord,
} from '@/backend/contract/member-points';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { renewMsMember } from '@/services/people/current-member';
import type { SentOnce } from '@/services/sent-once';
import { MEMBERS } from '@/view/members/store-members';

export const WITHDRAWALS = 'com.qom.pos.msmember.PointWithdrawController';

/** Of the till's member nothing else has changed; the cashier's screen reads the rest when it opens. */
export function takePoints({ id, remainPointAmount }: Member): void {
  if (app.msMember?.id === id) renewMsMember({ ...app.msMember, remainPointAmount });
}

export interface SentExchange {
  /** As he was before: his points tell whether it was done. */
  member: Member;
  item: PointExchangeItem;
  guide: GuideRecord | null;
}

export const exchangeOnce = ({ id }: Member): SentOnce<SentExchange, PointExchangeResult> => ({
  key: `points ${id}`,
  send: ({ member, item }) => answerTo([MEMBERS, 'pointExchangeEntity', toJson(member), toJson(item)]),
  look({ member, item }) {
    const now = answerTo([MEMBERS, 'queryMsMemberByMemberId', member.id]);
    if (now.end !== 'done' || !now.data) return null;
    return Number(now.data.remainPointAmount ?? 0) <= Number(member.remainPointAmount ?? 0) - item.points;
  },
});

export interface SentReturn {
  member: Member;
  /** As the store has listed it. */
  record: PointExchangeRecord;
  guide: GuideRecord | null;
}

/** Of one sale alone, however old it is. */
const exchangesFor = ({ id: memberId }: Member, { billId = null, createDate = '' }: PointExchangeRecord) => {
  const day = createDate?.slice(0, 10) || '2000-01-01';
  return toJson({
    ...{ msCondition: '', goodsCondition: '', memberId, billId: billId ?? null },
    ...{ beginTime: `${day} 00:00:00`, endTime: `${createDate ? day : '2099-12-31'} 23:59:59` },
  });
};

export const returnOnce = (sent: SentReturn): SentOnce<SentReturn, PointExchangeResult> => ({
  key: `points back ${toJson(sent.record)}`,
  send: ({ record, guide }) =>
    answerTo([MEMBERS, 'pointExchangeReturnEntity', toJson({ ...record, guideNo: guide?.id ?? '' })]),
  look({ member, record }) {
    const kind: PointsKind = record.entityType;
    const left = answerTo([MEMBERS, 'queryPointExchangeReturnEntity', exchangesFor(member, record), kind]);
    if (left.end !== 'done') return null;
    return (left.data ?? []).every((each) => toJson(each) !== toJson(record));
  },
});

export interface SentWithdrawal {
  member: Member;
  withdrawal: PointWithdrawal;
  copies: number;
}

/** The screen for which a withdrawal is kept on the disk: cash leaves the drawer with it. */
export const WITHDRAWAL = 'pointWithdraw';

export const withdrawOnce = (salesId: string): SentOnce<SentWithdrawal, WithdrawRecord> => ({
  key: `withdraw ${salesId}`,
  keepsFor: WITHDRAWAL,
  send: ({ withdrawal }) => answerTo([WITHDRAWALS, 'pointWithdrawSubmit', toJson(withdrawal)]),
  look({ member }) {
    const made = answerTo([WITHDRAWALS, 'queryWithdrawRecord', member.id]);
    return made.end === 'done' ? (made.data ?? []).some((each) => each.salesId === salesId) : null;
  },
});
