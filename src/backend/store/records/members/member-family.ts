/** A member's contacts and babies. */
import { randomUUID } from 'node:crypto';
import type { BabyRecord, ContactRow, MemberContact, SentBaby } from '@/backend/contract/ms-member-utils';
import { Refusal } from '../../answer';
import { all, change, type Db, insert } from '../../database';
import { DICTIONARIES } from '../../example-shop/dictionaries';
import { checkMobile } from './member-mobile';

/**
 * Stored contacts come back marked as checked, so a form that sends them back untouched keeps them
 * in saveContacts.
 */
export const contactsOf = (db: Db, memberId: string): ContactRow[] =>
  all<Omit<ContactRow, 'checked'>>(
    db,
    `select id, relation, name, mobile, birthday, birthdayType from memberContact
     where memberId = ? order by rowid`,
    memberId,
  ).map((contact) => ({ ...contact, checked: true }));

/** As they are offered for an SMS code. */
export const contactChoices = (db: Db, memberId: string): MemberContact[] =>
  contactsOf(db, memberId).map(({ relation, name, mobile }) => ({
    id: mobile,
    name: `(${DICTIONARIES.ms_relation?.[relation] ?? ''})${name}-${mobile}`,
  }));

/** Rows that the member has already take the place of their former selves; the unchecked ones go. */
export function saveContacts(db: Db, memberId: string, ownMobile: string, rows: ContactRow[]): void {
  // The kept rows are checked before anything is deleted. A repeated mobile is found by its first
  // place: with mobiles A, B, A the third row has place 2 but findIndex gives 0, so it is refused.
  const kept = rows.filter(({ checked }) => checked);
  for (const [place, { mobile }] of kept.entries()) {
    checkMobile(mobile);
    if (mobile === ownMobile) throw new Refusal('会员手机号码不能作为联系人手机号码');
    if (kept.findIndex((other) => other.mobile === mobile) < place)
      throw new Refusal(`联系人手机号重复：${mobile}`);
  }
  // Checked and unchecked rows are deleted alike, by id or by mobile, so a row sent without an id
  // still replaces the contact with its mobile. Stored contacts that match no sent row stay.
  for (const { id = '', mobile } of rows)
    change(
      db,
      'delete from memberContact where memberId = ? and (id = ? or mobile = ?)',
      memberId,
      id,
      mobile,
    );
  // Inserting waits until the deletes are through, because an unchecked row with the same mobile
  // would otherwise remove a contact just written.
  for (const { id, relation, name, mobile, birthday, birthdayType = 'gregorian' } of kept)
    insert(db, 'memberContact', {
      id: id || randomUUID(),
      memberId,
      relation,
      name,
      mobile,
      birthday,
      birthdayType,
    });
}

export const babiesOf = (db: Db, memberId: string): BabyRecord[] =>
  all<BabyRecord>(
    db,
    `select id, seq, babyName, babySex, babyBirth, birthdayType, feedingMethod from memberBaby
     where memberId = ? order by seq`,
    memberId,
  );

/** Babies that the member has already take the place of their former selves; the unchecked ones go. */
export function saveBabies(db: Db, memberId: string, babies: SentBaby[]): void {
  const kept = babies.filter(({ checked }) => checked);
  // Seqs 1, 2, 2 make a set of two for three babies and are refused. Unchecked babies don't count
  // here.
  if (new Set(kept.map(({ seq }) => seq)).size < kept.length) throw new Refusal('宝宝胎次重复');
  for (const { id = '' } of babies)
    change(db, 'delete from memberBaby where memberId = ? and id = ?', memberId, id);
  for (const { id, seq, babyName, babySex, babyBirth, birthdayType, feedingMethod } of kept) {
    // A stored baby that was not sent, but has this seq, gives way too. As the kept seqs differ,
    // this can't remove a baby inserted earlier in the loop.
    change(db, 'delete from memberBaby where memberId = ? and seq = ?', memberId, seq);
    insert(db, 'memberBaby', {
      id: id || randomUUID(),
      memberId,
      seq,
      babyName,
      babyBirth,
      feedingMethod,
      babySex: babySex ?? null,
      birthdayType: birthdayType ?? null,
    });
  }
}
