import type { JsonText } from './json-text';
import type { PayWayArgument, SalesInfo, SettlementResult } from './settlement';

export interface ServiceUtils {
  /** How many services a member may still buy: an `info` refuses. */
  checkServerLimitSaleCount(memberId: string, services: JsonText<unknown[]>): boolean;
  settlementService(
    requestId: string,
    salesInfo: JsonText<SalesInfo>,
    services: JsonText<unknown[]>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    promotionRelations: JsonText<unknown>,
    couponRelations: JsonText<unknown>,
    changeToMemberCard: string,
  ): SettlementResult;
}
