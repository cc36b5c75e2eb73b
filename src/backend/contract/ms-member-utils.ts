import type { JsonText } from './json-text';
import type { Member } from './member';

/** How a member proved who he is, and for which business. */
export interface MemberCertificationRecord {
  memberId: string;
  certificationWay: string;
  certificationDate: string;
  linkmanMobile?: string | null;
  reconfirmType?: string | null;
  businessType?: string;
  businessNo?: string;
  businessDate?: string;
}

/** Stored value of a member beside his card. */
export interface MemberBook {
  id: string;
  name: string;
  /** "credit" for a credit book. */
  acctType: string;
  /** Where it may pay: "ALL" for everything. */
  entityType: string;
  balance: number;
  giftBalance: number;
  effTime?: string;
  createDate: string;
  openCardOfficeName: string;
  useStartTime?: string;
  useEndtime?: string;
}

/** Whom to ask when the member isn't there; the id is the contact's mobile. */
export interface MemberContact {
  id: string;
  name: string;
}

export interface MsMemberUtils {
  getCompanyLogoUrl(): { companyLogoUrl: string; netChecked: boolean };
  /** The address of the logo for slips. */
  getCompanyLogo(): string;

  /** By card number, mobile, id or part of the name: one member, several, or an empty list. */
  queryMsMemberByCondition(condition: string, salesCheck: unknown): Member | Member[];
  /** The same after a look at the back office. */
  queryMsMemberByConditionSync(condition: string, salesCheck: unknown): Member | Member[];
  queryMsMemberByMemberId(memberId: string): Member;
  queryMsMemberByNo(memberNo: string): Member | null;
  queryMemberTicketCount(memberId: string): { memberTicketCount: number; msMember: Member };
  getMsMemberAcctBookRemain(memberId: string): MemberBook[];
  getMemberCash(memberId: string): MemberBook[];
  queryCardPayWithMbr(
    memberId: string,
    withBooks: boolean,
  ): { msMemberInfo: Member; msAcctBookList: MemberBook[] };
  getMsMemberLinkman(mobile: string): MemberContact[];
  addMsMemberCertificationRecord(record: JsonText<MemberCertificationRecord>): boolean;
}
