/*
 * Builds the deals on online orders, phone orders and goods paid at the door, besides one for
 * change that goes onto a card. Apart from that card deal, `open` reads the order from the store
 * and gives null when its status or returned units show that nothing is left to do. Otherwise
 * `press` sends through the `once` of the deal. Some phone orders are first created or fetched by
 * calls to the store, so that there is something to hand over or bring back.
 */
import { toJson } from '@/backend/contract';
import { GOODS, MALL, PHONE_ORDERS } from '@/backend/contract/classes';
import type { O2oOrderDetail } from '@/backend/contract/outside-orders';
import { SHOP } from '@/backend/store/example-shop/address';
import type { Db } from '@/backend/store/sqlite.mjs';
import { book, lineOf, scan, told } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { newRequestId } from '@/services/request-id';
import { type SentOnce, sendOnce } from '@/services/sent-once';
import { deliveredOnce, isOnItsWay } from '@/view/paid-at-door/paid-at-door';
import { fetchOnce, handOutOnce, newHandOut, newPickUp, ways } from '@/view/web-orders/hand-out';
import { handOverOnce } from '@/view/web-orders/hand-over';
import { changeOnce } from '@/view/web-orders/phone-pick-up';
import { mallRefundOnce, phoneRefundOnce } from '@/view/web-orders/refund';
import type { Deal, Shop } from './deal';

const guide = { id: 'op-2001', no: '2001', name: '孙丽' } as Parameters<typeof newHandOut>[1];

/**
 * What is sent is fixed on opening, so every press of the same screen hands the same object to
 * `sendOnce`.
 */
const press =
  <Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent) =>
  async () =>
    (await sendOnce(once, sent)).end;

/**
 * Runs one statement twice, so it must have exactly one question mark. The number of `this` comes
 * first.
 */
const counts = (db: Db, sql: string, ...of: [string, string]): [number, number] => {
  const query = db.prepare(sql).pluck();
  return [query.get(of[0]) as number, query.get(of[1]) as number];
};

/**
 * Asks by the outside number, such as 90010002. The counts below look for the same order as
 * WS0002.
 */
const mallOrder = (no: string): O2oOrderDetail =>
  told(answerTo([MALL, 'queryGoodsSalesDetailByExSalesNO', no, SHOP.officeId]));

const phoneOrder = (no: string): O2oOrderDetail =>
  told(answerTo([PHONE_ORDERS, 'queryGoodsSalesDetailByPhoneSalesNO', no, SHOP.officeId]));

/** One unit of the line at `place` comes back, after `before` others. Null: it has come back already. */
function oneBack(detail: O2oOrderDetail, [place, before]: [number, number]) {
  const { goodssales: order, goodssalesDetail } = detail;
  // `before` is what had come back ahead of the deal. With `before` 1, a line with 1 returned unit
  // still goes through and one with 2 gives null.
  if ((goodssalesDetail[place]!.returnToltalNum ?? 0) > before) return null;
  // All lines go along, with 1 at `place` and 0 elsewhere; the lines of `detail` stay as they
  // were.
  const lines = goodssalesDetail.map((line, at) => ({ ...line, salesReturnNo: at === place ? 1 : 0 }));
  return { order, lines, guideId: guide!.id };
}

/**
 * The amounts fit the order that `paidOrder` makes: 2 units at 39800 are 79600.
 */
const money = { memberId: '', realPay: 79600, receivedMoney: 79600, returnChange: 0, duePay: 79600 };

