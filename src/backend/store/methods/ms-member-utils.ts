import type { Member } from '@/backend/contract/member';
import type { MsMemberUtils } from '@/backend/contract/ms-member-utils';
import type { Answering } from '../answer';
import { fileRecord } from '../records/filed-records';
import { findMembers, memberById, memberByNo } from '../records/members';
import type { Shop } from '../records/shop';

export const msMemberUtils = ({ db }: Shop): Answering<MsMemberUtils> => {
  const look = (condition: string): Member | Member[] => {
    const found = findMembers(db, condition);
    return found.length === 1 ? found[0]! : found;
  };
  return {
    getCompanyLogoUrl: () => ({ companyLogoUrl: '', netChecked: true }),
    getCompanyLogo: () => '',

    queryMsMemberByCondition: look,
    queryMsMemberByConditionSync: look,
    queryMsMemberByMemberId: (memberId) => memberById(db, memberId),
    queryMsMemberByNo: (memberNo) => memberByNo(db, memberNo),
    queryMemberTicketCount: (memberId) => ({ memberTicketCount: 0, msMember: memberById(db, memberId) }),

    // The members of the example shop have their cards and no further books.
    getMsMemberAcctBookRemain: () => [],
    getMemberCash: () => [],
    queryCardPayWithMbr: (memberId) => ({ msMemberInfo: memberById(db, memberId), msAcctBookList: [] }),
    getMsMemberLinkman: () => [],

    addMsMemberCertificationRecord: (record) => fileRecord(db, 'certification', record),
  };
};
