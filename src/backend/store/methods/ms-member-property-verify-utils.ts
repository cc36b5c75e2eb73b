/*
 * Derives a member's verification flag from the level alone: '0' for the platinum level and '1'
 * for another level or none.
 */
import type { MsMemberPropertyVerifyUtils } from '@/backend/contract/ms-member-property-verify-utils';
import type { Answering } from '../answer';
import { PLATINUM } from '../example-shop/dictionaries';
import { memberById } from '../records/members/members';
import type { Shop } from '../records/shop/shop';

export const msMemberPropertyVerifyUtils = ({ db }: Shop): Answering<MsMemberPropertyVerifyUtils> => ({
  // Everybody knows the best customers.
  selectMemberVerify: (memberId) => ({
    verifyFlag: memberById(db, memberId).levelId === PLATINUM ? '0' : '1',
  }),
});
