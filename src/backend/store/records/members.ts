/*
 * Looks members up and changes the money and points on their cards. Each lookup passes its rows
 * through one mapping to the shape that the till expects. Card money lies in two columns, the
 * member's own and what was given to him, and taking money reads the first before it changes both.
 * Changes are written straight to the member's row and aren't logged here.
 */
import type { Member } from '@/backend/contract/member';
import { Refusal } from '../answer';
import { all, change, type Db, first } from '../database';
import { MEMBER_LEVELS } from '../example-shop/dictionaries';

interface Row {
  id: string;
  no: string;
  name: string;
  mobile: string;
  password: string;
  /**
   * Must be a key of MEMBER_LEVELS, as described reads the level's name from there without a test.
   */
  levelId: keyof typeof MEMBER_LEVELS;
  status: string;
  balance: number;
  exchangeBalance: number;
  points: number;
  createDate: string;
}

const described = ({ points, ...row }: Row): Member => ({
  ...row,
  levelName: MEMBER_LEVELS[row.levelId].name,
  remainPointAmount: points,
  acctBalance: 0,
});

/** By card number, mobile or id; a text that is none of these is looked for in the names. */
export function findMembers(db: Db, condition: string): Member[] {
  // A hit here ends the search, so a full number never brings up names that happen to contain it.
  const exact = all<Row>(
    db,
    'select * from member where no = ? or mobile = ? or id = ?',
    condition,
    condition,
    condition,
  );
  const rows =
    exact.length > 0
      ? exact
      : all<Row>(db, 'select * from member where instr(name, ?) > 0 order by no limit 100', condition);
  return rows.map(described);
}

/**
 * Refuses an unknown id, where memberByNo returns null and leaves the answer to its caller.
 */
export function memberById(db: Db, id: string): Member {
  const row = first<Row>(db, 'select * from member where id = ?', id);
  if (!row) throw new Refusal('不存在此会员');
  return described(row);
}

export const memberByNo = (db: Db, no: string): Member | null => {
  const row = first<Row>(db, 'select * from member where no = ?', no);
  return row ? described(row) : null;
};

/** The member's own money pays before what was given to him. */
export function takeFromMemberCard(db: Db, memberId: string, money: number): void {
  // With a balance of 50, a payment of 80 takes 50 from balance and the other 30 from
  // exchangeBalance.
  const own = Math.min(money, Number(memberById(db, memberId).balance));
  change(
    db,
    'update member set balance = balance - ?, exchangeBalance = exchangeBalance - ? where id = ?',
    ...[own, money - own, memberId],
  );
}

/**
 * Raises the member's own money only; exchangeBalance stays as it is.
 */
export const putOnMemberCard = (db: Db, memberId: string, money: number): void => {
  change(db, 'update member set balance = balance + ? where id = ?', money, memberId);
};

export const addPoints = (db: Db, memberId: string, points: number): void => {
  change(db, 'update member set points = points + ? where id = ?', points, memberId);
};
