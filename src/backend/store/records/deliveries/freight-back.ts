/** A delivery is given up: its goods and coupons are free again, and what was paid for it goes back. */
import type { GoodsSalesPay, UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { FreightRefundInfo } from '@/backend/contract/take-out';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';
import { sum } from '../../money';
import { differ } from '../payments/pay-lines';
import { askAboutRefund } from '../payments/payment-provider';
import { giveFreightTicketsBack } from '../promotions/member-tickets';
import { type MoneyBack, paidBack } from '../returns/money-back';
import { LARGEST_ROUNDING } from '../returns/return-checks';
import { payLinesFor } from '../returns/return-payments';
import { type SoldRow, soldRow } from '../returns/returned-sales';
import { completeWhenPaidBack } from '../returns/returns';
import { FREIGHT_REFUND, payLinesOfSale, unfinishedPayLines } from '../sales/sales-records';
import { addPayLines, insertSale, resultOf } from '../sales/settlement';
import type { SaleRow } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { hasArrived } from './delivered-units';
import { giveUpDelivery } from './deliveries';
import { type BillRow, billRow, freightOf } from './stored-bills';
import { isBill } from './units-on-bills';

export function storedBill(db: Db, billNo: string): BillRow {
  const row = billRow(db, billNo);
  if (!row) throw new Refusal('提取单不存在');
  return row;
}

/** The bill, while its delivery can still be given up. */
export function billOnItsWay(db: Db, billNo: string): BillRow {
  const row = storedBill(db, billNo);
  if (row.cancelled) throw new Refusal('该提取单已取消送货');
  // An unpaid bill is refused here because there is no freight to give back.
  if (!row.completed) throw new Refusal('该提取单的运费尚未支付，请取消提取单');
  if (hasArrived(row)) throw new Refusal('商品已送达，不能取消送货上门');
  return row;
}

function giveUp(db: Db, row: BillRow): void {
  // Coupons used for the freight are given back for either kind of row. Then a bill of its own is
  // cancelled as a whole, while a sale that went home alone stays valid and loses only its
  // delivery.
  giveFreightTicketsBack(db, row.salesNo);
  if (isBill(row)) change(db, 'update sale set cancelled = 1 where salesNo = ?', row.salesNo);
  else giveUpDelivery(db, row);
}

export function giveUpForNothing(db: Db, billNo: string): void {
  db.transaction(() => {
    const row = billOnItsWay(db, billNo);
    // Checked inside the transaction, which takes the write lock at its start, so the bill can't
    // change between this check and giving it up.
    if (freightOf(row).charged > 0) throw new Refusal('该提取单已收取运费，请退还运费');
    giveUp(db, row);
  }).immediate();
}

/** The document with which the freight was paid: the sale itself, where it went home alone. */
const paidWith = (db: Db, row: BillRow): SoldRow =>
  row.salesNo.startsWith('S') ? soldRow(db, row.salesNo.slice(1)) : row;

export function freightPaid(db: Db, billNo: string): GoodsSalesPay[] {
  const row = storedBill(db, billNo);
  const { charged } = freightOf(row);
  // Lines are worked out for the charged freight alone, from the document that took the money. For
  // bill S123 without a row of its own, that is sale 123.
  return charged > 0 ? payLinesFor(db, paidWith(db, row), charged) : [];
}

/**
 * Cancelled refunds are left out, so a refund that was replaced is no longer found and at most the
 * current one counts.
 */
const refundOf = (db: Db, billNo: string) =>
  first<SaleRow>(
    db,
    `select * from sale where kind = '${FREIGHT_REFUND}' and returnOf = ? and cancelled = 0`,
    billNo,
  );

/** How the freight was paid and, with amounts below 0, paid back: for a reprint of the bill. */
export function freightPaidAndBack(db: Db, billNo: string): GoodsSalesPay[] {
  const refund = refundOf(db, billNo);
  return [...freightPaid(db, billNo), ...(refund ? payLinesOfSale(db, refund.salesNo) : [])];
}

export function openRefundLines(db: Db, billNo: string): UnfinishedPayLine[] {
  const refund = refundOf(db, billNo);
  // A completed refund has nothing left to pay back.
  if (!refund || refund.completed) return [];
  return unfinishedPayLines(db, refund.salesNo).map((line) => ({ ...line, salesId: refund.salesNo }));
}

/**
 * The header is left out because refundFreight works out itself which document the money came
 * from.
 */
interface FreightRefund extends Omit<MoneyBack, 'header'> {
  requestId: string;
  refund: FreightRefundInfo;
}

/** A refund that the provider has refused, or never heard of, makes room for another one. */
function takeItsPlace(db: Db, { salesNo, completed }: SaleRow): void {
  // The provider is asked before anything is decided. A refund that went through or is still being
  // processed blocks a new one; otherwise the old document is cancelled, and refundOf passes over
  // it from then on.
  const { trxstatus, payStatus } = askAboutRefund(db, { reqsn: salesNo }, false);
  if (completed || trxstatus === '0000') throw new Refusal('运费已退回顾客，请勿重复退款');
  if (payStatus === '2') throw new Refusal('退款处理中，请先查询退款结果');
  change(db, 'update sale set cancelled = 1 where salesNo = ?', salesNo);
}

export function refundFreight(shop: Shop, sent: FreightRefund): SettlementResult {
  const { requestId, refund, payWay, combinationPay } = sent;
  const { db } = shop;
  return db
    .transaction(() => {
      // A repeated request gets the answer of the first one, so the money goes back once. If that
      // refund has been replaced since, the request is refused.
      const known = first<SaleRow>(db, 'select * from sale where requestId = ?', requestId);
      if (known?.cancelled) throw new Refusal('该退款已作废');
      if (known) return resultOf(db, known);
      const { takeOutId, receivedMoney } = refund;
      const earlier = refundOf(db, takeOutId);
      if (earlier) takeItsPlace(db, earlier);
      // With an earlier refund the delivery is already given up, and billOnItsWay would refuse it.
      // The bill is then only read.
      const bill = earlier ? storedBill(db, takeOutId) : billOnItsWay(db, takeOutId);
      const header = { salesNo: paidWith(db, bill).salesNo, receivedMoney };
      const lines = paidBack(db, { payWay, combinationPay, header });
      // Amounts paid back are below 0, so the sign is turned: lines of -500 and -300 give 800,
      // which must match a receivedMoney of -800. From the freight charged it may differ by less
      // than the largest rounding.
      const out = -sum(lines.map(({ payMoney }) => payMoney));
      if (differ(out, -receivedMoney) || Math.abs(out - freightOf(bill).charged) >= LARGEST_ROUNDING)
        throw new Refusal('退款金额与已付运费不符');
      // No lines and no goods, because this document moves money only. The goods are dealt with by
      // giveUp.
      const saved = insertSale(shop, {
        kind: FREIGHT_REFUND,
        requestId,
        info: { ...refund, memberId: bill.memberId },
        lines: [],
        goodsOut: [],
        payWay,
        combinationPay,
      });
      // This link to the bill is what refundOf searches for. Without it a second request would not
      // notice this refund.
      change(db, 'update sale set returnOf = ? where salesNo = ?', takeOutId, saved.salesNo);
      addPayLines(db, saved.salesNo, lines);
      // Only the first refund gives the delivery up; a replacement finds that done.
      if (!earlier) giveUp(db, bill);
      completeWhenPaidBack(db, saved.salesNo);
      return resultOf(db, saved);
    })
    .immediate();
}
