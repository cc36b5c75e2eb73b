/** A member on the form: from nothing or from the store's record, to what is sent. */

import { toJson } from '@/backend/contract';
import { MEMBERS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { MemberDetails, MemberForm, RegistrationGift } from '@/backend/contract/ms-member-utils';
import { dayOf } from '@/core/dates';
import { contactMistake, isFilled, storedContacts } from '@/global/member-proof/contact-rows';
import { encrypt } from '@/services/people/password-encryption';
import { testInput } from '@/services/validation-rules';
import { type Babies, babiesOf, babiesRefusal, newBabies, sentBabies } from './babies';
import { birthdayRefusal, lunarText, memberBirthdays } from './birthdays';

/** Gifts of one kind, chosen together. */
export interface GiftGroup {
  /** "T" coupons, "G" goods, "L" points. */
  type: string;
  gifts: RegistrationGift[];
  checked: boolean;
}

/** What the cashier works on. Nobody else reads it. */
export interface MemberDraft {
  /** The member as the store has him; null for a new one. */
  known: (MemberDetails['msMember'] & Pick<Member, 'id'>) | null;
  /** The guides, one of whom may have won a new member. */
  guides: readonly GuideRecord[];
  /** His password stands here as it was typed. */
  record: MemberForm;
  password2: string;
  babies: Babies;
  /** The member who brought him: looked up by his mobile, and named in the record by his id. */
  introducer: { mobile: string; name: string };
  gifts: GiftGroup[];
}

const emptyRecord = (): MemberForm => ({
  name: '',
  alias: '',
  mobile: '',
  birthday: '',
  exField15: 'gregorian',
  birthdayCalendar: '',
  sex: '',
  address: '',
  provinceNo: '',
  cityNo: '',
  district: '',
  remarks: '',
  webchat: '',
  qq: '',
  email: '',
  professional: '',
  hearfrom: '',
  introducer: '',
  salesmanId: '',
  password: '',
  exField11: '0',
  exField18: '',
  exField19: '',
  moreRelation: [],
  imgInfoList: [],
});

export function newDraft(
  record: Partial<MemberForm>,
  gifts: readonly RegistrationGift[],
  guides: readonly GuideRecord[],
): MemberDraft {
  return {
    known: null,
    guides,
    password2: '',
    babies: newBabies(),
    introducer: { mobile: '', name: '' },
    record: { ...emptyRecord(), ...record },
    gifts: giftGroups(gifts),
  };
}

function giftGroups(gifts: readonly RegistrationGift[]): GiftGroup[] {
  const types = [...new Set(gifts.map(({ rewardType }) => rewardType))];
  return types.map((type) => ({
    type,
    gifts: gifts.filter(({ rewardType }) => rewardType === type),
    checked: false,
  }));
}

export function draftOf(
  id: string,
  { msMember, msMbmberBaby, introducer }: MemberDetails,
  today: string,
): MemberDraft {
  const empty = emptyRecord();
  const fields = Object.keys(empty) as (keyof MemberForm)[];
  const kept = fields.map((field) => [field, msMember[field] ?? empty[field]]);
  return {
    known: { ...msMember, id },
    guides: [],
    record: {
      ...(Object.fromEntries(kept) as MemberForm),
      birthday: dayOf(msMember.birthday),
      moreRelation: storedContacts(msMember.moreRelation),
      exField15: msMember.exField15 || 'gregorian',
      password: '',
      needEncryptPwd: true,
      beforeMobile: msMember.mobile,
      beforePassword: msMember.password,
    },
    password2: '',
    babies: babiesOf(msMbmberBaby, msMember.exField11 === '1', today),
    introducer: { mobile: introducer?.mobile ?? '', name: introducer?.name ?? '' },
    gifts: [],
  };
}

/** What is wrong, and the field in which it is mended. */
export interface Refusal {
  text: string;
  part: FormPart;
  field?: string;
}

/** The parts of the form: the first fields, and those that open when somebody wants them. */
export type FormPart = 'first' | 'personal' | 'address' | 'babies' | 'contacts' | 'picture';

/** The first thing that keeps the draft from being sent. */
export function draftRefusal(
  { record, known, password2, babies }: MemberDraft,
  today: string,
): Refusal | null {
  const { name, mobile, birthday, password, moreRelation } = record;
  // A member has grown older since he told his birthday.
  const isNewDay = birthday !== dayOf(known?.birthday);
  const faults: [string | null | undefined | false, FormPart, string?][] = [
    [!name.trim() && '请输入会员姓名', 'first', 'name'],
    [testInput(mobile, ['mobile']).$list.info, 'first', 'mobile'],
    [isNewDay && birthdayRefusal(birthday, memberBirthdays(today), '会员'), 'personal', 'birthday'],
    [password !== password2 && '两次输入的密码不一致', 'personal', 'password2'],
    [babiesRefusal(babies, today), 'babies'],
    [contactMistake(moreRelation.filter(isFilled), mobile), 'contacts'],
  ];
  const fault = faults.find(([text]) => text);
  return fault ? { text: fault[0] as string, part: fault[1], field: fault[2] } : null;
}

const sentRecord = ({ record, known, babies }: MemberDraft): MemberForm => ({
  ...record,
  name: record.name.trim(),
  // An unticked contact is only sent where the store may know it, and has to take it out.
  moreRelation: record.moreRelation.filter((row) => isFilled(row) && (row.checked || known)),
  birthdayCalendar: lunarText(record.birthday),
  exField11: babies.pregnant ? '1' : '0',
});

/** The call that registers a member, as he is now: later changes to the draft don't reach it. */
export function registration(draft: MemberDraft) {
  const { record, babies, gifts, guides } = draft;
  const chosen = gifts.filter(({ checked }) => checked);
  const isChosen = (wanted: string) => chosen.some(({ type }) => type === wanted);
  const member = {
    ...sentRecord(draft),
    salesmanInfo: guides.find(({ id }) => id === record.salesmanId),
    password: record.password && encrypt(record.password, record.mobile),
    sendTicket: isChosen('T'),
    sendGoods: isChosen('G'),
    sendPoint: isChosen('L'),
  };
  const rewards = chosen.flatMap(({ gifts: each }) => each);
  return [
    MEMBERS,
    'addNewMsMember',
    toJson(member),
    toJson(sentBabies(babies, false)),
    toJson(rewards),
  ] as const;
}

/** The call that changes a member. The store encrypts his password itself. */
export function change(draft: MemberDraft, { id, no = '' }: Member) {
  const babies = toJson(sentBabies(draft.babies, true));
  return [MEMBERS, 'updateMsMember', id, no, toJson(sentRecord(draft)), babies] as const;
}
