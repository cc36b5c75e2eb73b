import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { type Answer, answerTo } from '@/core/calls/backend';
import { transSpecialChar } from '@/printing/content/slip-text';

/**
 * The member for whom goods wait, with the data by which his proof is checked. Some stores send an answer that isn't
 * JSON: then it is read without blanks and backslashes.
 */
export const authMember = (memberId: string): Answer<Member> =>
  answerTo([MEMBERS, 'authMember', memberId], { cleaned: transSpecialChar });
