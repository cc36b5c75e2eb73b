/*
 * Tests the way of goods that are sent home: from a saved sale onto a delivery bill, with its
 * freight paid, covered by coupons or free, and back again by cancelling or refunding. The helpers
 * build the arguments of a call, which a test then gives to `ask` for the answer or to `refusal`
 * for the reason. Most flows first sell, then ask for the sales on offer and their lines, and hand
 * those on to the bill. Money is compared exactly, so the sums in the helpers must fit the two
 * apples of a sale.
 */
import { expect, test } from 'vitest';
import { GOODS, MEMBERS, SEND_HOME, SHIFTS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { DeliveredLine } from '@/backend/contract/send-home';
import type { FreightSalesInfo, SalesInfo } from '@/backend/contract/settlement';
import { asItCame } from '@/core/calls/as-it-came';
import { ask } from '@/core/calls/backend';
import { openSqlite } from './sqlite.mjs';
import { payLines, refusal, sell, twoApples, useStore } from './testing/own-store';

const store = useStore();

/**
 * The Swedish locale writes a date as yyyy-MM-dd, and in local time, whereas `toISOString` would
 * give the day in UTC.
 */
const today = new Date().toLocaleDateString('sv');

/**
 * Money is in ten-thousandths of a yuan: the coupon for 3 yuan below counts as 30000, so this
 * freight is 6 yuan and an apple at 39800 costs 3.98.
 */
const inCity = 60000;
const receiver = {
  linkPerson: '林芳',
  linkTele: '1',
  wholeAdress: '西湖区',
  district: '330106',
  deliveryMode: 'shop',
};
const freight: Partial<SalesInfo> = {
  memberId: 'm80000011',
  sendHomeFlag: true,
  saveSendParams: receiver,
  freightPrice: inCity,
};

/** The sales of this till that can still be delivered. */
const offered = () =>
  ask([SEND_HOME, 'queryGoodsSalesSendHomeList', '', '1001', '', '', today, today, 0, 100])!.goodssales;

/**
 * No answer counts as no lines, so a test can compare lengths and numbers without a check for
 * null.
 */
const linesOf = (sales: GoodsSales[]) =>
  ask([SEND_HOME, 'queryGoodsSalesSendHomeDetailInfo', '', asItCame(sales), today])?.goodsSalesDetail ?? [];

/**
 * The request id is what tells a repeat from a new payment: the same id gets the same bill again,
 * another id is refused once the units are on a bill.
 */
const pay = (requestId: string, sales: GoodsSales[], lines: DeliveredLine[]) => {
  const info = { ...freight, realPay: inCity, receivedMoney: inCity, goodsSalesList: sales };
  return [
    SEND_HOME,
    'settlementFreightSales',
    requestId,
    asItCame(info as FreightSalesInfo),
    asItCame(lines),
    'cash',
    false,
    'false',
  ] as const;
};

/**
 * An address in a district without freight. `receiver` lies in one that costs `inCity`, so
 * exchanging the two decides whether a bill may be free.
 */
const nextDoor = { ...receiver, district: '330102' };

/**
 * Without changes this is a bill to the free district that names no freight. `changes` is spread
 * last, so it can replace the address or add a freight and its coupons.
 */
const forNothing = (changes: object, lines: DeliveredLine[]) => {
  const sales = {
    memberId: 'm80000002',
    saveSendParams: nextDoor,
    coordinationSalesSendFlag: false,
    ...changes,
  };
  return [SEND_HOME, 'newTurnSendHomeBill', asItCame(sales as never), asItCame(lines)] as const;
};

/** A finished sale that is sent home among the sales records. */
const turn = (salesNo: string) => {
  const sale = { salesNo, memberId: 'm80000002', saveSendParams: receiver, coordinationSalesSendFlag: false };
  return [SEND_HOME, 'turnSendHomeBill', asItCame(sale as never), '', 'add'] as const;
};

/**
 * Money that goes back is negative: 2 units give -79600. The request id depends on the units
 * alone, so two returns of equal size in one test would share it.
 */
const takeBack = (salesNo: string, units: number, type: 'PART' | 'FULL') => {
  const money = -39800 * units;
  const header = { salesNo, memberId: 'm80000002', realPay: money, receivedMoney: money, gainsLoss: 0 };
  const lines = twoApples().map((line) => ({ ...line, id: `${salesNo}-1`, salesReturnNo: units }));
  return [
    GOODS,
    'refundSettlementSales',
    `back${units}`,
    asItCame(header as never),
    asItCame(lines as never),
    false,
    'cash',
    type,
    '',
  ] as const;
};

test('units of several sales go onto one bill, once, whether its freight is paid or not', () => {
  for (const requestId of ['a', 'b', 'c']) sell({ requestId });
  // The newest sale comes first, so `last` is that of request "c", and the bill takes the other
  // two.
  const [last, ...others] = offered();
  const lines = linesOf(others);
  expect(lines.map(({ salesNumber }) => salesNumber)).toEqual([2, 2]);

  const bill = ask(pay('r', others, lines))!;
  expect(payLines(bill.salesNo)).toEqual([['cash', inCity]]);
  expect(ask(pay('r', others, lines))!.salesNo).toBe(bill.salesNo);
  expect(refusal(pay('another', others, lines))).toMatch('没有可送货上门的商品');
  const sent = ask([SEND_HOME, 'querySendGoodsOrderInfoByTakeOut', bill.salesNo])!;
  expect(sent).toMatchObject({
    msSendGoodsOrderDef: { receivePersonName: '林芳', deliveryMode: 'shop' },
    goodsSalesDetailList: [{ salesNumber: 2 }, { salesNumber: 2 }],
  });
  expect(ask([SEND_HOME, 'querySendGoodsOrderInfoBySendDefId', sent.msSendGoodsOrderDef.id])).toEqual(sent);
  expect(offered()).toEqual([last]);
  // The last customer's receipt is still his sale's.
  expect(ask([GOODS, 'createLastPrintData', '', ''])?.goodssales.salesNo).toBe(last!.salesNo);

  // A part of a line leaves the rest of it.
  const [line] = linesOf([last!]);
  // One of the line's two units is sent, which must leave a line of one unit on offer.
  const one = [{ ...line!, shopSendNum: 1 }];
  expect(ask(forNothing({ goodsSalesList: [last], coordinationSalesSendFlag: true }, one))).toBeTruthy();
  expect(linesOf([last!]).map(({ salesNumber }) => salesNumber)).toEqual([1]);
});

test('a freight that isn’t that of the address is refused, and stays paid when the goods come back', () => {
  const info = { ...freight, receivedMoney: 79600 + inCity };
  const wrong = { ...info, saveSendParams: { ...receiver, district: '310115' } };
  // The same 60000 is offered for another district, where it isn't the right freight, and a sale
  // that is refused gives undefined here.
  expect(sell({ info: wrong })).toBeUndefined();
  const { salesNo } = sell({ info });
  expect(payLines(salesNo)).toEqual([['cash', 79600 + inCity]]);
  const back = twoApples().map((line) => ({ ...line, id: `${salesNo}-1`, salesReturnNo: 2 }));
  const pays = ask([GOODS, 'queryGoodsSalesPayForRefund', salesNo, asItCame(back as never), 'FULL'])!;
  // Of the 139600 paid in cash only the 79600 for the goods may go back, even when all of them are
  // returned.
  expect(pays.map(({ payMoney }) => payMoney)).toEqual([79600]);
});

/**
 * An entry is either a coupon or a group with its coupons in `ticketList`; both end up in one flat
 * list.
 */
const freightCoupons = () =>
  (ask([MEMBERS, 'queryMsTicket', 'm80000002'])!.freightTicketList ?? []).flatMap(
    (entry) => entry.ticketList ?? [entry],
  );

test('a bill for nothing is one whose freight costs nothing or is covered, by coupons that are gone then', () => {
  sell({ info: { memberId: 'm80000002' } });
  const goodsSalesList = offered();
  // All attempts below use the same sales and lines. This works because a refused attempt puts
  // nothing on a bill, so the last one still finds the units free.
  const convert = (changes: object) => forNothing({ goodsSalesList, ...changes }, linesOf(goodsSalesList));
  const further = { saveSendParams: receiver, freightPrice: inCity };
  expect(refusal(convert({ saveSendParams: receiver }))).toMatch('运费已变化');
  expect(refusal(convert(further))).toMatch('运费尚未支付');

  const smaller = freightCoupons().find(({ name }) => name === '运费抵3元券')!;
  // A coupon for 30000 is claimed to cover 60000, so the store has to compare the claim with the
  // coupon itself.
  const tooMuch = { freightDiscount: inCity, freightTicketsList: [{ ...smaller, useMoney: inCity }] };
  expect(refusal(convert({ ...further, ...tooMuch }))).toMatch('运费券金额与运费不符');
  const [coupon] = freightCoupons().filter(({ moneyMode }) => moneyMode === '-1');
  const covered = { freightDiscount: inCity, freightTicketsList: [{ ...coupon, useMoney: inCity }] };
  expect(ask(convert({ ...further, ...covered }))).toBeTruthy();
  expect(freightCoupons().map(({ id }) => id)).not.toContain(coupon!.id);
});

test('goods are on one delivery only, and what is on its way doesn’t come back', () => {
  const { salesNo } = sell({ info: { memberId: 'm80000002' } });
  const goodsSalesList = offered();
  expect(ask(forNothing({ goodsSalesList }, linesOf(goodsSalesList)))).toBeTruthy();
  expect(refusal(turn(salesNo))).toMatch('请勿重复配送');
  expect(refusal(takeBack(salesNo, 2, 'FULL'))).toMatch('请派送完成或取消后再退货');

  // One of two units comes back before the sale is sent home, so the delivery may hold only the
  // one that is left.
  const another = sell({ requestId: 'another', info: { memberId: 'm80000002' } }).salesNo;
  ask(takeBack(another, 1, 'PART'));
  expect(ask(turn(another))).toBe(true);
  expect(ask([SEND_HOME, 'querySendGoodsOrderInfo', another])).toMatchObject({
    msSendGoodsOrderDef: { receivePersonName: '林芳', deliveryMode: 'shop' },
    goodsSalesDetailList: [{ salesNumber: 1 }],
  });
});

/**
 * `money` is given as a positive sum and turned negative here, as refunds are written.
 */
const giveUp = (requestId: string, takeOutId: string, money: number) => {
  const refund = { takeOutId, realPay: -money, receivedMoney: -money, gainsLoss: 0 };
  return [SEND_HOME, 'refundSettlementSales', requestId, asItCame(refund as never), false, 'cash'] as const;
};

test('a freight stays paid with goods that have arrived, and goes back once for those that nobody brings', () => {
  const coupon = freightCoupons().find(({ name }) => name === '运费抵3元券')!;
  const holdsCoupon = () => freightCoupons().some(({ id }) => id === coupon.id);
  // The coupon covers 30000 of the 60000, so the customer pays 30000 for the freight and 109600
  // with the goods.
  const charged = inCity - 30000;
  const sendHome = (requestId: string) => {
    const covered = { freightDiscount: 30000, freightTicketsList: [{ ...coupon, useMoney: 30000 }] };
    const info = { ...freight, memberId: 'm80000002', ...covered, receivedMoney: 79600 + charged };
    return sell({ requestId, info }).salesNo;
  };
  const given = sendHome('given');
  const bill = `S${given}`;
  expect(refusal([SEND_HOME, 'cancelSendHomeData', given])).toMatch(bill);
  // 120000 is asked back where 30000 was paid. The refusal must leave the freight refundable, as
  // the next call takes the right sum.
  expect(refusal(giveUp('wrong', bill, inCity * 2))).toMatch('退款金额与已付运费不符');
  const refund = ask(giveUp('back', bill, charged))!;
  expect(ask(giveUp('back', bill, charged))!.salesNo).toBe(refund.salesNo);
  expect(refusal(giveUp('again', bill, charged))).toMatch('请勿重复退款');
  expect(holdsCoupon()).toBe(true);
  expect(ask(takeBack(given, 2, 'FULL'))).toBeTruthy();
  const money = () => [given, refund.salesNo].flatMap(payLines).map(([, paid]) => paid);
  // The sale keeps its payment of 109600, and the freight of 30000 goes back under a sales number
  // of its own.
  expect(money()).toEqual([79600 + charged, -charged]);

  // This spends the same coupon a second time, which is possible only because the refund above
  // gave it back.
  const arrived = sendHome('arrived');
  const db = openSqlite(store.databaseFile());
  // Moving the sale to an earlier day, directly in the store's file, makes its delivery count as
  // arrived. From then on the freight stays paid and the coupon stays used.
  db.prepare(`update sale set salesDate = '2026-01-01 10:00:00' where salesNo = ?`).run(arrived);
  db.close();
  expect(refusal(giveUp('late', `S${arrived}`, charged))).toMatch('商品已送达');
  const back = twoApples().map((line) => ({ ...line, id: `${arrived}-1`, salesReturnNo: 2 }));
  const pays = ask([GOODS, 'queryGoodsSalesPayForRefund', arrived, asItCame(back as never), 'FULL'])!;
  expect([pays.map(({ payMoney }) => payMoney), holdsCoupon()]).toEqual([[79600], false]);
});

test('a sale of an earlier day that is sent home today is on its way, not there', () => {
  const salesNo = 'TH0003';
  offered();
  expect(linesOf([{ salesNo } as GoodsSales])).toHaveLength(2);
  expect(ask(turn(salesNo))).toBe(true);
  // Cancelling succeeds although the sale is of an earlier day: the delivery began today, so the
  // goods don't count as delivered.
  expect(ask([SEND_HOME, 'cancelSendHomeData', salesNo])).toBe(true);
});

test('what was left open and is paid after all counts in the shift that takes it', () => {
  const shift = ask([SHIFTS, 'initCurrentGoodsShiftCycle'])!;
  const earlier = {
    takeOutId: 'TQ0001',
    realPay: inCity,
    receivedMoney: inCity,
    gainsLoss: 0,
    returnChange: 0,
  };
  ask([SEND_HOME, 'queryTakeOutList', '1001', 'TQ0001', null, '', '', today, today, 0, 100]);
  ask([
    SEND_HOME,
    'repeatSettlementFreightSales',
    'late',
    asItCame(earlier as never),
    'cash',
    false,
    '',
    '',
    '',
    '',
    asItCame({}),
    '',
  ]);
  // The sum is that of the freight alone, so the late payment must be counted in this shift
  // exactly once.
  expect(ask([SHIFTS, 'collectCycleChargesRefundsNum', shift.id])).toMatchObject({ paymentsSum: inCity });
});

test('a bill holds each unit once, and only units of its own sales', () => {
  for (const requestId of ['a', 'b']) sell({ requestId });
  const [sale, another] = offered();
  const lines = linesOf([sale!]);
  // `more` is added to the sale's own lines: the same lines again would send each unit twice, and
  // those of `another` belong to a sale that the bill doesn't name.
  const convert = (more: DeliveredLine[]) => forNothing({ goodsSalesList: [sale] }, [...lines, ...more]);
  expect(refusal(convert(lines))).toMatch('请重新查询');
  expect(refusal(convert(linesOf([another!])))).toMatch('请重新查询');
  // The accepted case comes last because it uses the units up. `refusal` gives undefined for a
  // call that succeeds.
  expect(refusal(convert([]))).toBeUndefined();
});
