/** Saves and settles a finished sale: each kind of sale has its backend method and its order of arguments. */

import type { ClassName } from '@/backend/contract';
import {
  DEPOSITS,
  EXCHANGES,
  GOODS,
  MEMBERSHIPS,
  PHONE_ORDERS,
  PRE_SALES,
  SEND_HOME,
  SERVICES,
} from '@/backend/contract/classes';
import type { SettlementResult } from '@/backend/contract/settlement';
import { type Answer, answerTo, type BackendCall, type Named } from '@/core/calls/backend';
import { setting } from '@/core/settings';

/** Every text is ready for the backend; what a kind of sale doesn't have is absent. */
export interface SalesOrderRequest {
  type: SettlementType;
  requestId: string;
  /** The pay-way key, or the JSON text of a combination. */
  paytype: string;
  combinationPay: boolean;
  /** "true" when the change goes to the member card. */
  isReturnMemberCard?: string;
  salesInfoJson?: string;
  salesGoodsList?: string;
  gpRelations?: string;
  gticketRelations?: string;
  tmpSalesId?: string;
  brandCoupon?: string;
  preSalesActivityJson?: string;
  depositDetailList?: string;
  cardGoodsList?: string;
  salesServiceList?: string;
  msSuperMemberId?: string;
  superMemberInfoJson?: string;
  refundType?: string | null;
}

type Field = Exclude<keyof SalesOrderRequest, 'type'>;

/** What the sales of goods have in common. */
const goods: Field[] = [
  'requestId',
  'salesInfoJson',
  'salesGoodsList',
  'gpRelations',
  'gticketRelations',
  'paytype',
  'combinationPay',
  'tmpSalesId',
  'isReturnMemberCard',
];

const empty = '';

const settlements = {
  sales: [GOODS, 'settlementSales', ...goods, 'brandCoupon'],
  preSales: [PRE_SALES, 'settlementPreSales', ...goods, 'preSalesActivityJson'],
  deposit: [DEPOSITS, 'submitDepositSales', ...goods, empty, 'brandCoupon'],
  partDeposit: [DEPOSITS, 'submitDepositSales', ...goods, 'depositDetailList', 'brandCoupon'],
  phone: [PHONE_ORDERS, 'submitPhonePreSales', ...goods],
  pick: [PHONE_ORDERS, 'phoneSalesPickUp', ...goods],
  card: [GOODS, 'settlementCard', 'requestId', 'salesInfoJson', 'cardGoodsList', 'paytype', 'combinationPay'],
  service: [
    SERVICES,
    'settlementService',
    'requestId',
    'salesInfoJson',
    'salesServiceList',
    'paytype',
    'combinationPay',
    'gpRelations',
    'gticketRelations',
    'isReturnMemberCard',
  ],
  supermember: [
    MEMBERSHIPS,
    'settlementSupperMember',
    'requestId',
    'msSuperMemberId',
    'superMemberInfoJson',
    'paytype',
    'combinationPay',
    'isReturnMemberCard',
  ],
  freight: [
    SEND_HOME,
    'settlementFreightSales',
    'requestId',
    'salesInfoJson',
    'salesGoodsList',
    'paytype',
    'combinationPay',
    'isReturnMemberCard',
  ],
  exchange: [
    EXCHANGES,
    'settlementRefundExchangeSales',
    ...goods,
    'depositDetailList',
    'refundType',
    'brandCoupon',
  ],
} satisfies Record<string, [ClassName, string, ...(Field | typeof empty)[]]>;

export type SettlementType = keyof typeof settlements;

/** All settlements are answered alike, so one stands for all. */
type SettlementCall = BackendCall<typeof GOODS, 'settlementSales'>;

function settlementCall(request: SalesOrderRequest): SettlementCall {
  if (!Object.hasOwn(settlements, request.type)) throw new Error(`未知的结算类型：${request.type}`);
  const [className, methodName, ...fields] = settlements[request.type];
  const args = fields.map((field) => (field === empty ? empty : (request[field as Field] ?? null)));
  return [className, methodName, ...args] as unknown as SettlementCall;
}

export function settlementSales(request: SalesOrderRequest, named?: Named): Answer<SettlementResult> {
  if (setting('logPromotionAndTicket')) {
    console.log('促销关系：', request.gpRelations);
    console.log('用券关系：', request.gticketRelations);
  }
  return answerTo(settlementCall(request), named);
}
