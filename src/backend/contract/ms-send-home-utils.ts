import type { JsonText } from './json-text';
import type { PayWayArgument, SalesInfo, SettlementResult, SoldLine } from './settlement';

export interface MsSendHomeUtils {
  settlementFreightSales(
    requestId: string,
    salesInfo: JsonText<SalesInfo>,
    lines: JsonText<SoldLine[]>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    changeToMemberCard: string,
  ): SettlementResult;
}
