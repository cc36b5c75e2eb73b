/** A return is a document of its own: goods come back on the shelf, money and points go back to the customer. */
import type { ReturnHeader, ReturnLine } from '@/backend/contract/returns';
import type { SettlementResult } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';
import { codesOf } from '../goods/security-codes';
import { logChange } from '../members/account-log';
import { putIntoBook } from '../members/member-books';
import { addPoints, memberById, putOnMemberCard } from '../members/members';
import { pointsWorth } from '../payments/funds';
import { isGoods } from '../payments/paid-lines';
import { FROM_BOOKS } from '../payments/pay-lines';
import { askAboutRefund, isRefunded } from '../payments/payment-provider';
import { ORDER_REFUND, orderRow } from '../pre-sales/orders';
import { freeBrandCoupons } from '../promotions/brand-coupons';
import { giveTicketsBack } from '../promotions/member-tickets';
import { undoPromotions } from '../promotions/promotion-effects';
import { EXCHANGE_RETURN, FREIGHT_REFUND, RETURN } from '../sales/sales-records';
import { addPayLines, insertSale, moveGoods, promotionsOf, resultOf } from '../sales/settlement';
import { payLinesOf, type SaleRow } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { paidBack, type ReturnRequest } from './money-back';
import { takeRebateBack } from './rebates';
import { checkMoney, checkUnits } from './return-checks';
import { pointsTakenBack } from './return-payments';
import {
  checkNotOnItsWay,
  left,
  returnableSale,
  type SoldRow,
  soldLinesLeft,
  soldRow,
} from './returned-sales';

const REVOKED = '退货单已撤销';

export function saveReturn(shop: Shop, request: ReturnRequest): SettlementResult {
  const { db } = shop;
  return db
    .transaction(() => {
      const known = first<SaleRow>(db, 'select * from sale where requestId = ?', request.requestId);
      if (known?.cancelled) throw new Refusal(REVOKED);
      if (known) return resultOf(db, known);
      const { header, lines } = request;
      const { salesNo: returnOf = '' } = header;
      const sale = returnOf ? returnableSale(db, returnOf, shop.tillCode) : null;
      const sold = sale ? soldLinesLeft(db, sale) : [];
      checkUnits(lines, sale && sold);
      checkMoney(db, request, sale, sold);

      const saved = insertReturn(shop, RETURN, request, sold);
      addPayLines(db, saved.salesNo, paidBack(db, request));
      completeWhenPaidBack(db, saved.salesNo);
      return resultOf(db, saved);
    })
    .immediate();
}

/** Goods come back on the shelf. Money, points and gifts follow with `completeWhenPaidBack`. */
export function insertReturn(
  shop: Shop,
  kind: string,
  { requestId, header, lines }: Pick<ReturnRequest, 'requestId' | 'header' | 'lines'>,
  sold: ReturnLine[],
): SaleRow {
  const { db } = shop;
  const { salesNo: returnOf = '', memberId } = header;
  if (returnOf) checkNotOnItsWay(db, returnOf);
  const points = memberId ? pointsTakenBack(db, returnOf, lines) : 0;
  const saved = insertSale(shop, {
    kind,
    requestId,
    info: infoOf(header),
    lines: lines.map((line) => asReturned(line, fromDeposit(line, sold))),
    goodsOut: lines
      .filter(isGoods)
      .map((line) => ({ goodsId: line.goodsId, units: fromDeposit(line, sold) - line.salesReturnNo })),
    payWay: '',
    combinationPay: false,
  });
  change(db, 'update sale set returnOf = ?, points = ? where salesNo = ?', returnOf, -points, saved.salesNo);
  moveGoods(db, saved, 1);
  return saved;
}

/** With all of its goods a sale takes back what it gave, and frees the coupons that it was paid with. */
function undoSale(db: Db, sale: SoldRow): void {
  const { salesNo, infoJson } = sale;
  change(db, `delete from memberTicket where salesNo = ? and usedBy = '' and used = 0`, salesNo);
  giveTicketsBack(db, salesNo);
  freeBrandCoupons(db, salesNo);
  undoPromotions(db, { salesNo, info: JSON.parse(infoJson), relations: promotionsOf(sale) });
}

/** The return's own figures; of the sale before it only the people. */
const infoOf = ({ salesNo: _, ...header }: ReturnHeader) => ({
  ...header,
  sendHomeFlag: false,
  freightPrice: 0,
  freightDiscount: 0,
  memberId: header.memberId ?? '',
  returnChange: 0,
});

/** Units that had never left the shop. Whoever returns the whole line doesn't name them. */
function fromDeposit({ id, salesReturnNo, depositReturnNo }: ReturnLine, sold: ReturnLine[]): number {
  const inShop = sold.find((line) => line.id === id)?.depositPojo?.depositNumber ?? 0;
  return Math.min(inShop, Number(depositReturnNo ?? salesReturnNo));
}

/** Slips and records show units and amounts below 0. */
const asReturned = (line: ReturnLine, depositReturnNo: number) => ({
  ...line,
  depositReturnNo,
  salesNumber: -line.salesReturnNo,
  totalPrice: -Math.round(line.dealPrice * line.salesReturnNo),
});

