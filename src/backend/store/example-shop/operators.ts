/*
 * Creates the shop's staff, with one set of rights for cashiers, the full set for the manager and
 * none for guides. Each set is stored as JSON beside its operator. An operator's id is "op-" and
 * the login name, and the example sales, orders and members refer to ids such as op-1001 and
 * op-2001, so a changed login name must be changed there too.
 */
import { type Db, insert } from '../database';
import { type PasswordSettings, storedPassword } from '../password';
import { OTHER_SHOP, SHOP, TELESALES } from './address';

/**
 * Switches are booleans and discount figures are strings such as '0.5', so a reader has to know
 * which kind a right is.
 */
type Rights = Record<string, string | number | boolean>;

const CASHIER = '1';
/** Guides sell and advise; they don't log in at a till. */
export const GUIDE = '2';
export const MANAGER = '3';

/** Every right in use at the shop, with the value that the manager holds; a figure is the lowest discount. */
export const ALL_RIGHTS: Rights = {
  settlementSales: true,
  delGoodsList: true,
  clearGoodsList: true,
  memberAdd: true,
  salesQuery: true,
  showTempOrder: true,
  hideTempOrder: true,
  queryPromotion: true,
  giveAway: true,
  singleDeposit: true,
  skipSelectPromotion: true,
  delTempOrder: true,
  cancelSettlSales: true,
  cancelSendHome: true,
  goodsRefundPart: true,
  goodsRefundAll: true,
  goodsRefundNotNo: true,
  refundSuperMember: true,
  modRefundSuperMemberMoney: true,
  modRefundMemberCardMoney: true,
  o2oRefund: true,
  serviceChangePreserve: true,
  queryServicePromotion: true,
  billdiscGoodsType: '0.5',
  billdiscBillType: '0.5',
  billdiscGoodsTypeService: '0.5',
  billdiscBillTypeService: '0.5',
  billdiscMainWayGoodsType: '0.5',
  customerBilldiscBillType: '0.5',
  refundBilldiscGoodsType: '0.5',
  refundBilldiscBillType: '0.5',
  discMemberRefundAllType: true,
  discMemberRefundOneType: true,
  zeroDiscBillType: true,
  smgOrderAuth: true,
  salesExchangeForm: true,
  salesExchangeRecord: true,
  sendHome: true,
  onlineOrder: true,
  serviceSalsesSale: true,
  serviceCardTransfer: true,
  serviceCardRevoke: true,
  serviceCardReturn: true,
  serviceCardUse: true,
  exchangeGoodsToken: true,
  exchangeGoodsListToken: true,
  creditOrder: true,
  membercreditOpenAuth: true,
  deductionTicket: true,
  deductionTicketList: true,
  groupVerify: true,
  groupVerifyCanel: true,
  groupVerifyQuery: true,
  groupVerifyRefund: true,
  pointWithdraw: true,
  msgOrder: true,
};

/**
 * A right that a cashier lacks is left out rather than set to false, so a missing key has to count
 * as no. The names are all among ALL_RIGHTS, but clearing the list, refunds and discounts are not
 * here.
 */
const cashierRights: Rights = {
  settlementSales: true,
  delGoodsList: true,
  memberAdd: true,
  salesQuery: true,
  showTempOrder: true,
  hideTempOrder: true,
  queryPromotion: true,
  groupVerify: true,
  groupVerifyQuery: true,
};

/**
 * An entry names a shopId only when its operator works elsewhere, as 7001, 1101 and 2101 do.
 */
const operators = [
  { loginName: '1001', name: '李小梅', mobile: '13800001001', userType: CASHIER, rights: cashierRights },
  { loginName: '1002', name: '赵晓燕', mobile: '13800001002', userType: CASHIER, rights: cashierRights },
  { loginName: '9001', name: '王建国', mobile: '13800009001', userType: MANAGER, rights: ALL_RIGHTS },
  {
    loginName: '7001',
    name: '何敏',
    mobile: '13800007001',
    userType: CASHIER,
    rights: cashierRights,
    shopId: TELESALES.officeId,
  },
  {
    loginName: '1101',
    name: '吕静',
    mobile: '13800001101',
    userType: CASHIER,
    rights: cashierRights,
    shopId: OTHER_SHOP.officeId,
  },
  { loginName: '2001', name: '孙丽', mobile: '13800002001', userType: GUIDE, rights: {} },
  { loginName: '2002', name: '周强', mobile: '13800002002', userType: GUIDE, rights: {} },
  { loginName: '2003', name: '吴倩', mobile: '13800002003', userType: GUIDE, rights: {} },
  {
    loginName: '2101',
    name: '高远',
    mobile: '13800002101',
    userType: GUIDE,
    rights: {},
    shopId: OTHER_SHOP.officeId,
  },
];

/**
 * The settings must fit those that logins are checked with, as for the members.
 */
export function addOperators(db: Db, settings: PasswordSettings): void {
  // The rights are split off because they go into a single text column, while the other fields are
  // columns of their own.
  for (const { rights, ...operator } of operators) {
    // The shopId stands before the spread so that an operator's own one replaces it. After the
    // spread, it would move everybody to the main shop. The login name also serves as the number
    // and is what storedPassword gets, where members have their mobile. A guide's rights become
    // '{}'.
    insert(db, 'operator', {
      shopId: SHOP.officeId,
      ...operator,
      id: `op-${operator.loginName}`,
      no: operator.loginName,
      password: storedPassword('123456', operator.loginName, settings),
      rightsJson: JSON.stringify(rights),
    });
  }
}
