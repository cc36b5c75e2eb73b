/** A stored sale that was left unpaid is paid after all. */
import { fromJson } from '@/backend/contract/json-text';
import type { JsonOrEmpty, SalesInfo } from '@/backend/contract/settlement';
import type { GoodsSalesDetail, RepaidSale, StoredSales } from '@/backend/contract/stored-sales';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';
import { FEN } from '../../money';
import { isPaidInPart } from '../pre-sales/orders';
import { completeWhenPaid, type DocumentInfo, replacePayment } from '../sales/settlement';
import { type SaleRow, saleOf } from '../sales/stored-documents';
import { openShift } from '../shop/shift-cycles';
import type { Shop } from '../shop/shop';
import { differ } from './pay-lines';
import { paidTrade } from './payment-provider';

/** A sale that waits for its payment. */
export function openSale(db: Db, salesNo: string): SaleRow {
  // saleOf finds the sale first; a cancelled or completed one is refused here, so callers get only
  // a row that can still take a payment.
  const sale = saleOf(db, salesNo);
  if (sale.cancelled) throw new Refusal('单据已取消');
  if (sale.completed) throw new Refusal('单据已支付完成');
  return sale;
}

/** Only the till that sold can finish the sale: it alone may know of money. */
export function checkSameTill(db: Db, salesNo: string, tillCode: string): void {
  const sale = first<{ tillCode: string }>(db, 'select tillCode from sale where salesNo = ?', salesNo);
  // A sale number that isn't found has no till code and is refused as well.
  if (sale?.tillCode !== tillCode) throw new Refusal('该单据不是本机销售，请到原收银机上处理');
}

/**
 * A cycle id without a stored shift passes; a stored one must still have status '0', or the sale
 * is refused because that shift's takings have been handed over.
 */
export function checkShift(db: Db, cycleId: string): void {
  const shift = first<{ status: string }>(db, 'select status from shiftCycle where id = ?', cycleId);
  if (shift && shift.status !== '0')
    throw new Refusal('该销售单所属班次的营业款已交接，请取消订单后重新销售');
}

type RepaidDocument = Pick<
  RepaidSale,
  'salesNo' | 'realPay' | 'gainsLoss' | 'receivedMoney' | 'returnChange'
> &
  Partial<SalesInfo>;

export interface SecondPayment {
  /**
   * Kept on the sale as repaidBy, which is how a repeated request is recognised.
   */
  requestId: string;
  sale: RepaidDocument;
  payWay: string;
  combinationPay: boolean;
  /** The phone's part, as the provider has it. */
  tradeId: string;
  payId: string;
  promotions: string;
  /**
   * Matched to the stored lines by position, and only their pay shares are used.
   */
  lines: GoodsSalesDetail[];
}

/** What the provider has taken off by himself, as the till passes it on. */
export const promotionsIn = (parameters: JsonOrEmpty<Record<string, unknown>>): string =>
  parameters ? String(fromJson(parameters).wxPromotionInfo ?? '') : '';

/** What the second payments of sales and of exchanges have in common. */
export function secondPayment(
  ...payment: [...Parameters<StoredSales['repeatSettlementSales']>, ...more: unknown[]]
): SecondPayment {
  // The arguments are taken by position: the fifth, seventh and tenth are skipped, so a shift in
  // the contract's order would silently mix up the values.
  const [requestId, sale, payWay, combinationPay, , tradeId, , payId, parameters, , lines] = payment;
  return {
    requestId,
    payWay,
    combinationPay,
    tradeId,
    payId,
    promotions: promotionsIn(parameters),
    sale: fromJson(sale),
    lines: fromJson(lines),
  };
}

/**
 * Replaces the payment of an open sale in one transaction. A refusal at any step rolls everything
 * back, repaidBy included, so the same request can be sent again.
 */