interface ReturnRow extends SaleRow {
  returnOf: string;
  points: number;
}

/** With the last amount that went back, card, books and points change, once, and nothing can be revoked any more. */
export function completeWhenPaidBack(db: Db, salesNo: string): void {
  const lines = payLinesOf(db, salesNo);
  if (lines.some(({ paid }) => !paid)) return;
  const row = first<ReturnRow>(db, 'select * from sale where salesNo = ?', salesNo)!;
  const { memberId, points } = row;
  for (const { code } of codesOf(JSON.parse(row.infoJson).goodsSalesDetailSecurityList))
    change(db, 'delete from soldCode where code = ?', code);
  if (row.kind === ORDER_REFUND) endOrder(db, row.returnOf);
  else if (row.returnOf && row.kind !== FREIGHT_REFUND)
    endSale(db, soldRow(db, row.returnOf), JSON.parse(row.linesJson));
  for (const { payWay, info4, payMoney, ownMoney } of lines) {
    const [money, own] = [-payMoney, -ownMoney];
    if (payWay === 'memberpay' && !info4) putOnMemberCard(db, memberId, own, money - own);
    else if (payWay === 'memberpay' || payWay === 'membercredit') putIntoBook(db, info4, own, money - own);
    else if (payWay === 'pointpay') addPoints(db, memberId, pointsWorth(money));
    if (FROM_BOOKS.includes(payWay))
      logChange(db, { memberId, bookId: info4, salesNo, operType: 'B', own, gift: money - own });
  }
  addPoints(db, memberId, points);
  takeRebateBack(db, row.returnOf);
  change(db, 'update sale set completed = 1 where salesNo = ?', salesNo);
}

/** With the last piece of its goods every code has come back, also one that nobody has scanned. */
function endSale(db: Db, sale: SoldRow, returned: ReturnLine[]): void {
  const sold = soldLinesLeft(db, sale).filter(isGoods);
  const staying = sold.filter((line) => left(line) > 0).map(({ goodsId }) => goodsId);
  const gone = returned.filter(({ goodsId }) => !staying.includes(goodsId));
  for (const { goodsId } of gone) {
    const codes = sold.find((line) => line.goodsId === goodsId)?.goodsSalesDetailSecurityList ?? [];
    for (const { code } of codesOf({ [goodsId]: codes }))
      change(db, 'delete from soldCode where code = ? and salesNo = ?', code, sale.salesNo);
  }
  if (staying.length === 0) undoSale(db, sale);
}

/** What had paid for an order is free again, and the sale that it had become is none. */
function endOrder(db: Db, orderId: string): void {
  giveTicketsBack(db, orderId);
  freeBrandCoupons(db, orderId);
  change(db, 'delete from soldCode where salesNo = ?', orderId);
  const { soldBy } = orderRow(db, orderId);
  if (!soldBy) return;
  undoSale(db, soldRow(db, soldBy));
  change(db, 'update sale set cancelled = 1 where salesNo = ?', soldBy);
}

/** A return that waits for its refund, or for the new goods of an exchange to be paid. */
export function openReturn(db: Db, salesNo: string): SaleRow {
  const row = first<SaleRow>(
    db,
    'select * from sale where salesNo = ? and kind in (?, ?)',
    salesNo,
    RETURN,
    EXCHANGE_RETURN,
  );
  if (!row) throw new Refusal('退货单不存在');
  if (row.cancelled) throw new Refusal(REVOKED);
  if (row.completed) throw new Refusal('退货单已退款完成');
  return row;
}

/** The customer keeps his goods, and the sale can be returned anew. */
export function cancelReturn(db: Db, salesNo: string): void {
  db.transaction(() => {
    const row = openReturn(db, salesNo);
    if (askAboutRefund(db, { reqsn: salesNo }).trxstatus === '0000')
      throw new Refusal('款项已退回顾客，不能撤销');
    giveGoodsBack(db, row);
  }).immediate();
}

export function giveGoodsBack(db: Db, row: SaleRow): void {
  moveGoods(db, row, -1);
  change(db, 'update sale set cancelled = 1 where salesNo = ?', row.salesNo);
}

/** Books what the payment provider gave back; saying it again changes nothing. */
export function bookOnlineRefund(db: Db, salesNo: string, tradeId: string): void {
  db.transaction(() => {
    if (!isRefunded(db, salesNo)) throw new Refusal('支付平台没有该笔退款');
    const booked = change(
      db,
      'update payLine set paid = 1, tradeId = ? where salesNo = ? and paid = 0',
      tradeId,
      salesNo,
    );
    if (booked > 0) completeWhenPaidBack(db, salesNo);
  }).immediate();
}

/** The points that the last return of a sale, or of a member without one, took back; and those that he had before. */
export function pointsOfReturn(db: Db, returnOf: string, memberId: string) {
  const last = first<{ points: number }>(
    db,
    `select points from sale where kind = '${RETURN}' and returnOf = ? and memberId = ? order by rowid desc limit 1`,
    returnOf,
    memberId,
  );
  const refundPointAmount = -(last?.points ?? 0);
  const { remainPointAmount = 0 } = memberById(db, memberId);
  return { refundPointAmount, remainPointAmount: remainPointAmount + refundPointAmount };
}
