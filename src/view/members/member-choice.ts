/** Several members answer to what was typed: the cashier chooses his customer. */
import type { Member } from '@/backend/contract/member';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { frameDialog } from '@/global/frame-dialog';

interface MemberQuestion {
  members: Member[];
  /** Why one can't be chosen; then the list stays. */
  refusal(member: Member): BoxOptions | null;
  /** Enter takes the first one. */
  marksFirst?: boolean;
}

/** Null: none of them. */
export const {
  asked: offeredMembers,
  ask: chooseMember,
  end: endMemberChoice,
} = frameDialog<MemberQuestion, Member | null>(null);