/** An order by phone for which a phone has paid at once. */
function paidOrder(shop: Shop, salesNo: string): O2oOrderDetail {
  // Opening the deal again must find the order made before, not make and pay another.
  const isThere = shop.read((db) => db.prepare('select 1 from outsideOrder where salesNo = ?').get(salesNo));
  if (!isThere) {
    const lines = [lineOf('1184', 2, 39800)];
    // `salesNo` goes out just as part of the request id. The store numbers the order itself, and
    // its number has to come out the same, because the last line looks the order up by `salesNo`.
    const order = [`r${salesNo}`, toJson(money as never), toJson(lines), toJson([]), toJson([])] as const;
    const sale = told(answerTo([PHONE_ORDERS, 'submitPhonePreSales', ...order, 'wxpay', false, '', '']));
    // The order has to exist before the scan can pay for it, and the payment's `trxid` is then
    // booked under the number that the store gave.
    answerTo(book(sale.salesNo, scan(sale, '130000000000000000').pay().trxid));
  }
  return phoneOrder(salesNo);
}

/** An order by phone that was fetched, and paid in cash. */
function fetchedOrder(): O2oOrderDetail {
  const detail = phoneOrder('DX0001');
  // Set once the order has been fetched, so the pick-up below isn't sent a second time.
  if (detail.goodssales.externalSaleNo) return detail;
  const { goodssales, goodssalesDetail } = detail;
  const { salesNo, realPay } = goodssales;
  // The order's own sum replaces the amounts of `money`. Received and due are equal, so no change
  // is given.
  const info = { ...money, salesNo, realPay, receivedMoney: realPay, duePay: realPay };
  const pickUp = ['r1', toJson(info as never), toJson(goodssalesDetail), toJson([]), toJson([])] as const;
  told(answerTo([PHONE_ORDERS, 'phoneSalesPickUp', ...pickUp, 'cash', false, '', '']));
  // Read again, because `detail` still shows the order as it was before the pick-up.
  return phoneOrder(salesNo);
}

const returnedByPhone = (db: Db, goods: string): number => {
  const returns = db.prepare(`select linesJson from sale where kind = 'return' and returnOf <> ''`).pluck();
  // Searches the raw JSON for the goods' name, so a return counts once however many units it has.
  return (returns.all() as string[]).filter((lines) => lines.includes(goods)).length;
};

