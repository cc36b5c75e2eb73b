/** Whose vouchers are shown: the member, what he is asked for by, and what he can have now. */
import { MEMBERS, VOUCHERS } from '@/backend/contract/classes';
import type { DeductionTicketClass } from '@/backend/contract/deduction-ticket-service';
import type { Member } from '@/backend/contract/member';
import { answerTo } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { ToCDB } from '@/services/goods/codes';
import { frozenInList, searchMember } from '@/view/members/member-search';
import { askStore } from '@/view/records/ask-store';

export interface VoucherOwner {
  member: Member | null;
  /** Of somebody whom nobody knows what was typed: the store may have vouchers for that. */
  memberId: string;
  usable: DeductionTicketClass[];
  notUsable: DeductionTicketClass[];
  /** The store hasn't told what he has. */
  isUntold?: boolean;
}

export const nobody: VoucherOwner = { member: null, memberId: '', usable: [], notUsable: [] };

const nothing = { goodsTicketClassifyList: [], goodsTicketClassifyNotUseList: [] };

/** With the vouchers that he has now; without any where the store doesn't tell. */
export function ownerOf(member: Member | null, memberId = member?.id ?? ''): VoucherOwner {
  const found = askStore(null, [VOUCHERS, 'queryDeductionTickets', memberId], (data) => data ?? nothing);
  return {
    member,
    memberId,
    isUntold: found === null,
    usable: found?.goodsTicketClassifyList ?? [],
    notUsable: found?.goodsTicketClassifyNotUseList ?? [],
  };
}

const lookUp = (text: string) => answerTo([MEMBERS, 'queryMsMemberByCondition', text]);

/** The cashier screen's customer. Where his mobile doesn't name him alone, he stays who he is there. */
export function ownerAtCashier(member: Member | null): VoucherOwner {
  if (!member) return nobody;
  const answer = member.mobile ? lookUp(member.mobile) : null;
  const known = answer?.end === 'done' ? [answer.data ?? []].flat() : [];
  return ownerOf(known.find(({ id }) => id === member.id) ?? member);
}

/** Null: whoever is shown stays. */
export async function findOwner(typed: string): Promise<VoucherOwner | null> {
  const text = ToCDB(typed.trim());
  if (!text) return null;
  let isListed = false;
  const { end, member } = await searchMember(
    {
      ask(condition) {
        const answer = lookUp(condition);
        isListed = answer.end === 'done' && Array.isArray(answer.data);
        return answer;
      },
      refusal: frozenInList,
    },
    text,
  );
  if (member) return ownerOf(member);
  if (end !== 'nobody') return null;
  warn('没有查找到数据');
  return isListed ? ownerOf(null, text) : { ...nobody, memberId: text };
}
