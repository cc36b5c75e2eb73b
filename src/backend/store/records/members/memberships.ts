/** Paid memberships. One that has run out, or was given back, counts for nothing. */
import dayjs from 'dayjs';
import type { Member } from '@/backend/contract/member';
import type { MemberDetails } from '@/backend/contract/ms-member-utils';
import type {
  SuperMemberGrade,
  SuperMemberInstance,
  SuperMemberPeriod,
} from '@/backend/contract/ms-super-member-util';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';
import { GRADES, type Grade } from '../../example-shop/grades';
import { units } from '../../money';
import { BILL_KINDS } from '../deliveries/units-on-bills';

export interface MembershipRow {
  superInstanceId: string;
  memberId: string;
  superMemberId: string;
  salesNo: string;
  paid: number;
  /**
   * Empty, like endDate, while the membership waits for its first use.
   */
  startDate: string;
  endDate: string;
  consumeLimit: number;
  rewardsUsed: number;
  /**
   * The number of the refund document, once there is one.
   */
  refundedBy: string;
}

/**
 * Newest first; current relies on this order when several memberships would do.
 */
const rowsOf = (db: Db, memberId: string): MembershipRow[] =>
  all<MembershipRow>(db, 'select * from membership where memberId = ? order by rowid desc', memberId);

export function gradeOf(id: string): Grade {
  const grade = GRADES[id];
  if (!grade) throw new Refusal('超级会员等级不存在');
  return grade;
}

/**
 * A refund outweighs the dates. These are compared as text, which holds only while they are
 * written with the year first and a fixed width.
 */
function statusOf({ refundedBy, startDate, endDate }: MembershipRow): SuperMemberInstance['instanceStatus'] {
  const now = dateTimeText();
  if (refundedBy) return 'refund';
  if (!startDate || startDate > now) return 'ineffective';
  return endDate < now ? 'expire' : 'effective';
}

/** The membership that counts for the member: the one that runs, or else one that begins with its first use. */
function current(db: Db, memberId: string): MembershipRow | undefined {
  const rows = rowsOf(db, memberId).filter(({ refundedBy }) => !refundedBy);
  // A renewal that starts later is in neither group: it has a start date but is not effective yet.
  // It begins to count when that date comes, without anything being written.
  return rows.find((row) => statusOf(row) === 'effective') ?? rows.find(({ startDate }) => !startDate);
}

export function membershipOf(
  db: Db,
  memberId: string,
): Partial<Member> & Pick<Member, 'superMemberId' | 'superInstanceId' | 'superMemberStatus'> {
  const row = current(db, memberId);
  // The empty object adds no membership fields when it is spread into a member, so a missing
  // superMemberId means that none counts.
  if (!row) return {};
  const { superInstanceId, superMemberId } = row;
  const { gradeName, superMemberLevel } = gradeOf(superMemberId);
  const grade = { gradeName, superMemberLevel };
  return { superMemberStatus: '1', superMemberId, superInstanceId, ...grade, superMemberLevelCfg: grade };
}

/** What the member's form tells about it, with what he may still buy on it. */
export function membershipDetails(db: Db, memberId: string): MemberDetails['superMember'] {
  const row = current(db, memberId);
  if (!row) return null;
  const { superMemberId, endDate } = row;
  return { gradeName: gradeOf(superMemberId).gradeName, expiredDate: endDate, ...periodOf(db, row) };
}

const periodOf = (db: Db, row: MembershipRow): SuperMemberPeriod => ({
  accountStartDate: row.startDate,
  accountEndDate: row.endDate,
  consumeLimit: row.consumeLimit,
  remainderConsumeLimit: leftToBuy(db, row),
});

/**
 * Adds up realPay of the completed sales that carry this membership's id in their info, leaving
 * out the kinds in BILL_KINDS. Without such sales the sum is null, hence the coalesce.
 */
function leftToBuy(db: Db, { memberId, superInstanceId, consumeLimit }: MembershipRow): number {
  const { bought } = first<{ bought: number }>(
    db,
    `select coalesce(sum(json_extract(infoJson, '$.realPay')), 0) as bought from sale
     where memberId = ? and completed = 1 and kind not in (${BILL_KINDS})
       and json_extract(infoJson, '$.superInstanceId') = ?`,
    memberId,
    superInstanceId,
  )!;
  // With a limit of 1000 and 1200 bought this gives 0, not -200.
  return Math.max(0, consumeLimit - bought);
}

/** What may still be bought on a membership; nothing on one that has run out. */
export function membershipLimit(db: Db, memberId: string): number {
  const row = current(db, memberId);
  return row ? leftToBuy(db, row) : 0;
}

