/** Slips and notices of paid memberships, from plain records: bought, found paid, printed again, given back. */
import type { Member } from '@/backend/contract/member';
import type { SuperMemberGrade } from '@/backend/contract/ms-super-member-util';
import { dateTimeNow } from '@/core/dates';
import type { PrintData } from '@/printing/content/print-data';
import { hiddenMilldeMobile, transActiveModeMode } from '@/services/display-filters';
import { moneyText } from '@/services/money';
import { namedShop, member as notify } from '@/services/people/notifications';
import type { Slip } from '@/view/slips/slip';

type PrintedGrade = Pick<SuperMemberGrade, 'gradeName' | 'gradePrice' | 'consumeLimit' | 'activeMode'>;
type Owner = Pick<Member, 'no' | 'name' | 'mobile'>;

/** Whatever the shop's rule is, the middle of a mobile stays hidden here. */
export const namedOwner = (owner: Owner | null, nobody = '----') => ({
  memberNo: owner ? `${hiddenMilldeMobile(owner.mobile)}(${owner.no ?? ''})` : nobody,
  memberName: owner?.name || nobody,
});

/** `more`: what only one kind of slip says. */
export const membershipSlip = (grade: PrintedGrade, more: PrintData): Slip => ({
  tplType: 'supermember',
  data: {
    superMemberName: grade.gradeName,
    activeMode: transActiveModeMode(grade.activeMode),
    gradePrice: moneyText(grade.gradePrice),
    consumeLimit: moneyText(grade.consumeLimit),
    ...more,
  },
});

const time = ' 00:00:00';

/** Leaves out the time after the last day, where there is one. */
export const withoutTime = (validity: string): string =>
  /\d{4}-\d\d-\d\d$/.test(validity) ? validity : validity.slice(0, -time.length);

export function notifyOwner(owner: Owner | null, grade: PrintedGrade, validtime: string): void {
  if (!owner?.mobile) return;
  notify(owner.mobile, 'msSuperMemberBuy', {
    ...namedOwner(owner),
    memberMobileNo: owner.mobile,
    validtime,
    expireTime: validtime,
    limitAmount: moneyText(grade.consumeLimit),
    superMemberCardName: grade.gradeName,
    buyTime: dateTimeNow(),
    ...namedShop(),
  });
}
