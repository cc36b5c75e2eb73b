/** What the slips of a sale have in common. */
import type { Member } from '@/backend/contract/member';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { hiddenMemberNumber } from '@/services/display-filters';

export interface Slip {
  data: PrintData;
  tplType: string;
}

/** Every copy after the first is marked as a reprint. */
export const copiesOf = ({ data, tplType }: Slip, count: number): Slip[] =>
  Array.from({ length: count }, (_, copy) => ({
    tplType,
    data: copy > 0 ? { ...data, isReprint: true } : data,
  }));

export const memberNo = ({ mobile, no }: Partial<Member>): string =>
  `${hiddenMemberNumber(setting('returnHideModel'), mobile ?? '')}(${no ?? ''})`;

export const buyer = (
  member: Partial<Member> | null,
): Pick<PrintData, 'memberId' | 'memberNo' | 'memberName' | 'currentMemberPoint'> => ({
  memberId: member?.id ?? false,
  memberNo: member ? memberNo(member) : '----',
  memberName: member?.name ?? '----',
  currentMemberPoint: member?.remainPointAmount ?? '----',
});
