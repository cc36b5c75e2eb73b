/** What the slips of a sale have in common. */

import type { Member } from '@/backend/contract/member';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import type { SlipType } from '@/printing/content/slip-kinds';
import { hiddenMemberNumber } from '@/services/display-filters';

export interface Slip {
  data: PrintData;
  tplType: SlipType;
}

/** Every copy after the first is marked as a reprint. */
export const copiesOf = ({ data, tplType }: Slip, count: number): Slip[] =>
  Array.from({ length: count }, (_, copy) => ({
    tplType,
    data: copy > 0 ? { ...data, isReprint: true } : data,
  }));

/** Behind the title while the customer still has to pay by himself: the slip is no receipt at the door. */
export const unpaidMark = '(待付款)';

const nobody = '----';

/** On some slips a member's mobile isn't masked as the shop has chosen, but as the caller says. */
export interface Masked {
  hidden?(mobile: string): string;
}

export const memberNo = (
  { mobile, no }: Partial<Member>,
  hidden: Masked['hidden'] = (whole) => hiddenMemberNumber(setting('returnHideModel'), whole),
): string => (mobile ? `${hidden(mobile)}(${no ?? ''})` : nobody);

/** A document may name a member without having his id. */
export const buyer = (
  member: Partial<Member> | null,
  hidden?: Masked['hidden'],
): Pick<PrintData, 'memberId' | 'memberNo' | 'memberName' | 'currentMemberPoint'> => ({
  memberId: member?.id || false,
  memberNo: memberNo(member ?? {}, hidden),
  memberName: member?.name || nobody,
  currentMemberPoint: (member?.id ? member.remainPointAmount : null) ?? nobody,
});
