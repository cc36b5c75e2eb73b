import type { Db } from '../database';
import { type PasswordSettings, storedPassword } from '../password';

type Rights = Record<string, string | number | boolean>;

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
  giveaway: true,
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

const cashierRights: Rights = {
  settlementSales: true,
  delGoodsList: true,
  memberAdd: true,
  salesQuery: true,
  showTempOrder: true,
  hideTempOrder: true,
  queryPromotion: true,
};

const operators = [
  {
    id: 'op-1001',
    loginName: '1001',
    name: '李小梅',
    no: '1001',
    mobile: '13800001001',
    rights: cashierRights,
  },
  { id: 'op-9001', loginName: '9001', name: '王建国', no: '9001', mobile: '13800009001', rights: ALL_RIGHTS },
];

export function addOperators(db: Db, settings: PasswordSettings): void {
  const add = db.prepare(
    `insert into operator (id, loginName, name, no, password, mobile, rights)
     values (@id, @loginName, @name, @no, @password, @mobile, @rights)`,
  );
  for (const operator of operators) {
    add.run({
      ...operator,
      password: storedPassword('123456', operator.loginName, settings),
      rights: JSON.stringify(operator.rights),
    });
  }
}
