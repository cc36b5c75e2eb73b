/** Paid memberships. One that has run out counts for nothing. */
import type { Member } from '@/backend/contract/member';
import type { MemberDetails } from '@/backend/contract/ms-member-utils';
import { dateTimeText } from '../../clock';
import { type Db, first } from '../../database';
import { MEMBERSHIPS } from '../../example-shop/dictionaries';
import { BILL_KINDS } from '../deliveries/units-on-bills';

interface Row {
  superInstanceId: string;
  superMemberId: keyof typeof MEMBERSHIPS;
  startDate: string;
  endDate: string;
  consumeLimit: number;
}

const current = (db: Db, memberId: string) =>
  first<Row>(db, 'select * from membership where memberId = ? and endDate >= ?', memberId, dateTimeText());

export function membershipOf(db: Db, memberId: string): Partial<Member> {
  const row = current(db, memberId);
  if (!row) return {};
  const { superInstanceId, superMemberId } = row;
  const grade = MEMBERSHIPS[superMemberId];
  return { superMemberStatus: '1', superMemberId, superInstanceId, ...grade, superMemberLevelCfg: grade };
}

/** What the member's form tells about it, with what he may still buy on it. */
export function membershipDetails(db: Db, memberId: string): MemberDetails['superMember'] {
  const row = current(db, memberId);
  if (!row) return null;
  const { superMemberId, startDate, endDate, consumeLimit } = row;
  return {
    gradeName: MEMBERSHIPS[superMemberId].gradeName,
    expiredDate: endDate,
    accountStartDate: startDate,
    accountEndDate: endDate,
    consumeLimit,
    remainderConsumeLimit: leftToBuy(db, memberId, row),
  };
}

function leftToBuy(db: Db, memberId: string, { superInstanceId, consumeLimit }: Row): number {
  const { bought } = first<{ bought: number }>(
    db,
    `select coalesce(sum(json_extract(infoJson, '$.realPay')), 0) as bought from sale
     where memberId = ? and completed = 1 and kind not in (${BILL_KINDS})
       and json_extract(infoJson, '$.superInstanceId') = ?`,
    ...[memberId, superInstanceId],
  )!;
  return Math.max(0, consumeLimit - bought);
}

/** What may still be bought on a membership; nothing on one that has run out. */
export function membershipLimit(db: Db, memberId: string): number {
  const row = current(db, memberId);
  return row ? leftToBuy(db, memberId, row) : 0;
}
