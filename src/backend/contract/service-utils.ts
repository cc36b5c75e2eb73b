import type { JsonText } from './json-text';
import type { ServiceCards } from './service-cards';
import type { ServiceRecord } from './service-line';
import type { ServiceSales } from './service-sales';
import type { PayWayArgument, SalesInfo, SettlementResult } from './settlement';

/** Which goods the views of a box show. */
export interface ServiceBoxPages {
  isShowRequiredPage: boolean;
  isShowOptionalPage: boolean;
}

/** Goods in a box. */
export interface ServiceBoxGoods {
  goodsId: string;
  barCode: string;
  goodsName: string;
  /** Units bought with the box, and of required goods those that each use takes. */
  totalAmount: number;
  onceAmount?: number;
  /** Units that are still in the box, once it was sold, and those that have left it. */
  totalBalance?: number;
  outAmount?: number;
  /** Only some goods of a group can be had, and how many; the first of them carries the number. */
  groupId?: string;
  mustUse?: number;
}

export interface ServiceBoxDetail extends ServiceBoxPages {
  requireList: ServiceBoxGoods[];
  optionList: ServiceBoxGoods[];
  multipleList: ServiceBoxGoods[];
  /** The groups by id: their names, or records that hold them. */
  groupMap: Record<string, string | { goodsGroupName: string }>;
}

export interface ServiceUtils extends ServiceCards, ServiceSales {
  /** By a part of the name, or by the number. */
  queryServiceByCondition(condition: string): ServiceRecord[];
  /** Pages count from 0. */
  queryServiceByConditionPage(
    condition: string,
    page: number,
    size: number,
  ): { count: number; list: ServiceRecord[] };
  getServiceBoxInfo(serviceId: string): ServiceBoxPages;
  viewServiceBoxDetail(serviceId: string): ServiceBoxDetail;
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
