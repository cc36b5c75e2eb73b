import type { SalesGoodsLine } from './goods-record';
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
  /** In yuan: what the cart comes to at the prices of the membership, and what is left to buy when that is less. */
  validateSuperMemberBalance(
    memberId: string,
    superInstanceId: string,
    lines: JsonText<SalesGoodsLine[]>,
  ): { superPriceTotal: number; outLimit?: number };
  settlementSupperMember(
    requestId: string,
    superMemberId: string,
    membership: JsonText<SuperMemberSale>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    changeToMemberCard: string,
  ): SettlementResult;
}
