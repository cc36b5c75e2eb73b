import type { JsonText } from './json-text';
import type { PayWayArgument, SettlementResult } from './settlement';

/** A paid membership that is sold or renewed. */
export interface SuperMemberSale {
  memberId?: string;
  realPay: number;
  receivedMoney?: number;
  [field: string]: unknown;
}

export interface MsSuperMemberUtil {
  settlementSupperMember(
    requestId: string,
    superMemberId: string,
    membership: JsonText<SuperMemberSale>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    changeToMemberCard: string,
  ): SettlementResult;
}
