/** What has come back of earlier sales: for money, or for other goods that nobody has paid yet. */
import { type Db, first, insert } from '../database';
import { findGoods } from '../records/goods/catalogue';
import { creditLine, payLines } from '../records/payments/pay-lines';
import { soldLinesLeft, soldRow } from '../records/returns/returned-sales';
import { EXCHANGE_RETURN, GOODS_EXCHANGE, RETURN } from '../records/sales/sales-records';
import { addPayLines, nextSalesNo } from '../records/sales/settlement';
import { addTrades, insertPastDocument, pastDate, pastLine } from './past-document';

export interface OpenExchange {
  daysAgo: number;
  /** Units of the first goods that came back, and one piece of what was taken instead. */
  units: number;
  taken: string;
  /** The provider has the money. */
  isPaid?: true;
  /** At the shop's second till. */
  elsewhere?: true;
}

const CASHIER = 'op-1001';

interface Document {
  kind: string;
  tillCode: string;
  salesDate: string;
  completed: 0 | 1;
  returnOf?: string;
  /** Below 0 for what came back. */
  money: number;
  credit?: number;
  line: { goodsId: string; salesNumber: number };
}

/**
 * Stores one document with a single line and returns its number. With a price of 50 and a credit
 * of 30, `realPay` is 50 and `receivedMoney` 20. Without a credit both are equal, and
 * `exchangePayMoney` drops out of the JSON. `goodsOut` takes the sign of the line, so returned
 * goods count below 0.
 */
function addDocument(db: Db, { money, credit, line, ...document }: Document): string {
  const salesNo = nextSalesNo(db, document.salesDate);
  insertPastDocument(db, {
    ...document,
    salesNo,
    cashierId: CASHIER,
    memberId: '',
    info: { realPay: money, receivedMoney: money - (credit ?? 0), exchangePayMoney: credit },
    lines: [line],
    relations: { goodsOut: [{ goodsId: line.goodsId, units: line.salesNumber }] },
  });
  return salesNo;
}

/**
 * Takes the first line that still has goods left. Two units at 30 give a `salesNumber` of -2 and a
 * `totalPrice` of -60, but a `salesReturnNo` of 2. Throws when nothing is left of the sale.
 */
function returnedLine(db: Db, salesNo: string, units: number) {
  const [line] = soldLinesLeft(db, soldRow(db, salesNo));
  const money = -line!.dealPrice * units;
  return { ...line!, salesReturnNo: units, salesNumber: -units, totalPrice: money, depositReturnNo: 0 };
}

/**
 * The return takes till and date from the sale itself. `due` is negative, as the cash goes back to
 * the customer.
 */
export function addPastReturn(db: Db, returnOf: string, units: number): void {
  const line = returnedLine(db, returnOf, units);
  const { tillCode, salesDate } = soldRow(db, returnOf);
  const money = line.totalPrice;
  const salesNo = addDocument(db, { kind: RETURN, tillCode, salesDate, completed: 1, returnOf, money, line });
  addPayLines(
    db,
    salesNo,
    payLines({ payWay: 'cash', combinationPay: false, due: money, change: 0, toMemberCard: 0 }),
  );
}

/**
 * One piece for one piece, with no money moving: `realPay` is 0 and no pay lines are written. The
 * goods taken instead hang on the returned line, not on a line of their own.
 */
export function addPastSwap(
  db: Db,
  returnOf: string,
  { daysAgo, taken }: { daysAgo: number; taken: string },
): void {
  const { tillCode, memberId } = soldRow(db, returnOf);
  const salesDate = pastDate(daysAgo, '16:20:00');
  const [goods] = findGoods(db, taken, '');
  const line = returnedLine(db, returnOf, 1);
  const substitute = { newGoodsId: goods!.goodsId, name: goods!.goodsName, barCode: taken, exNum: 1 };
  insertPastDocument(db, {
    salesNo: nextSalesNo(db, salesDate),
    kind: GOODS_EXCHANGE,
    tillCode,
    cashierId: CASHIER,
    salesDate,
    memberId,
    completed: 1,
    returnOf,
    info: { realPay: 0, guideId: 'op-2002' },
    lines: [{ ...line, goodsSalesExchangeDetailList: [substitute] }],
  });
}

/**
 * Leaves an exchange half done: one document for what came back, one for what was taken, and a
 * bill that joins them by their numbers. Both documents stay uncompleted, even where the provider
 * has the money.
 */
export function addOpenExchange(db: Db, returnOf: string, exchange: OpenExchange): void {
  const { daysAgo, units, taken, isPaid, elsewhere } = exchange;
  const code = first<{ code: string }>(db, 'select code from till')?.code ?? '';
  const tillCode = elsewhere ? `${code}2` : code;
  const salesDate = pastDate(daysAgo, '15:40:00');
  const back = returnedLine(db, returnOf, units);
  // Turned positive here, because the returned line's total is below 0.
  const credit = -back.totalPrice;
  const common = { tillCode, salesDate, completed: 0 } as const;
  const refundSalesNo = addDocument(db, {
    ...common,
    kind: EXCHANGE_RETURN,
    returnOf,
    money: -credit,
    line: back,
  });
  const line = pastLine(db, taken, 1);
  const money = line.totalPrice;
  const goodsSalesNo = addDocument(db, { ...common, kind: 'exchange', money, credit, line });
  insert(db, 'exchangeBill', { exchangeNo: `H${goodsSalesNo}`, refundSalesNo, goodsSalesNo });
  // Goods for 50 against a credit of 30 leave 20 for wxpay; the credit line of 30 covers the rest
  // of the price.
  const due = money - credit;
  addPayLines(db, goodsSalesNo, [
    ...payLines({ payWay: 'wxpay', combinationPay: false, due, change: 0, toMemberCard: 0 }),
    creditLine(credit),
  ]);
  // The last argument keeps the trade out of the pay lines: the provider has the money, but the
  // till doesn't know yet.
  if (isPaid) addTrades(db, goodsSalesNo, salesDate, false);
}
