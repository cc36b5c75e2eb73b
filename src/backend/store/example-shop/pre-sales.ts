import dayjs from 'dayjs';
import type { PreSalesActivityType } from '@/backend/contract/pre-sales-order-utils';
import { change, type Db, first, insert } from '../database';
import { FEN, sum, units } from '../money';
import { takeFromShelf } from '../records/goods/catalogue';
import { payLines } from '../records/payments/pay-lines';
import { refund } from '../records/payments/payment-provider';
import { issueOrder } from '../records/pre-sales/issue';
import { refundOrder } from '../records/pre-sales/order-refund';
import { ORDER } from '../records/pre-sales/orders';
import { pickGoods } from '../records/pre-sales/picks';
import { addPayLines, completeWhenPaid } from '../records/sales/settlement';
import { payLinesOf } from '../records/sales/stored-documents';
import type { Shop } from '../records/shop/shop';
import { addTrades, insertPastDocument, pastDate, pastLine } from './past-document';

/** Its goods are handed out from today on. */
const TODAYS = 'YS03';

interface Activity {
  name: string;
  types: PreSalesActivityType[];
  /** From today: the days on which its orders begin and end, and those on which its goods are handed out. */
  days: [number, number, number, number];
  promotions?: string[];
}

const activities: Record<string, Activity> = {
  YS01: { name: '年货节提前享', types: ['pre_activity'], days: [-7, 14, 15, 30], promotions: ['p01', 'p02'] },
  YS02: { name: '新品奶粉预售', types: ['pre_goods'], days: [-3, 10, 11, 40] },
  YS03: { name: '会员周双重礼', types: ['pre_activity', 'pre_goods'], days: [-1, 6, 0, 21] },
  YS04: { name: '夏日清凉提前享', types: ['pre_activity'], days: [30, 40, 41, 60] },
};

/** Barcode, units, and in yuan what one cost where it wasn't the shelf's price. */
type Ordered = [string, number, number?];

interface Order {
  memberId: string;
  goods: Ordered[];
  /** In yuan, where the goods may be paid in part. */
  advance?: number;
  activity?: string;
  remarks?: string;
  /** A phone was to pay: it has and nobody noticed, it hasn't, or it has. */
  phone?: 'unnoticed' | 'unpaid' | 'paid';
  promotion?: string;
  /** Units fetched of the first goods. */
  picked?: number;
}

const FORMULA = '6999030100016';
const OIL = '6999010300023';
const ROLLS = '6999020100026';
const DETERGENT = '6999020300020';
const TISSUES = '6999020100019';
const APPLES = '1184';

/**
 * Of the first a part is open, the second was dearer when it was paid, and of the third some has been fetched. The last
 * has to wait for its days.
 */
const goodsOrders: Record<string, Order> = {
  YSD0001: { memberId: 'm80000002', advance: 100, remarks: '周末来取', goods: [[FORMULA, 1, 218]] },
  YSD0002: { memberId: 'm80000001', advance: 300, goods: [[OIL, 2, 150]] },
  YSD0003: { memberId: 'm80000001', advance: 76.5, picked: 2, goods: [[ROLLS, 3, 25.5]] },
  YSD0004: {
    memberId: 'm80000002',
    advance: 120,
    goods: [
      [ROLLS, 6, 23.9],
      [DETERGENT, 2, 36.8],
    ],
  },
  YSD0005: { memberId: 'm80000001', advance: 50, phone: 'unnoticed', goods: [[DETERGENT, 2, 39.9]] },
  YSD0006: { memberId: 'm80000002', advance: 100, phone: 'unpaid', goods: [[FORMULA, 1, 218]] },
  YSD0007: { memberId: 'm80000001', activity: 'YS02', advance: 50, goods: [[FORMULA, 1, 218]] },
};

/** Each is another road: issued, fetched, left in the shop, refused, paid after all, paid back. */
const activityOrders: Record<string, Order> = {
  TQX0001: {
    memberId: 'm80000001',
    goods: [
      [TISSUES, 10, 4.5],
      [DETERGENT, 2, 38],
    ],
  },
  TQX0002: { memberId: 'm80000002', picked: 2, goods: [[ROLLS, 5, 23]] },
  TQX0003: {
    memberId: 'm80000001',
    goods: [
      [APPLES, 6, 3.5],
      [TISSUES, 4, 4.5],
    ],
  },
  TQX0004: { memberId: 'm80000010', promotion: 'p05', goods: [[FORMULA, 1, 218]] },
  TQX0005: { memberId: 'm80000008', goods: [[OIL, 1, 120]] },
  TQX0006: { memberId: 'm80000001', activity: 'YS01', goods: [[OIL, 1, 120]] },
  TQX0007: { memberId: 'm80000001', phone: 'unnoticed', goods: [[ROLLS, 2, 23]] },
  TQX0008: { memberId: 'm80000002', phone: 'unpaid', goods: [[ROLLS, 1, 23]] },
  TQX0009: { memberId: 'm80000001', phone: 'paid', goods: [[DETERGENT, 1, 38]] },
};

/** Orders to be issued in one run. Two of them are refused: their promotion is used up. */
const MANY = 60;

