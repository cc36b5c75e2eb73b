/** Several members answer to what was typed: the cashier chooses his customer. */
import type { Member } from '@/backend/contract/member';
import { frameDialog } from '@/global/frame-dialog';

/** Null: none of them. */
export const {
  asked: offeredMembers,
  ask: chooseMember,
  end: endMemberChoice,
} = frameDialog<Member[], Member | null>(null);
