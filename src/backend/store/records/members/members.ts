import dayjs from 'dayjs';
import type { Member } from '@/backend/contract/member';
import type { SentTicket } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { codeFor } from '../../codes';
import { all, change, type Db, first, insert } from '../../database';
import { LEVELS_WITH_POINTS, MEMBER_LEVELS, type MemberLevel } from '../../example-shop/dictionaries';
import { FROZEN } from '../../example-shop/members';
import { moneyInBooks } from './member-books';
import { membershipOf } from './memberships';

/** The type of a member of whom only the mobile is known. */
export const POTENTIAL = '00';

interface Row {
  id: string;
  no: string;
  name: string;
  mobile: string;
  password: string;
  levelId: MemberLevel;
  loyaltyMultiple: number;
  status: string;
  typeId: string;
  balance: number;
  exchangeBalance: number;
  points: number;
  createDate: string;
  salesmanId: string;
  exField23: string;
  exField31: string;
  profileJson: string;
}

/** Without his pictures, which only his form shows. */
const ROW = `select id, no, name, mobile, password, levelId, loyaltyMultiple, status, typeId, balance, exchangeBalance, points,
  createDate, salesmanId, exField23, exField31, profileJson from member`;

const ticketCount = (db: Db, memberId: string): number =>
  first<{ tickets: number }>(
    db,
    'select count(*) as tickets from memberTicket where memberId = ? and used = 0',
    memberId,
  )!.tickets;

const described = (db: Db, { points, profileJson, ...row }: Row): Member => ({
  ...JSON.parse(profileJson),
  ...row,
  levelName: MEMBER_LEVELS[row.levelId].name,
  normalMemberLevelCfg: LEVELS_WITH_POINTS.includes(row.levelId) ? MEMBER_LEVELS[row.levelId] : undefined,
  memberTypeIdCfg: row.typeId === POTENTIAL ? undefined : row.typeId,
  // A member stays with the guide who won him.
  exField10: row.salesmanId,
  remainPointAmount: points,
  acctBalance: moneyInBooks(db, row.id),
  ticketCount: ticketCount(db, row.id),
  ...membershipOf(db, row.id),
});

/**
 * By card number, mobile or id, or by the dynamic code on his phone, which proves him. A text that is none of these
 * is looked for in the names.
 */
export function findMembers(db: Db, condition: string): Member[] {
  const exact = all<Row>(db, `${ROW} where no = ? or mobile = ? or id = ?`, condition, condition, condition);
  if (exact.length > 0) return exact.map((row) => described(db, row));
  const shown = byDynamicCode(db, condition);
  if (shown) return [{ ...described(db, shown), dtmMember: true }];
  return all<Row>(db, `${ROW} where instr(name, ?) > 0 order by no limit 100`, condition).map((row) =>
    described(db, row),
  );
}

/** A code that two members share identifies neither. */
function byDynamicCode(db: Db, code: string): Row | undefined {
  const rows = all<Row>(db, `${ROW} where mobile like '%' || ?`, code).filter(
    ({ mobile }) => codeFor(mobile) === code,
  );
  return rows.length === 1 ? rows[0] : undefined;
}

export function memberById(db: Db, id: string): Member {
  const row = first<Row>(db, `${ROW} where id = ?`, id);
  if (!row) throw new Refusal('不存在此会员');
  return described(db, row);
}

export const memberByNo = (db: Db, no: string): Member | null => {
  const row = first<Row>(db, `${ROW} where no = ?`, no);
  return row ? described(db, row) : null;
};

export function memberByMobile(db: Db, mobile: string): Member {
  const row = first<Row>(db, `${ROW} where mobile = ?`, mobile);
  if (!row) throw new Refusal('该手机号码不是会员');
  return described(db, row);
}

/** A frozen account stays as it is. */
export function memberToChange(db: Db, id: string, cardNo?: string): Member {
  const member = memberById(db, id);
  if (cardNo !== undefined && cardNo !== member.no) throw new Refusal('会员卡号与会员不符');
  if (member.status === FROZEN) throw new Refusal('该会员已冻结，不能修改资料');
  return member;
}

/** The member's own money pays before what was given to him. */
export function takeFromMemberCard(db: Db, memberId: string, money: number): void {
  const own = Math.min(money, Number(memberById(db, memberId).balance));
  change(
    db,
    'update member set balance = balance - ?, exchangeBalance = exchangeBalance - ? where id = ?',
    own,
    money - own,
    memberId,
  );
}

/** Of money that comes back a part may have been given to him. */
export const putOnMemberCard = (db: Db, memberId: string, money: number, given = 0): void => {
  change(
    db,
    'update member set balance = balance + ?, exchangeBalance = exchangeBalance + ? where id = ?',
    money,
    given,
    memberId,
  );
};

export const addPoints = (db: Db, memberId: string, points: number): void => {
  change(db, 'update member set points = points + ? where id = ?', points, memberId);
};

/** For so long a coupon can be used. */
const TICKET_DAYS = 30;

/** Gives the coupon's number, which begins with its day. */
export function addTicket(
  db: Db,
  memberId: string,
  name: string,
  givenBy: { money?: number; salesNo?: string } = {},
): string {
  const now = dateTimeText();
  const { tickets } = first<{ tickets: number }>(db, 'select count(*) as tickets from memberTicket')!;
  const no = now.replace(/\D/g, '') + String(tickets + 1).padStart(8, '0');
  const startTime = `${now.slice(0, 10)} 00:00:00`;
  const endTime = dayjs().add(TICKET_DAYS, 'day').format('YYYY-MM-DD 23:59:59');
  insert(db, 'memberTicket', { no, memberId, name, createDate: now, startTime, endTime, ...givenBy });
  return no;
}

/** The coupons that a sale has given. */
export const ticketsOfSale = (db: Db, salesNo: string): SentTicket[] =>
  all<SentTicket>(
    db,
    `select '1' as print, name, no, money, name as info, startTime, endTime from memberTicket where salesNo = ? order by no`,
    salesNo,
  );
