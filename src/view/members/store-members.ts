/** The store's side of members: who answers for them, and the lookup that the screens share. */
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { type Answer, answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';

/** The store asks the back office first, except for the till's own member, whom it knows already. */
export const lookUp = (text: string): Answer<Member | Member[]> =>
  answerTo([
    MEMBERS,
    text === app.msMember?.mobile ? 'queryMsMemberByCondition' : 'queryMsMemberByConditionSync',
    text,
    setting('posSalesMemberCheck'),
  ]);

/** The member who was chosen from a list. */
export const lookUpAgain = ({ id }: Member): Answer<Member | Member[]> =>
  answerTo([MEMBERS, 'queryMsMemberByConditionSync', id, false]);
