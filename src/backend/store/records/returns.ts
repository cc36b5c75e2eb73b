/** A return is a document of its own: goods come back on the shelf, money and points go back to the customer. */
import type { ReturnHeader, ReturnLine } from '@/backend/contract/returns';
import type { PayWayArgument, SettlementResult } from '@/backend/contract/settlement';
import { Refusal } from '../answer';
import { change, type Db, first } from '../database';
import { YUAN } from '../money';
import { freeBrandCoupons } from './brand-coupons';
import { pointsWorth } from './funds';
import { putIntoBook } from './member-books';
import { addPoints, memberById, putOnMemberCard } from './members';
import { isGoods } from './paid-lines';
import { differ, type PayLine, waysOfPaying } from './pay-lines';
import { askAboutRefund, isRefunded } from './payment-provider';
import { undoPromotions } from './promotion-effects';
import { paidInPart, pointsTakenBack, worthOf } from './return-payments';
import { left, RETURN, returnableSale, type SoldRow, soldLinesLeft, soldRow } from './returned-sales';
import { codesOf } from './security-codes';
import {
  addPayLines,
  insertSale,
  moveGoods,
  payLinesOf,
  promotionsOf,
  resultOf,
  type SaleRow,
} from './settlement';
import type { Shop } from './shop';

export interface ReturnRequest {
  requestId: string;
  header: ReturnHeader;
  lines: ReturnLine[];
  payWay: PayWayArgument;
  combinationPay: boolean;
}

const REVOKED = '退货单已撤销';

/** So much may cash rounding change, and what is paid out may differ from what is due. */
const LARGEST_ROUNDING = YUAN;
const SAME_AMOUNT = YUAN / 10;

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

      const points = header.memberId ? pointsTakenBack(db, returnOf, lines) : 0;
      const saved = insertSale(shop, {
        kind: RETURN,
        requestId: request.requestId,
        info: infoOf(header),
        lines: lines.map((line) => asReturned(line, fromDeposit(line, sold))),
        goodsOut: lines
          .filter(isGoods)
          .map((line) => ({ goodsId: line.goodsId, units: fromDeposit(line, sold) - line.salesReturnNo })),
        payWay: '',
        combinationPay: false,
      });
      change(
        db,
        'update sale set returnOf = ?, points = ? where salesNo = ?',
        ...[returnOf, -points, saved.salesNo],
      );
      addPayLines(
        db,
        saved.salesNo,
        paidBack(request).map((line) => ({ ...line, ownMoney: -ownPart(db, request, line) })),
      );
      moveGoods(db, saved, 1);
      completeWhenPaidBack(db, saved.salesNo);
      return resultOf(db, saved);
    })
    .immediate();
}

