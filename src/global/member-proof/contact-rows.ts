/** A member's contacts as the cashier changes them. */

import type { ContactRow } from '@/backend/contract/ms-member-utils';
import { dayOf } from '@/core/dates';
import { rule } from '@/services/validation-rules';

export const newContact = (): ContactRow => ({
  checked: true,
  relation: '',
  name: '',
  mobile: '',
  birthday: '',
  birthdayType: 'gregorian',
});

/** The contacts that the store has, as rows to change. */
export const storedContacts = (contacts: readonly ContactRow[] = []): ContactRow[] =>
  contacts.map((row) => ({ ...row, birthday: dayOf(row.birthday), checked: true }));

/** A row in which nothing was entered is no contact. */
export const isFilled = ({ relation, name, mobile, birthday }: ContactRow): boolean =>
  Boolean(relation || name || mobile || birthday);

/** What is wrong with the contacts that stay. Of several mistakes the last is told. */
export function contactMistake(rows: readonly ContactRow[], memberMobile: string): string | undefined {
  const stay = rows.filter(({ checked }) => checked);
  return stay
    .flatMap(({ mobile, relation }, place) => [
      !mobile && '联系人手机号码不能为空',
      mobile === memberMobile && '会员手机号码不能作为联系人手机号码',
      !rule('mobile')?.r.test(mobile) && mobile && '联系人手机号码格式错误',
      !relation && '联系人关系不能为空',
      mobile &&
        stay.slice(0, place).some((earlier) => earlier.mobile === mobile) &&
        `联系人手机号重复：${mobile}`,
    ])
    .findLast((mistake) => mistake) as string | undefined;
}