export function payStoredSale(shop: Shop, payment: SecondPayment): void {
  const { db } = shop;
  const { requestId, sale, payWay, combinationPay, tradeId, payId, promotions } = payment;
  if (!requestId) throw new Refusal('业务请求号为空');
  db.transaction(() => {
    const { salesNo } = sale;
    const known = first<{ repaidBy: string }>(db, 'select repaidBy from sale where salesNo = ?', salesNo);
    // This must come before openSale: a repeat of a request that completed the sale would
    // otherwise be refused as already paid, though it had succeeded.
    if (known?.repaidBy === requestId) return;
    const { infoJson, linesJson } = openSale(db, salesNo);
    const info = withPayment(JSON.parse(infoJson), sale);
    const lines = withShares(JSON.parse(linesJson), payment.lines);
    // The new pay lines must be in place before takePhonePayment, which looks for the unpaid one
    // among them, and completion can be judged only after that.
    replacePayment(db, salesNo, { info, lines, payWay, combinationPay });
    takePhonePayment(db, salesNo, { tradeId, payId, promotions });
    change(
      db,
      'update sale set repaidBy = ?, paidIn = ? where salesNo = ?',
      requestId,
      openShift(shop)?.id ?? '',
      salesNo,
    );
    completeWhenPaid(db, salesNo);
  }).immediate();
}

/** The payment is new, the sale isn't. */
function withPayment(info: DocumentInfo, sale: RepaidDocument): DocumentInfo {
  const { realPay, gainsLoss, receivedMoney, returnChange, returnMemberCard, returnMemberMoney } = sale;
  // The cash rounding may change with the way of paying, but not the amount before it: 9950 with a
  // gainsLoss of -50 still matches a stored 10000 with none. Differences below 100 units pass.
  if (differ(realPay - gainsLoss, info.realPay - (info.gainsLoss ?? 0)))
    throw new Refusal('应收金额与原单据不符');
  const { salesMemberPoint, receivePaymentDefList, freightPayDetailList, offOnlinePayOtherInfoList } = sale;
  // Payment fields that the till leaves out overwrite the stored ones with undefined, so nothing
  // of the earlier attempt stays. Only the remarks fall back to the stored text when empty.
  return {
    ...info,
    realPay,
    gainsLoss,
    receivedMoney,
    returnChange,
    returnMemberCard,
    returnMemberMoney,
    salesMemberPoint,
    receivePaymentDefList,
    freightPayDetailList,
    offOnlinePayOtherInfoList,
    remarks: sale.remarks || info.remarks,
    ...(isPaidInPart(info) && { payMoney: receivedMoney }),
  };
}

/** The sale keeps its lines; only what paid for each is new. */
const withShares = (lines: GoodsSalesDetail[], sent: GoodsSalesDetail[]): GoodsSalesDetail[] =>
  lines.map((line, place) => ({
    ...line,
    goodsSalesPayDetailList: sent[place]?.goodsSalesPayDetailList,
  }));

/** What the phone paid counts only when the provider holds it for this pay line. */
function takePhonePayment(
  db: Db,
  salesNo: string,
  { tradeId, payId, promotions }: Pick<SecondPayment, 'tradeId' | 'payId' | 'promotions'>,
): void {
  const line = first<{ payWay: string; payMoney: number }>(
    db,
    'select payWay, payMoney from payLine where salesNo = ? and paid = 0',
    salesNo,
  );
  // Without an unpaid line there is nothing for the phone to cover, and the trade id isn't looked
  // at.
  if (!line) return;
  const trade = paidTrade(db, salesNo, tradeId);
  // No paid trade under this document and id gives undefined, which is refused here too.
  if (trade?.payId !== payId) throw new Refusal('支付平台没有该笔收款');
  // The provider counts in fen, the pay line in smaller units, hence the factor.
  if (trade.payWay !== line.payWay || differ(trade.amount * FEN, line.payMoney))
    throw new Refusal('该笔收款与单据的支付方式不符');
  change(
    db,
    'update payLine set paid = 1, payId = ?, tradeId = ?, exField1 = ? where salesNo = ? and paid = 0',
    payId,
    tradeId,
    promotions,
    salesNo,
  );
}
