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

const nobody = '----';

/** `hidden`: how the mobile is masked, where that isn't the shop's choice. */
export const memberNo = (
  { mobile, no }: Partial<Member>,
  hidden = (whole: string) => hiddenMemberNumber(setting('returnHideModel'), whole),
): string => (mobile ? `${hidden(mobile)}(${no ?? ''})` : nobody);

export const buyer = (
  member: Partial<Member> | null,
): Pick<PrintData, 'memberId' | 'memberNo' | 'memberName' | 'currentMemberPoint'> => ({
  memberId: member?.id ?? false,
  memberNo: memberNo(member ?? {}),
  memberName: member?.name || nobody,
  currentMemberPoint: member?.remainPointAmount ?? nobody,
});
