/** Saved sales, as they are read back. */
import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import type { GoodsSales, GoodsSalesPay, UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { PaidAmount } from '@/backend/contract/stored-sales';
import { all, type Db, first } from '../../database';
import { OTHER_SHOP, SHOP } from '../../example-shop/address';
import { timeText } from '../deliveries/delivered-units';
import { BILL_KINDS } from '../deliveries/units-on-bills';
import { memberById } from '../members/members';
import { ORDER_REFUND } from '../pre-sales/orders';
import type { DocumentInfo } from './settlement';

export interface StoredRow {
  salesNo: string;
  tillCode?: string;
  kind: string;
  salesDate: string;
  memberId: string;
  cashierId: string;
  cashierNo: string | null;
  cashierName: string | null;
  completed: number;
  returnOf?: string;
  memberNo?: string | null;
  memberName?: string | null;
  memberMobile?: string | null;
  memberPoints?: number | null;
  guideNo?: string | null;
  guideName?: string | null;
  cycleId?: string | null;
  /** Null for sales that aren't paid by their customers alone, empty until they have. */
  selfPaidAt?: string | null;
  infoJson: string;
  linesJson: string;
}

const CHANNELS: Record<string, string> = { deposit: 'DEPOSIT', partDeposit: 'DEPOSIT', phone: 'PHONE' };

/** Only the shop itself comes at an hour that was agreed on. */
const senderWithTime = ({ salesDeliveryModeList = [], saveSendParams = {} }: DocumentInfo) =>
  salesDeliveryModeList.find(({ expectationSendTime }) => expectationSendTime) ?? saveSendParams;

export const RETURN = 'return';
export const SERVICE_REFUND = 'serviceRefund';
/** Goods that left for a voucher, and goods that were exchanged for others: no money moves. */
export const DEDUCTION = 'deduction';
export const GOODS_EXCHANGE = 'goodsExchange';
export const MEMBERSHIP_REFUND = 'supermemberRefund';

/** Shares a bill with the sale of the goods that were taken instead. */
export const EXCHANGE_RETURN = 'exchangeReturn';

/** Pays a freight back whose delivery was given up. */
export const FREIGHT_REFUND = 'freightRefund';

function kindOfPayment({ selfPaidAt }: StoredRow, { preSalesOrder, issuedFrom }: DocumentInfo) {
  if (typeof selfPaidAt === 'string') return 'selfPayGoodsSales';
  return preSalesOrder && !issuedFrom ? 'preGoodsSales' : undefined;
}

export function headerOf(row: StoredRow): GoodsSales {
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const { linkPerson = '', linkTele = '', wholeAdress = '' } = info.saveSendParams ?? {};
  return {
    id: row.salesNo,
    salesNo: row.salesNo,
    salesDate: row.salesDate,
    createDate: row.salesDate,
    salesType: [RETURN, EXCHANGE_RETURN, ORDER_REFUND].includes(row.kind) ? '2' : '1',
    oriSalesNo: row.returnOf || undefined,
    payStatus: row.completed ? '1' : '0',
    salesdepartId: (row.tillCode?.startsWith(OTHER_SHOP.shopCode) ? OTHER_SHOP : SHOP).officeId,
    cycleId: row.cycleId ?? '',
    externalSaleNo: info.issuedFrom ?? '',
    salesChannelId: CHANNELS[row.kind] ?? (Number(info.exchangeDepositType) > 0 ? 'DEPOSIT' : ''),
    isSendHomeFlag: info.sendHomeFlag ? 'Y' : 'N',
    sendTiemTotal: timeText(info.sentDate ?? row.salesDate, senderWithTime(info)),
    sendHomeFlag: info.sendHomeFlag ?? false,
    freightPrice: info.freightPrice ?? 0,
    freightDiscount: info.freightDiscount ?? 0,
    memberId: row.memberId,
    memberNo: row.memberNo ?? '',
    msName: row.memberName ?? '',
    msMobile: row.memberMobile ?? '',
    remainPointAmount: row.memberPoints ?? 0,
    guideId: info.guideId ?? null,
    guideNo: row.guideNo ?? null,
    guideName: row.guideName ?? null,
    cashierId: row.cashierId,
    cashierNo: row.cashierNo ?? '',
    cashierName: row.cashierName ?? '',
    realPay: info.realPay,
    receivedMoney: info.receivedMoney ?? info.realPay,
    returnChange: info.returnChange ?? 0,
    gainsLoss: info.gainsLoss ?? 0,
    duePay: info.duePay ?? info.realPay,
    discount: info.discount ?? 0,
    remarks: info.remarks ?? '',
    receivePersonName: linkPerson,
    receivePersonMoblie: linkTele,
    wholeAdress,
    exField18: kindOfPayment(row, info),
    exField19: row.selfPaidAt ? '1' : undefined,
    msAcctBookGoodsMoney: info.msAcctBookGoodsMoney ?? 0,
  };
}

/** Kinds whose records tell all that their receipts show. */
export const REPRINTABLE = ['sales', 'deposit', 'partDeposit', 'phone', RETURN];

const selecting = (columns: string) => `
  select ${columns}, operator.no as cashierNo, operator.name as cashierName,
    member.no as memberNo, member.name as memberName, member.mobile as memberMobile, member.points as memberPoints,
    guide.no as guideNo, guide.name as guideName,
    (select paidAt from selfPayment where selfPayment.salesNo = sale.salesNo) as selfPaidAt,
    (select id from shiftCycle
     where machineId = sale.tillCode and shiftCycle.cashierId = sale.cashierId and beginTime <= salesDate
       and (endTime = '' or endTime >= salesDate) limit 1) as cycleId
  from sale
  left join operator on operator.id = sale.cashierId
  left join member on member.id = sale.memberId
  left join operator as guide on guide.id = json_extract(infoJson, '$.guideId')`;

/** With the people of the sale, and the shift in which it was made. */
export const withPeople = selecting('sale.*');

/** The same for a list, which shows nothing of what was sold: that is most of a document. */
export const headersWithPeople = selecting(
  'salesNo, kind, tillCode, sale.cashierId, memberId, salesDate, completed, returnOf, infoJson',
);

/** What has a slip of its own kind is no sale of the cashier's. */
const NO_SALES = `${BILL_KINDS}, '${[
  SERVICE_REFUND,
  DEDUCTION,
  GOODS_EXCHANGE,
  'supermember',
  MEMBERSHIP_REFUND,
  // What points have bought, brought back and paid out.
  'pointExchange',
  'pointReturn',
  'pointWithdraw',
].join("', '")}'`;

/** The last sale that the till completed. */
export function lastPrintData(db: Db, tillCode: string): LastPrintData | null {
  const row = first<StoredRow>(
    db,
    `${withPeople} where tillCode = ? and completed = 1 and kind not in (${NO_SALES})
     order by salesDate desc, sale.rowid desc limit 1`,
    tillCode,
  );
  if (!row) return null;
  return {
    networkFlag: REPRINTABLE.includes(row.kind),
    goodssales: headerOf(row),
    goodssalesDetail: JSON.parse(row.linesJson),
    msMember: row.memberId ? memberById(db, row.memberId) : {},
  };
}

const PAY_LINE = 'payWay, payMoney, payName, info1, info4, exField1, payLine.openCardOfficeName';

export const payLinesOfSale = (db: Db, salesNo: string): GoodsSalesPay[] =>
  all<GoodsSalesPay>(db, `select ${PAY_LINE} from payLine where salesNo = ? order by rowid`, salesNo);

/** What paid by each way, without change that went to a member's card. */
export const paidAmounts = (db: Db, salesNo: string): PaidAmount[] =>
  all<PaidAmount>(
    db,
    `select payWay, payName, sum(payMoney) as payMoney from payLine
     where salesNo = ? and info1 <> 'recharge' group by payWay, payName order by min(rowid)`,
    salesNo,
  );

/** For a member's money each line says what he had paid in, what was given to him, and what he has now. */
export const unfinishedPayLines = (db: Db, salesNo: string): UnfinishedPayLine[] =>
  all<UnfinishedPayLine>(
    db,
    `select ${PAY_LINE}, payId as id, tradeId as info2, salesDate as createDate,
       cast(completed as text) as payStatus,
       cast(ownMoney as text) as exField3,
       cast(iif(payWay = 'memberpay', payMoney - ownMoney, 0) as text) as exField4,
       coalesce(memberBook.balance, member.balance, 0) as balance,
       coalesce(memberBook.giftBalance, member.exchangeBalance, 0) as giftBalance
     from payLine join sale using (salesNo)
     left join memberBook on memberBook.id = info4
     left join member on member.id = sale.memberId
     where salesNo = ? order by payLine.rowid`,
    salesNo,
  );

export const giftCardsOfSale = (db: Db, salesNo: string) =>
  all<{ cardNo: string; realTimeBalance: number }>(
    db,
    `select info4 as cardNo, cardBalance as realTimeBalance
     from payLine where salesNo = ? and cardBalance is not null order by rowid`,
    salesNo,
  );

export const countSales = (db: Db, salesNo: string): number =>
  first<{ sales: number }>(db, 'select count(*) as sales from sale where salesNo = ?', salesNo)!.sales;

/** What a member earned by a sale, and what he has now. */
export function pointsAfter(db: Db, salesNo: string, memberId: string) {
  const sale = first<{ points: number }>(db, 'select points from sale where salesNo = ?', salesNo);
  return {
    curPoint: sale?.points ?? 0,
    remainPointTotal: memberById(db, memberId).remainPointAmount ?? 0,
  };
}
