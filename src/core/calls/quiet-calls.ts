import type { ClassName, MethodName } from '@/backend/contract';
import {
  CARDS,
  DEPOSITS,
  EXCHANGES,
  GLOBAL,
  GOODS,
  LOGIN,
  LOGISTICS_CODES,
  MALL,
  MEMBERS,
  MEMBERSHIPS,
  PAYMENT,
  PHONE_ORDERS,
  PRE_SALES,
  PROMOTIONS,
  SEND_HOME,
  SERVICES,
  SHIFTS,
} from '@/backend/contract/classes';

/**
 * When the store refuses one of these calls and asks for a new start, the till stays open, and so does the cart. They
 * are settlements, whose refusal the pay dialog tells, and questions beside the work at hand. A call with `alert` starts
 * the till anew all the same.
 */
const quiet: { readonly [C in ClassName]?: readonly MethodName<C>[] } = {
  [CARDS]: ['getMsCardDefBalance', 'queryCardListByCardInfo'],
  [DEPOSITS]: [
    'findDepositPickLog',
    'findDepositPickLogPrintDetail',
    'findGoodsSalesDepositBySalesId',
    'queryDepositGoodsInfo',
    'submitDepositSales',
  ],
  [EXCHANGES]: ['checkGoodsSalesRefundExchangeStatus', 'settlementRefundExchangeSales'],
  [GLOBAL]: ['authReCheck'],
  [GOODS]: [
    'calPointExchangeList',
    'checkGoodsSalesPaySuccess',
    'queryCurrentOrderAmount',
    'queryExpressageCompany',
    'queryGoodsSalesAllGoodsSalesPay',
    'queryTempGoodsSales',
    'settlementCard',
    'settlementSales',
  ],
  [LOGIN]: ['authUser', 'login'],
  [LOGISTICS_CODES]: ['splitSecurityCode'],
  [MALL]: ['checkSubmitPreSales', 'initD'],
  [MEMBERS]: [
    'addMsMemberCertificationRecord',
    'getCycleMemberCardAmount',
    'initAddMemberInfo',
    'queryMemberApprove',
    'queryMemberTicketCount',
    'queryMsOfftenUseAddress',
    'updateFaceId',
    'verifySalesGoodsTicket',
  ],
  [MEMBERSHIPS]: ['querySuperMemberAcctList', 'settlementSupperMember'],
  [PAYMENT]: ['query', 'queryRefund', 'refund', 'scanpay'],
  [PHONE_ORDERS]: ['phoneSalesPickUp', 'submitPhonePreSales'],
  [PRE_SALES]: ['checkPreSalesOrderStatus', 'queryPreActivityListAll', 'settlementPreSales'],
  [PROMOTIONS]: ['checkedPromAcctBook', 'checkedPromMemberUseLimit'],
  [SEND_HOME]: ['queryOfficeStockList', 'settlementFreightSales'],
  [SERVICES]: [
    'getPreservePeriodAndTechnician',
    'queryServiceCardType',
    'queryServiceUser',
    'settlementService',
  ],
  [SHIFTS]: [
    'initCurrentGoodsShiftCycle',
    'queryGoodsShiftCycleDetail',
    'queryGoodsShiftCyclePayAmount',
    'queryOfficeGoodsShiftCycle',
  ],
};

/** An operator's own login, apart from those that lend a right or open the drawer. */
const isOwnLogin = (methodName: string, args: unknown[]) => methodName === 'login' && args[3] === 'login';

export const isQuiet = ([className, methodName, ...args]: readonly [
  ClassName,
  string,
  ...unknown[],
]): boolean =>
  ((quiet[className] as readonly string[] | undefined)?.includes(methodName) ?? false) &&
  !isOwnLogin(methodName, args);