/** With all of its goods a sale takes back what it gave, and frees the coupons that it was paid with. */
function undoSale(db: Db, sale: SoldRow): void {
  const { salesNo, infoJson } = sale;
  change(db, `delete from memberTicket where salesNo = ? and usedBy = '' and used = 0`, salesNo);
  change(db, `update memberTicket set usedBy = '', used = 0 where usedBy = ?`, salesNo);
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

function checkUnits(lines: ReturnLine[], sold: ReturnLine[] | null): void {
  if (!lines.some(({ salesReturnNo }) => salesReturnNo > 0)) throw new Refusal('没有可退的商品');
  for (const { id, goodsName, salesReturnNo } of lines) {
    if (!(Number.isInteger(salesReturnNo) && salesReturnNo > 0))
      throw new Refusal(`退货数量不正确：${goodsName}`);
    const line = sold?.find((each) => each.id === id);
    if (sold && !line) throw new Refusal(`不是该销售单的商品：${goodsName}`);
    if (line && salesReturnNo > left(line)) throw new Refusal(`退货数量超过可退数量：${goodsName}`);
  }
  if (new Set(lines.map(({ id }) => id)).size < lines.length && sold) throw new Refusal('退货商品重复');
}

/** All returns of a sale together give back no more than was paid for it, but for what cash rounding adds. */
function checkMoney(db: Db, request: ReturnRequest, sale: SoldRow | null, sold: ReturnLine[]): void {
  const { header, lines } = request;
  const { realPay, receivedMoney, gainsLoss } = header;
  const worth = sale
    ? worthOf(sold, lines)
    : lines.reduce((sum, { dealPrice, salesReturnNo }) => sum + dealPrice * salesReturnNo, 0);
  const due = gainsLoss - realPay;
  if (Math.abs(gainsLoss) >= LARGEST_ROUNDING || due >= worth + 100)
    throw new Refusal('退款金额大于退货商品金额');
  const out = paidBack(request).reduce((total, { payMoney }) => total - payMoney, 0);
  if (differ(out, -receivedMoney) || Math.abs(out + realPay) > SAME_AMOUNT)
    throw new Refusal('各退款方式金额合计与应退金额不符');
  if (sale && due >= moneyLeft(db, sale) + 100) throw new Refusal('退款金额超过销售单的可退金额');
}

/** What was paid for the sale before rounding, without what came back already. */
function moneyLeft(db: Db, { salesNo, infoJson }: SoldRow): number {
  const { realPay, gainsLoss = 0 } = JSON.parse(infoJson);
  const { back } = first<{ back: number }>(
    db,
    `select coalesce(sum(json_extract(infoJson, '$.gainsLoss') - json_extract(infoJson, '$.realPay')), 0) as back
     from sale where returnOf = ? and cancelled = 0`,
    salesNo,
  )!;
  return realPay - gainsLoss - back;
}

/** These can't take money back. */
const CLOSED_WAYS = ['card_pay', 'static_code_pay'];

function paidBack({ header, payWay, combinationPay }: ReturnRequest): PayLine[] {
  const ways = waysOfPaying({ payWay, combinationPay, due: -header.receivedMoney });
  if (ways.some((way) => CLOSED_WAYS.includes(way.payWay) || way.payMoney < 0))
    throw new Refusal('该支付方式不能退款');
  return ways.filter(({ payMoney }) => payMoney > 0).map((way) => ({ ...way, payMoney: -way.payMoney }));
}

/** Of money that goes to a member's card or book, what he had paid in himself. */
function ownPart(
  db: Db,
  { header, payWay, combinationPay }: ReturnRequest,
  { payWay: way, info4, payMoney }: PayLine,
) {
  if (way !== 'memberpay') return 0;
  const entries: MemberPart[] = combinationPay ? JSON.parse(payWay)[way] : [];
  const entry = Array.isArray(entries) ? entries.find(({ id }) => (id ?? '') === info4) : undefined;
  return entry?.realBalance ?? paidInPart(db, header.salesNo ?? '', -payMoney, info4);
}

interface MemberPart {
  id?: string;
  realBalance?: number;
}

interface ReturnRow extends SaleRow {
  returnOf: string;
  points: number;
  linesJson: string;
}

/** With the last amount that went back, card, books and points change, once, and nothing can be revoked any more. */
function completeWhenPaidBack(db: Db, salesNo: string): void {
  const lines = payLinesOf(db, salesNo);
  if (lines.some(({ paid }) => !paid)) return;
  const row = first<ReturnRow>(db, 'select * from sale where salesNo = ?', salesNo)!;
  const { memberId, points } = row;
  for (const { code } of codesOf(JSON.parse(row.infoJson).goodsSalesDetailSecurityList))
    change(db, 'delete from soldCode where code = ?', code);
  if (row.returnOf) endSale(db, soldRow(db, row.returnOf), JSON.parse(row.linesJson));
  for (const { payWay, info4, payMoney, ownMoney } of lines) {
    const [money, own] = [-payMoney, -ownMoney];
    if (payWay === 'memberpay' && !info4) putOnMemberCard(db, memberId, own, money - own);
    else if (payWay === 'memberpay' || payWay === 'membercredit') putIntoBook(db, info4, own, money - own);
    else if (payWay === 'pointpay') addPoints(db, memberId, pointsWorth(money));
  }
  addPoints(db, memberId, points);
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

/** A return that waits for its refund. */
export function openReturn(db: Db, salesNo: string): SaleRow {
  const row = first<SaleRow>(db, `select * from sale where salesNo = ? and kind = '${RETURN}'`, salesNo);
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
    moveGoods(db, row, -1);
    change(db, 'update sale set cancelled = 1 where salesNo = ?', salesNo);
  }).immediate();
}

/** Books what the payment provider gave back; saying it again changes nothing. */
export function bookOnlineRefund(db: Db, salesNo: string, tradeId: string): void {
  db.transaction(() => {
    if (!isRefunded(db, salesNo)) throw new Refusal('支付平台没有该笔退款');
    const booked = change(
      db,
      'update payLine set paid = 1, tradeId = ? where salesNo = ? and paid = 0',
      ...[tradeId, salesNo],
    );
    if (booked > 0) completeWhenPaidBack(db, salesNo);
  }).immediate();
}

/** The points that the last return of a sale, or of a member without one, took back; and those that he had before. */
export function pointsOfReturn(db: Db, returnOf: string, memberId: string) {
  const last = first<{ points: number }>(
    db,
    `select points from sale where kind = '${RETURN}' and returnOf = ? and memberId = ? order by rowid desc limit 1`,
    ...[returnOf, memberId],
  );
  const refundPointAmount = -(last?.points ?? 0);
  const { remainPointAmount = 0 } = memberById(db, memberId);
  return { refundPointAmount, remainPointAmount: remainPointAmount + refundPointAmount };
}
