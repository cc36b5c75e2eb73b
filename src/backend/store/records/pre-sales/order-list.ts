/** Orders and their refunds as lists show them, and each with its goods and payments. */
import dayjs from 'dayjs';
import type { PreSalesOrder, PreSalesOrderDetail } from '@/backend/contract/pre-sales-order';
import type { PreSalesOrderCondition } from '@/backend/contract/pre-sales-order-utils';
import type { SentTicket } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { type Db, first } from '../../database';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { memberById, ticketsOfSale } from '../members/members';
import { returnsOf, type SoldRow } from '../returns/returned-sales';
import { rowsOf } from '../sales/sales-list';
import { headerOf, paidAmounts, withPeople } from '../sales/sales-records';
import { activityOf, isOnItsDays } from './activities';
import { orderLines } from './order-lines';
import { isPaidInPart, ORDER, ORDER_REFUND } from './orders';

interface OrderState {
  payMoney: number;
  /**
   * Empty as long as no sale holds the order.
   */
  soldBy: string;
  /** When its sale was made, and whether it is paid. */
  soldAt: string | null;
  /**
   * Null without a sale, otherwise the sale's `completed`.
   */
  isSold: number | null;
  refundedBy: string | null;
}

/**
 * The left joins keep an order that has neither a sale nor a refund. A cancelled refund isn't
 * joined, so its order counts as open again.
 */
function stateOf(db: Db, orderId: string): OrderState {
  const state = first<OrderState>(
    db,
    `select payMoney, soldBy, sold.salesDate as soldAt, sold.completed as isSold, refund.salesNo as refundedBy
     from preSalesOrder left join sale as sold on sold.salesNo = soldBy
     left join sale as refund on refund.returnOf = id and refund.cancelled = 0
     where id = ?`,
    orderId,
  );
  // For a document without a row in `preSalesOrder`, which `addOrder` writes; it then counts as
  // neither sold nor refunded.
  return state ?? { payMoney: 0, soldBy: '', soldAt: null, isSold: null, refundedBy: null };
}

/**
 * Missing and empty times give undefined instead of NaN.
 */
const inMilliseconds = (time = '') => (time ? dayjs(time).valueOf() : undefined);

function listed(db: Db, row: SoldRow): PreSalesOrder {
  const { salesNo: id, ...header } = headerOf(row);
  const info = JSON.parse(row.infoJson);
  // A refund outweighs a sale in `salesFlag`: an order that was sold and then refunded is
  // 'CANCEL'. A sale that was made but isn't completed still leaves the order at 'INITAL'.
  const { payMoney, soldBy, isSold, refundedBy } = stateOf(db, id);
  const { salesStartDate, salesEndDate } = activityOf(db, row) ?? {};
  // Only these orders show an advance and what is left to pay: with a `realPay` of 100 and 30
  // paid, `balance` is 70.
  const isGoodsOrder = isPaidInPart(info);
  return {
    ...header,
    id,
    ...(isGoodsOrder && { payMoney, balance: header.realPay - payMoney }),
    salesFlag: refundedBy || row.kind === ORDER_REFUND ? 'CANCEL' : isSold ? 'OK' : 'INITAL',
    salesStartDate: inMilliseconds(salesStartDate),
    salesEndDate: inMilliseconds(salesEndDate),
    memberSalesFlag: row.memberId ? memberById(db, row.memberId).exField31 : '',
    orderSalesId: soldBy || null,
    orderRefundId: refundedBy,
    salesPickType: info.salesPickType ?? null,
    pickType: info.pickType ?? null,
    desShopType: info.desShopType ?? null,
    desShopValue: info.desShopValue ?? null,
    discountMoney: header.discount,
  };
}

/** Days of an order are those on which it was made; of its sale, those on which it was sold or can be. */
function isOnDays(db: Db, row: SoldRow, { dateType, beginTime, endTime }: PreSalesOrderCondition): boolean {
  // In the other case `orderPage` has already given the times to `rowsOf`.
  if (dateType !== '2') return true;
  const { soldAt } = stateOf(db, row.salesNo);
  const { salesStartDate, salesEndDate } = activityOf(db, row) ?? { salesStartDate: '', salesEndDate: '' };
  // A sale that was made counts with its one moment, an order not yet sold with the whole sales
  // period of its activity.
  const [from, to] = soldAt ? [soldAt, soldAt] : [salesStartDate, salesEndDate];
  // True if the two periods overlap: sales from the 1st to the 5th are found by a search from the
  // 4th to the 10th. '~' sorts after digits, spaces and colons, so an end given as a bare day
  // takes in all times of that day.
  return to >= beginTime && (endTime === '' || from <= `${endTime}~`);
}