export const deals: Record<string, Deal> = {
  'an online order that is stocked up': {
    once: handOutOnce,
    method: 'submitPreSales',
    records: 'queryGoodsSalesDetailByExSalesNO',
    open(_, which) {
      const detail = mallOrder(which === 'this' ? '90010002' : '90010006');
      if (detail.goodssales.salesStatus !== '0') return null;
      return press(handOutOnce, newHandOut(detail, guide, ways.stockUp()));
    },
    booked: (db) => counts(db, 'select count(*) from deposit where documentNo = ?', 'WS0002', 'WS0006'),
  },
  'an online order that was stocked up and is fetched': {
    once: fetchOnce,
    method: 'pickUpGoods',
    records: 'queryGoodsSalesDetailByExSalesNO',
    open(_, which) {
      const { goodssales: order } = mallOrder(which === 'this' ? '90010001' : '90010005');
      // Needs status '2', where the two deals that hand out an order need '0'.
      return order.salesStatus === '2' ? press(fetchOnce, { order, guideId: guide!.id }) : null;
    },
    // `instr(…) = 1` joins a pick to the deposit whose number its line id begins with. `distinct`
    // counts a pick of several lines once.
    booked: (db) =>
      counts(
        db,
        `select count(distinct pickNo) from depositPick join deposit on instr(lineId, depositNo) = 1
         where documentNo = ?`,
        'WS0001',
        'WS0005',
      ),
  },
  'an online order that is fetched at the till': {
    once: handOutOnce,
    method: 'sumbitOTO',
    records: 'queryGoodsSalesDetailByExSalesNO',
    open(_, which) {
      const detail = mallOrder(which === 'this' ? '90010002' : '90010006');
      // The request id is made here, on opening, so a repeated press carries the same one.
      return detail.goodssales.salesStatus === '0'
        ? press(handOutOnce, newPickUp(detail, newRequestId()))
        : null;
    },
    booked: (db) =>
      counts(
        db,
        `select count(*) from outsideOrder where salesNo = ? and salesStatus = '1'`,
        'WS0002',
        'WS0006',
      ),
  },
  'goods of an online order that come back': {
    once: mallRefundOnce,
    method: 'refundO2oSales',
    records: 'queryGoodsSalesDetailByExSalesNO',
    open(_, which) {
      // The first line has one returned unit from the start, hence `before` 1; the second has
      // none.
      const sent = oneBack(mallOrder('90010007'), which === 'this' ? [0, 1] : [1, 0]);
      return sent && press(mallRefundOnce, sent);
    },
    booked(db) {
      const lines = db.prepare(`select linesJson from outsideOrder where salesNo = 'WS0007'`).pluck();
      const [rice, crisps] = JSON.parse(lines.get() as string);
      // Takes off that first unit: 2 returned units of the first line count as 1, and 1 as 0.
      return [rice.returnToltalNum - 1, crisps.returnToltalNum];
    },
  },
  'an order by phone that was paid before': {
    once: handOverOnce,
    method: 'pickUpGoods',
    records: 'queryGoodsSalesDetailByPhoneSalesNO',
    isDoneByWord: true,
    open(shop, which) {
      // DX0004 is made first even when `other` is asked for, so that the next new order can be
      // DX0005.
      const other = paidOrder(shop, 'DX0004');
      const { goodssales: order } = which === 'this' ? other : paidOrder(shop, 'DX0005');
      return order.salesStatus === '0' ? press(handOverOnce, { order }) : null;
    },
    booked: (db) =>
      counts(
        db,
        `select count(*) from outsideOrder where salesNo = ? and salesStatus = '1'`,
        'DX0004',
        'DX0005',
      ),
  },
  'goods of an order by phone that come back': {
    once: phoneRefundOnce,
    method: 'refundO2oSales',
    records: 'queryGoodsSalesDetailByPhoneSalesNO',
    open(_, which) {
      const sent = oneBack(fetchedOrder(), [which === 'this' ? 0 : 1, 0]);
      // The guide that `oneBack` puts in is replaced by null for an order by phone.
      return sent && press(phoneRefundOnce, { ...sent, guideId: null });
    },
    booked: (db) => [returnedByPhone(db, '云朵卷纸10卷'), returnedByPhone(db, '晨溪纯牛奶250ml')],
  },
  'change that goes onto a card': {
    once: changeOnce,
    method: 'rechargeForMember',
    records: 'queryMemberCardLog',
    open(_, which) {
      // The amounts must differ, as `booked` finds the entries by them. No state is asked for
      // here, so `open` gives a press each time.
      const [amount, salesNo] = which === 'this' ? [34500, 'S1'] : [20000, 'S2'];
      const member = { id: 'm80000001', no: '80000001', name: '陈静' };
      return press(changeOnce, {
        money: amount as number,
        member,
        beforeBalance: 0,
        orderNo: '',
        salesNo: salesNo as string,
      });
    },
    booked: (db) =>
      counts(db, `select count(*) from accountLog where operType = '8' and own = ?`, '34500', '20000'),
  },
  'goods that were paid at the door': {
    once: deliveredOnce,
    method: 'updateDeliveryOrder',
    records: 'queryDeliveryOrder',
    isDoneByWord: true,
    open(_, which) {
      const orders = told(answerTo([GOODS, 'queryDeliveryOrder', '', '', 0, 2000])).goodsSalesDeliveryList;
      const order = orders.find(({ salesNo }) => salesNo === (which === 'this' ? 'DF0001' : 'DF0002'))!;
      return isOnItsWay(order) ? press(deliveredOnce, { order, combinationPay: false, ways: 'cash' }) : null;
    },
    // Reads the `completed` mark itself instead of counting rows; a missing row or an empty mark
    // becomes 0.
    booked: (db) =>
      counts(db, 'select completed from sale where salesNo = ?', 'DF0001', 'DF0002').map(
        (each) => each ?? 0,
      ) as [number, number],
  },
};
