/*
 * Gathers a member's row, family, contacts, pictures, introducer and paid membership into the one
 * answer that his form is filled from.
 */
import type { MemberDetails } from '@/backend/contract/ms-member-utils';
import { type Db, first } from '../../database';
import { personById } from '../shop/operators';
import { babiesOf, contactsOf } from './member-family';
import { memberById } from './members';
import { membershipDetails } from './memberships';

/** A member with all that his form shows; his paid membership only where the till serves him as its holder. */
export function memberDetails(db: Db, memberId: string, superMemberId: string): MemberDetails {
  // This comes first because it refuses an unknown member; the query for the pictures below relies
  // on the row being there. The id is split off so that it doesn't get into msMember.
  const { id, ...member }: MemberDetails['msMember'] & { id: string } = memberById(db, memberId);
  const { picturesJson } = first<{ picturesJson: string }>(
    db,
    'select picturesJson from member where id = ?',
    memberId,
  )!;
  // superMemberId only decides whether the membership is shown; it is looked up by memberId. A
  // missing salesman becomes an empty name, a missing introducer null.
  return {
    superMember: superMemberId ? membershipDetails(db, memberId) : null,
    msMember: {
      ...member,
      salesmanName: personById(db, member.salesmanId ?? '')?.name ?? '',
      totalPointAmount: member.remainPointAmount,
      moreRelation: contactsOf(db, memberId),
      imgInfoList: JSON.parse(picturesJson),
    },
    introducer:
      first<{ mobile: string; name: string }>(
        db,
        'select mobile, name from member where id = ?',
        member.introducer ?? '',
      ) ?? null,
    msMbmberBaby: babiesOf(db, memberId),
  };
}