export const gradesFor = (isWanted: (grade: Grade) => boolean): SuperMemberGrade[] =>
  Object.entries(GRADES)
    .filter(([, grade]) => isWanted(grade))
    .map(([id, { gradeName, price, consumeLimit, months, atOnce, description, rewards }]) => ({
      id,
      gradeName,
      gradePrice: units(price),
      consumeLimit: units(consumeLimit),
      activeMode: atOnce ? 'immediately' : 'firstUse',
      validTime: `${atOnce ? '购买' : '首次使用'}之日起${months}个月`,
      description,
      rewardList: rewards.map((reward) => ({ description: reward })),
    }));

/**
 * Refunded and expired memberships are listed too, each with its status. The price is the grade's
 * present one, not what was paid.
 */
export const membershipsOf = (db: Db, memberId: string): SuperMemberInstance[] =>
  rowsOf(db, memberId).map((row) => {
    const { gradeName, price, atOnce } = gradeOf(row.superMemberId);
    return {
      buyId: row.superInstanceId,
      paySalesNo: row.salesNo,
      gradeName,
      gradePrice: units(price),
      consumeLimit: row.consumeLimit,
      activeMode: atOnce ? 'immediately' : 'firstUse',
      instanceStatus: statusOf(row),
      effectiveDate: row.startDate,
      invalidateDate: row.endDate,
    };
  });

/**
 * Searches only the member's own rows, so the id of somebody else's membership is refused as
 * unknown.
 */
export function membershipRow(db: Db, memberId: string, buyId: string): MembershipRow {
  const row = rowsOf(db, memberId).find(({ superInstanceId }) => superInstanceId === buyId);
  if (!row) throw new Refusal('该会员没有此超级会员卡');
  return row;
}

export function periodsOf(db: Db, memberId: string, buyId: string): SuperMemberPeriod[] {
  const row = membershipRow(db, memberId, buyId);
  // A membership that waits for its first use has no period to show yet.
  return row.startDate ? [periodOf(db, row)] : [];
}

const DATE_TIME = 'YYYY-MM-DD HH:mm:ss';

/** A renewal goes on where the membership before ends. */
export function termOf(
  db: Db,
  memberId: string,
  { months, atOnce }: Grade,
  isRenewal: boolean,
): Pick<MembershipRow, 'startDate' | 'endDate'> {
  // The empty start date is the mark by which beginMembership later finds the row.
  if (!atOnce) return { startDate: '', endDate: '' };
  // Refunded memberships are dropped, so a renewal doesn't queue behind one that was given back.
  const running = isRenewal
    ? rowsOf(db, memberId).flatMap(({ refundedBy, endDate }) => (refundedBy ? [] : endDate))
    : [];
  // The latest of now and the known ends. If a membership ends next month, the renewal starts at
  // that moment; if it ended last month, the renewal starts now. Now is in the list in either
  // case, so at(-1) finds something.
  const startDate = [dateTimeText(), ...running].sort().at(-1)!;
  return { startDate, endDate: dayjs(startDate).add(months, 'month').format(DATE_TIME) };
}

/** The dates as slips show them, but with the time of day behind them. */
export const validityText = ({ startDate, endDate }: Pick<MembershipRow, 'startDate' | 'endDate'>): string =>
  startDate && `${startDate.slice(0, 10)}~${endDate}`;

interface Bought {
  salesNo: string;
  memberId: string;
  superMemberId: string;
  paid: number;
  isRenewal: boolean;
}

/** To be called once the purchase is paid. */
export function addMembership(db: Db, { salesNo, memberId, superMemberId, paid, isRenewal }: Bought): void {
  // The payment and the limit are copied into the row: worthNow and leftToBuy work from these, so
  // a later change of the grade doesn't touch memberships already sold.
  const grade = gradeOf(superMemberId);
  insert(db, 'membership', {
    superInstanceId: `card-${salesNo}`,
    memberId,
    superMemberId,
    salesNo,
    paid,
    ...termOf(db, memberId, grade, isRenewal),
    consumeLimit: units(grade.consumeLimit),
  });
}

/** The member has bought something on a membership that begins with its first use. */
export function beginMembership(db: Db, superInstanceId: string): void {
  // The condition on startDate makes a repeated call harmless: a membership that has begun is not
  // found and keeps its dates.
  const row = first<MembershipRow>(
    db,
    `select * from membership where superInstanceId = ? and startDate = ''`,
    superInstanceId,
  );
  if (!row) return;
  // The months are counted from this first use, not from the purchase.
  const endDate = dayjs().add(gradeOf(row.superMemberId).months, 'month').format(DATE_TIME);
  change(
    db,
    'update membership set startDate = ?, endDate = ? where superInstanceId = ?',
    dateTimeText(),
    endDate,
    superInstanceId,
  );
}
