/** Members who join, and what is changed in their records later. */
import type { Member } from '@/backend/contract/member';
import type { MemberForm, RegistrationGift, SentBaby } from '@/backend/contract/ms-member-utils';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { change, type Db, first, insert } from '../../database';
import { LOWEST_LEVEL } from '../../example-shop/dictionaries';
import { IN_USE } from '../../example-shop/members';
import { REGISTRATION_GIFTS } from '../../example-shop/registration';
import { movedPassword, storedPassword } from '../../password';
import { goodsIdByName, takeFromShelf } from '../goods/catalogue';
import { passwordSettings } from '../shop/parameters';
import { saveBabies, saveContacts } from './member-family';
import { checkFreeMobile } from './member-mobile';
import { addPoints, addTicket, memberById, memberToChange, POTENTIAL } from './members';

const FULL = '01';

/** What the form tells that the store only keeps. */
const PROFILE = [
  'alias',
  'birthday',
  'exField15',
  'birthdayCalendar',
  'sex',
  'address',
  'remarks',
  'webchat',
  'qq',
  'email',
  'provinceNo',
  'cityNo',
  'district',
  'professional',
  'hearfrom',
  'introducer',
  'exField11',
  'exField18',
  'exField19',
];

/**
 * Fields outside PROFILE are dropped, among them name, mobile and password, which have columns of
 * their own. An edit writes this JSON anew, so a profile field that the form leaves out is gone
 * afterwards.
 */
const profileJson = (form: MemberForm): string =>
  JSON.stringify(Object.fromEntries(Object.entries(form).filter(([field]) => PROFILE.includes(field))));

/**
 * The given row is spread last, so its values win over the defaults; a potential member, who
 * brings only mobile and type, keeps the empty name and password.
 */
function insertMember(db: Db, row: Record<string, string>): string {
  // The cast makes the numbers compare as numbers; as text, 9 would come after 10. A highest
  // number of 1000 gives no 1001 and id m1001. In an empty table max is null, and null + 1 starts
  // the count at 1.
  const { last } = first<{ last: number }>(db, 'select max(cast(no as integer)) as last from member')!;
  const no = String(last + 1);
  const id = `m${no}`;
  insert(db, 'member', {
    id,
    no,
    levelId: LOWEST_LEVEL,
    status: IN_USE,
    createDate: dateTimeText(),
    balance: 0,
    exchangeBalance: 0,
    points: 0,
    name: '',
    password: '',
    ...row,
  });
  return id;
}

/**
 * One transaction holds it together: a refusal over a contact, a baby or a gift also takes back
 * the member inserted before it.
 */
export const register = (db: Db, form: MemberForm, babies: SentBaby[], gifts: RegistrationGift[]): Member =>
  db.transaction(() => {
    const { name, mobile, password, salesmanId } = form;
    checkFreeMobile(db, mobile);
    if (!name) throw new Refusal('会员姓名不能为空');
    const id = insertMember(db, {
      name,
      mobile,
      password,
      salesmanId,
      typeId: FULL,
      profileJson: profileJson(form),
      picturesJson: JSON.stringify(form.imgInfoList),
    });
    saveContacts(db, id, mobile, form.moreRelation);
    saveBabies(db, id, babies);
    for (const gift of gifts) give(db, id, gift);
    return memberById(db, id);
  })();

function give(db: Db, memberId: string, { rewardType, rewardValue }: RegistrationGift): void {
  // Type and value must both match an offered gift, so the form can't name its own amount of
  // points. Of the offered gifts, L adds its value as points, T gives a coupon of that name, and
  // another type takes one piece of the named goods from the shelf.
  const isOffered = REGISTRATION_GIFTS.some(
    (gift) => gift.rewardType === rewardType && gift.rewardValue === rewardValue,
  );
  if (!isOffered) throw new Refusal('该注册礼品已失效');
  if (rewardType === 'L') addPoints(db, memberId, Number(rewardValue));
  else if (rewardType === 'T') addTicket(db, memberId, rewardValue);
  else takeFromShelf(db, goodsIdByName(db, rewardValue), 1);
}

export function edit(db: Db, id: string, cardNo: string, form: MemberForm, babies: SentBaby[]): void {
  db.transaction(() => {
    const member = memberToChange(db, id, cardNo);
    const { name, mobile, password, needEncryptPwd, salesmanId } = form;
    if (!name) throw new Refusal('会员姓名不能为空');
    // This must come before the new password is stored. It writes the password from the record
    // read above, fitted to the new mobile, and would overwrite a new one if it ran later.
    changeMobile(db, member, mobile);
    // An empty password leaves the present one in place. A new one is encrypted with the new
    // mobile, not the former one.
    if (password) {
      const stored = needEncryptPwd ? storedPassword(password, mobile, passwordSettings(db)) : password;
      change(db, 'update member set password = ? where id = ?', stored, id);
    }
    change(
      db,
      `update member set name = ?, salesmanId = ?, typeId = ?, profileJson = ?, picturesJson = ? where id = ?`,
      name,
      salesmanId,
      FULL,
      profileJson(form),
      JSON.stringify(form.imgInfoList),
      id,
    );
    saveContacts(db, id, mobile, form.moreRelation);
    saveBabies(db, id, babies);
  })();
}

/** The member keeps his password, though it is encrypted with the mobile. */
export function changeMobile(
  db: Db,
  { id, mobile: before = '', password = '' }: Member,
  mobile: string,
): void {
  // Passing the member's own id lets an edit with an unchanged mobile through.
  checkFreeMobile(db, mobile, id);
  change(
    db,
    'update member set mobile = ?, password = ? where id = ?',
    mobile,
    movedPassword(password, before, mobile, passwordSettings(db)),
    id,
  );
}

/** A customer of whom only the mobile is known. Asked again, he is the same. */
export function potentialMember(db: Db, mobile: string): Member {
  // Only potential members are looked for. A full member with this mobile is not found here, so
  // checkFreeMobile refuses it; for a known potential member that check is skipped, since his own
  // row would fail it.
  const known = first<{ id: string }>(
    db,
    'select id from member where mobile = ? and typeId = ?',
    mobile,
    POTENTIAL,
  );
  if (!known) checkFreeMobile(db, mobile);
  return memberById(db, known?.id ?? insertMember(db, { mobile, typeId: POTENTIAL }));
}
