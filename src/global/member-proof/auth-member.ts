import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { type Answer, answerTo } from '@/core/calls/backend';
import { transSpecialChar } from '@/printing/content/slip-text';

/**
 * The member for whom goods wait, with what he proves himself by. Some stores send texts of his that aren't JSON: he is
 * read without their blanks and backslashes then.
 */
export const authMember = (memberId: string): Answer<Member> =>
  answerTo([MEMBERS, 'authMember', memberId], { cleaned: transSpecialChar });
