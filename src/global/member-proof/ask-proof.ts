/** The question for a member's proof, asked from any screen. */
import type { Member } from '@/backend/contract/member';
import type { MemberContact } from '@/backend/contract/ms-member-utils';
import { frameDialog } from '../frame-dialog';
import { type ProofUse, proofWays } from './proof-uses';
import { isProved } from './proofs';

/**
 * How the question ended. "notAsked": the shop wants no proof for this. "ordinary": at a lookup, he is served without
 * his paid membership. "none": he isn't served.
 */
export type Proof = 'notAsked' | 'proved' | 'ordinary' | 'none';

export interface ProofQuestion {
  use: ProofUse;
  member: Member;
  /** People who may get the SMS code in his place, when the store doesn't know them yet. */
  contacts?: MemberContact[];
}

export const {
  asked: askedProof,
  ask,
  end: endProofQuestion,
} = frameDialog<ProofQuestion, Exclude<Proof, 'notAsked'>>('none');

/** A proof that the member has given lately spares him the question. */
export async function initMemberCheckModal(
  use: ProofUse,
  member: Member,
  contacts?: MemberContact[],
): Promise<Proof> {
  if (isProved(use, member)) return 'proved';
  return proofWays(use, member).length > 0 ? ask({ use, member, contacts }) : 'notAsked';
}