export function orderPage(
  db: Db,
  tillCode: string,
  condition: PreSalesOrderCondition,
): { preSalesOrders: PreSalesOrder[]; count: number } {
  const { preSalesNo, msCondition, goodsCondition, beginTime, endTime, guideNo } = condition;
  const { activityType, preActivityId, salesFlag, dateType, pageNo, pageSize } = condition;
  // An unknown number is passed on as it is, so the search still has a guide to filter by, while
  // an empty one stays empty.
  const guide = first<{ id: string }>(db, 'select id from operator where no = ?', guideNo);
  // No limit is set here, as the activity, the days and the flag are only checked afterwards, and
  // `count` needs every order that passes.
  const orders = rowsOf(db, {
    kinds: [ORDER, ORDER_REFUND],
    tillCode: condition.showCurrentMachine ? tillCode : '',
    text: preSalesNo,
    member: msCondition,
    goods: goodsCondition,
    guideId: guideNo && (guide?.id ?? guideNo),
    ...(dateType === '2' ? { begin: '', end: '' } : { begin: beginTime, end: endTime }),
    finished: condition.payStatus !== 'false',
    atMost: Number.MAX_SAFE_INTEGER,
  })
    .filter((row) => {
      // An empty `preActivityId` lets every activity of the type through. A document without a
      // known activity has no type to compare.
      const activity = activityOf(db, row);
      return activity?.activityType === activityType && ['', activity.id].includes(preActivityId);
    })
    .filter((row) => isOnDays(db, row, condition))
    .map((row) => listed(db, row))
    .filter((order) => ['', order.salesFlag].includes(salesFlag));
  // Pages count from 0 here, unlike in `pageOf`: page 1 with a size of 20 starts at the 21st
  // order. `count` covers all pages.
  return {
    preSalesOrders: orders.slice(pageNo * pageSize, (pageNo + 1) * pageSize),
    count: orders.length,
  };
}

const isGiftCard = ({ name }: SentTicket) => TICKET_TERMS[name]?.classifyMode === 'giftCoupons';

export function orderDetail(db: Db, id: string): PreSalesOrderDetail {
  // The kinds keep out the numbers of ordinary sales, which are refused as unknown orders.
  const row = first<SoldRow>(
    db,
    `${withPeople} where salesNo = ? and kind in (?, ?)`,
    id,
    ORDER,
    ORDER_REFUND,
  );
  if (!row) throw new Refusal('预售单不存在');
  const order = listed(db, row);
  const { soldBy, isSold } = stateOf(db, id);
  const tickets = soldBy ? ticketsOfSale(db, soldBy) : [];
  // Gift cards are counted apart from the other tickets: of 5 tickets with 2 gift cards,
  // `ticketTotalNumber` is 3. A name without terms counts as an ordinary ticket.
  const giftCouponsCount = tickets.filter(isGiftCard).length;
  // What the cashier screen sells leaves with its customer.
  const isTaken = isPaidInPart(JSON.parse(row.infoJson)) && isSold === 1;
  // `soldBy` has to go along, since `orderLines` uses it to find what was left in the shop with
  // the sale and fetched from there. For goods sold and paid at the cashier screen, the full
  // number then replaces the units found.
  const lines = orderLines(db, { ...row, soldBy }).map((line) =>
    isTaken ? { ...line, pickNumber: line.salesNumber } : line,
  );
  // Refund payments are looked up under the order's refund, or under the document's own number if
  // it is the refund itself.
  return {
    preSalesOrder: {
      ...order,
      useTicketFlag: lines.some(({ ticketFlag }) => ticketFlag),
      salesGoodsFlag: isOnItsDays(db, row) ? '1' : '0',
    },
    preSalesOrderDetail: lines,
    preSalesActivity: activityOf(db, row),
    salesPayAmountList: row.kind === ORDER ? paidAmounts(db, id) : [],
    refundPayAmountList: paidAmounts(db, order.orderRefundId ?? (row.kind === ORDER_REFUND ? id : '')),
    giftCouponsCount,
    ticketTotalNumber: tickets.length - giftCouponsCount,
    goodsSalesPayAmountList: paidAmounts(db, soldBy),
    returnSalesPayAmountList: soldBy
      ? returnsOf(db, soldBy).flatMap(({ salesNo }) => paidAmounts(db, salesNo))
      : [],
  };
}
