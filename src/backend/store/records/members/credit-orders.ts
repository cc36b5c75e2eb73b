/** Sales that members have taken on credit. Each is an order of its book until returns and repayments have paid it off. */
import type { MsMemberOnlineRecharge, MsMemberRecharge } from '@/backend/contract/account-changes';
import type {
  CreditAcctOrder,
  CreditOrderLine,
  CreditRepaymentFail,
  CreditRepaymentLog,
} from '@/backend/contract/credit-orders';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import { all, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { FEN, YUAN } from '../../money';
import { payLinesOf, saleOf } from '../sales/stored-documents';

/**
 * The rest is never stored: ORDERS derives it from payments, returns and repayments each time.
 */
interface OrderRow {
  id: string;
  salesNo: string;
  bookId: string;
  kind: string;
  rest: number;
}

/** Each payment on credit is an order. Goods that came back aren't owed any more. */
const ORDERS = `
  select payId as id, salesNo, info4 as bookId, kind,
    payMoney
    + (select coalesce(sum(back.payMoney), 0) from payLine as back join sale as returned using (salesNo)
       where returned.returnOf = sale.salesNo and returned.completed = 1
         and back.payWay = 'membercredit' and back.info4 = payLine.info4)
    - (select coalesce(sum(money), 0) from creditRepayment where orderId = payId) as rest
  from payLine join sale using (salesNo)
  where payWay = 'membercredit' and payMoney > 0 and completed = 1 and cancelled = 0`;

/**
 * Returns carry a negative payMoney and are therefore added: 100 on credit, -30 returned and 50
 * repaid leave 20.
 */
export function creditOrders(db: Db, bookId: string): CreditAcctOrder[] {
  // ORDERS ends inside its where clause, so a further condition has to begin with "and".
  return all<OrderRow>(db, `${ORDERS} and info4 = ? order by salesDate`, bookId)
    .filter(({ rest }) => rest >= FEN)
    .map(({ id, salesNo, kind, rest }) => ({ id, salesId: salesNo, orderType: kind, remainderMoney: rest }));
}

/**
 * Lines of goods are handed on as they were stored. Those of a service have other names and hold
 * the price of the whole line, so it is divided: 300 for a cardNumber of 3 gives a dealPrice of
 * 100.
 */
export function creditOrderLines(db: Db, salesNo: string): CreditOrderLine[] {
  const { kind, linesJson } = saleOf(db, salesNo);
  if (kind !== 'service') return JSON.parse(linesJson) as CreditOrderLine[];
  return (JSON.parse(linesJson) as ServiceLine[]).map(
    ({ cardName = '', id = '', transactionPrice, cardNumber }) => ({
      goodsName: cardName,
      barCode: id,
      salesNumber: cardNumber,
      dealPrice: transactionPrice / cardNumber,
    }),
  );
}

/** "3" once the credit of a sale is paid off; null for a sale without credit. */
export function creditStatus(db: Db, salesNo: string): { status: string } | null {
  // A sale may be paid on several credit books, each payment being an order. The status stays "1"
  // while one of them still owes at least a FEN.
  const orders = all<OrderRow>(db, `${ORDERS} and salesNo = ?`, salesNo);
  if (orders.length === 0) return null;
  return { status: orders.some(({ rest }) => rest >= FEN) ? '1' : '3' };
}

/** Refused where the order doesn't owe so much. */
export function repayOrder(db: Db, salesNo: string, change: MsMemberRecharge): void {
  const { acctRepaymentOrderId: orderId = '', id: bookId, rechargeAmount: money, guideId } = change;
  // The book must match as well as the order, so a repayment made to one book can't pay off an
  // order of another.
  const order = first<OrderRow>(db, `${ORDERS} and payId = ? and info4 = ?`, orderId, bookId);
  if (!order) throw new Refusal('赊账单不存在');
  // The FEN of tolerance lets a rest with a rounding remainder be paid in full: with a rest of 20,
  // repaying 20 passes and 20 plus one FEN is refused.
  if (money >= order.rest + FEN)
    throw new Refusal(`还款金额大于剩余可还款金额${(order.rest / YUAN).toFixed(2)}元！`);
  // This row alone lowers the order's rest, since ORDERS subtracts it. The usedCredit of the book
  // isn't touched here.
  insert(db, 'creditRepayment', { salesNo, orderId, money, guideId: guideId ?? '' });
}

/**
 * billId is the document of the repayment, salesId the sale that it pays off. Date and remarks
 * come from accountLog by an inner join, so a repayment appears only once its document is logged.
 * The stored money is positive and shown as negative.
 */
export const repaymentsOf = (db: Db, bookId: string): CreditRepaymentLog[] =>
  all<Omit<CreditRepaymentLog, 'shopName'>>(
    db,
    `select createDate as operDate, repaid.salesNo as billId, -money as money, remarks,
       payLine.salesNo as salesId, name as guideName
     from creditRepayment as repaid join payLine on payId = orderId
     join accountLog on accountLog.salesNo = repaid.salesNo
     left join operator on operator.id = guideId
     where info4 = ? order by createDate desc, repaid.rowid desc`,
    bookId,
  ).map((repayment) => ({ ...repayment, shopName: SHOP.shopName }));

/**
 * The request itself is kept whole in recordJson; the book it is meant for can be found only in
 * there.
 */
interface PaymentRow {
  id: string;
  salesNo: string;
  createDate: string;
  recordJson: string;
}

/** Repayments by phone that nobody has finished. */
export const openRepayments = (db: Db, bookId: string): CreditRepaymentFail[] =>
  all<PaymentRow>(
    db,
    `select * from accountPayment where ended = 0 and json_extract(recordJson, '$.acctBookDefId') = ?
     order by createDate desc`,
    bookId,
  ).map(({ id, salesNo, createDate, recordJson }) => {
    const record: MsMemberOnlineRecharge = JSON.parse(recordJson);
    const { payType, balance, guideId, remarks } = record;
    // The ways of payment are read from the document's pay lines, not from the record, and joined
    // by commas.
    const lines = payLinesOf(db, salesNo);
    return {
      repaymentId: salesNo,
      payId: salesNo,
      onlinePayId: id,
      createDate,
      payType,
      balance,
      payWay: lines.map(({ payWay }) => payWay).join(),
      oriTrxid: null,
      guideId,
      remarks,
      creditOrderId: record.acctRepaymentOrderId!,
      creditOrderBillId: record.acctRepaymentBillId!,
    };
  });