const manyOrders = (): [string, Order][] =>
  Array.from({ length: MANY }, (_, place) => {
    const order: Order = { memberId: 'm80000011', goods: [[TISSUES, 1 + (place % 3), 4.5]] };
    return [
      `TQP${String(place + 1).padStart(4, '0')}`,
      place % 40 === 6 ? { ...order, promotion: 'p09' } : order,
    ];
  });

export function addActivities(db: Db): void {
  const at = (day: number, time: string) => dayjs().add(day, 'day').format(`YYYY-MM-DD ${time}`);
  for (const [id, { name, types, days, promotions = [] }] of Object.entries(activities)) {
    const [begins, ends, handedOutFrom, handedOutTo] = days;
    insert(db, 'preSalesActivity', {
      id,
      name,
      activityType: types.join(','),
      startDate: at(begins, '00:00:00'),
      endDate: at(ends, '23:59:59'),
      salesStartDate: at(handedOutFrom, '00:00:00'),
      salesEndDate: at(handedOutTo, '23:59:59'),
    });
    for (const promotionId of promotions) insert(db, 'preSalesPromotion', { activityId: id, promotionId });
  }
}

/**
 * Orders are written for the till that first asks for them, so that it can finish them; with `only`, just the one with
 * this number.
 */
export function fetchOrders(shop: Shop, only?: string): void {
  const { db } = shop;
  const isThere = (id: string) => first(db, 'select salesNo from sale where salesNo = ?', id) !== undefined;
  if (isThere(only ?? 'TQX0001')) return;
  const orders = [...manyOrders(), ...Object.entries({ ...goodsOrders, ...activityOrders }).reverse()];
  db.transaction(() => {
    for (const [id, order] of orders) if ((only ?? id) === id && !isThere(id)) addOrder(shop, id, order);
    if (!only) endRoads({ ...shop, operatorId: CASHIER });
  })();
}

const CASHIER = 'op-1001';

function addOrder({ db, tillCode }: Shop, salesNo: string, order: Order): void {
  const { memberId, goods, advance, activity: id = TODAYS, remarks = '', phone, promotion, picked } = order;
  const lines = goods.map(([barCode, count, yuan], place) => ({
    ...pastLine(db, barCode, count, yuan && units(yuan)),
    id: `${salesNo}-${place + 1}`,
  }));
  const realPay = sum(lines.map(({ totalPrice }) => totalPrice));
  const paid = advance ? units(advance) : realPay;
  const activityType: PreSalesActivityType = advance ? 'pre_goods' : 'pre_activity';
  const salesDate = pastDate(0);
  insertPastDocument(db, {
    salesNo,
    kind: ORDER,
    tillCode,
    cashierId: CASHIER,
    memberId,
    salesDate,
    completed: 0,
    info: {
      memberId,
      realPay,
      receivedMoney: paid,
      ...(advance && { payMoney: paid }),
      remarks,
      guideId: 'op-2001',
      exField11: 'POS',
    },
    lines,
    relations: {
      promotions: JSON.stringify(promotion ? [{ promotionId: promotion }] : []),
      more: [JSON.stringify({ id, activityType })],
    },
  });
  const payWay = phone ? 'wxpay' : 'cash';
  addPayLines(
    db,
    salesNo,
    payLines({ payWay, combinationPay: false, due: paid, change: 0, toMemberCard: 0 }),
  );
  if (phone === 'unnoticed' || phone === 'paid') addTrades(db, salesNo, salesDate, phone === 'paid');
  if (phone !== 'unnoticed' && phone !== 'unpaid') completeWhenPaid(db, salesNo);
  if (!picked) return;
  const [line] = lines;
  pickGoods(db, {
    requestId: salesNo,
    orderId: salesNo,
    lines: [{ ...line!, barcode: '', pickingNumber: picked, depositingNumber: 0 }],
  });
  // These goods left long ago: today's stock stays as it is.
  takeFromShelf(db, line!.goodsId, -picked);
}

/** One order has become a sale whose coupons are used by now; the money of another is on its way back. */
function endRoads(shop: Shop): void {
  const { db } = shop;
  const { salesNo } = issueOrder(shop, 'TQX0004-1', 'TQX0004', () => []);
  change(db, 'update memberTicket set used = 1 where salesNo = ?', salesNo);

  const [line] = payLinesOf(db, 'TQX0009');
  change(db, `update trade set refundCourse = 'hangsThenDone' where tradeId = ?`, line!.tradeId);
  const money = { duePay: -line!.payMoney, realPay: -line!.payMoney, receivedMoney: -line!.payMoney };
  const given = refundOrder(shop, {
    requestId: 'TQX0009-1',
    payWay: 'wxpay',
    combinationPay: false,
    refund: {
      id: 'TQX0009',
      salesNo: 'TQX0009',
      memberId: 'm80000001',
      remarks: '',
      ...money,
      discount: 0,
      gainsLoss: 0,
      returnChange: 0,
    },
  });
  refund(db, {
    payWay: 'wxpay',
    reqsn: given.salesNo,
    salesRefundOrderNo: given.salesNo,
    payId: Object.keys(given.paySeqWay)[0]!,
    salesDate: given.salesDate,
    oldtrxid: line!.tradeId,
    trxamt: line!.payMoney / FEN,
  });
  // Neither may look like what the cashier has just done.
  change(db, 'update sale set salesDate = ? where salesNo in (?, ?)', pastDate(0), salesNo, given.salesNo);
}
