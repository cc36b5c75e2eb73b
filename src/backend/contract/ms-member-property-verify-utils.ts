export interface MsMemberPropertyVerifyUtils {
  /** "0": the member need not prove himself for this. */
  selectMemberVerify(memberId: string, use: 'pick'): { verifyFlag: string };
}
