/** An exchange is a return and a sale that share a bill: saved, paid and given up together, or not at all. */
import type { ReturnLine } from '@/backend/contract/returns';
import type { SettlementResult } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { type Db, first, insert } from '../../database';
import { FEN } from '../../money';
import { creditLine } from '../payments/pay-lines';
import { payStoredSale, type SecondPayment } from '../payments/second-payment';
import { EXCHANGE_RETURN } from '../sales/sales-records';
import {
  addPayLines,
  bookOnlinePayment,
  cancelDocument,
  type DocumentToSave,
  saveDocument,
} from '../sales/settlement';
import { payLinesOf, saleOf } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { paidBack, type ReturnRequest } from './money-back';
import { checkUnits, checkWorth, LARGEST_ROUNDING, worthWithoutGifts } from './return-checks';
import { takesAll } from './return-payments';
import { returnableSale, type SoldRow, soldLinesLeft } from './returned-sales';
import { completeWhenPaidBack, giveGoodsBack, insertReturn } from './returns';

interface Bill {
  exchangeNo: string;
  /** The sale whose goods came back. */
  oriSalesNo: string;
  refundSalesNo: string;
  goodsSalesNo: string;
}

const BILL = `select exchangeBill.*, returnOf as oriSalesNo from exchangeBill join sale on salesNo = refundSalesNo`;

export function billOf(db: Db, exchangeNo: string): Bill {
  const bill = first<Bill>(db, `${BILL} where exchangeNo = ?`, exchangeNo);
  if (!bill) throw new Refusal('退换货单不存在');
  return bill;
}

const billOfSale = (db: Db, salesNo: string): Bill | undefined =>
  first<Bill>(db, `${BILL} where goodsSalesNo = ?`, salesNo);

/** Neither half of an exchange can be paid or given up alone. */
export function checkNoExchange(db: Db, salesNo: string): void {
  if (first(db, 'select exchangeNo from exchangeBill where ? in (goodsSalesNo, refundSalesNo)', salesNo))
    throw new Refusal('该单据属于退换货，请到退换货记录处理');
}

/** How the part of a credit that the new goods don't use up goes back to the customer. */
type PayOut = Pick<ReturnRequest, 'payWay' | 'combinationPay'>;

export function saveExchange(shop: Shop, document: DocumentToSave): SettlementResult {
  const { db } = shop;
  // The return keeps these as its own.
  const { oriExchangeGoodsSales: _, oriExchangeGoodsSalesDetailList: __, ...info } = document.info;
  return db
    .transaction(() => {
      const isKnown = first(db, 'select salesNo from sale where requestId = ?', document.requestId);
      const refundSalesNo = isKnown ? null : takeBack(shop, document);
      const saved = saveDocument(shop, { ...document, info });
      const { salesNo: goodsSalesNo } = saved;
      if (refundSalesNo)
        insert(db, 'exchangeBill', { exchangeNo: `H${goodsSalesNo}`, refundSalesNo, goodsSalesNo });
      creditGoods(db, goodsSalesNo, document);
      return saved;
    })
    .immediate();
}

/** Gives the number of the return. */
function takeBack(shop: Shop, { requestId, info }: DocumentToSave): string {
  const { db, tillCode } = shop;
  const { oriExchangeGoodsSales: header, oriExchangeGoodsSalesDetailList = [] } = info;
  if (!header?.salesNo) throw new Refusal('没有要退换的销售单');
  const lines = oriExchangeGoodsSalesDetailList
    .map((line) => ({ ...line, salesReturnNo: Number(line.salesReturnNo) }))
    .filter(({ salesReturnNo }) => salesReturnNo !== 0);
  const sale = returnableSale(db, header.salesNo, tillCode);
  const sold = soldLinesLeft(db, sale);
  const credit = info.exchangePayMoney ?? 0;
  checkUnits(lines, sold);
  checkRounding(header.realPay, -credit);
  checkWorth(db, credit - roundedUp(sale, sold, lines), worthWithoutGifts(db, sale, sold, lines), sale);
  // A sale without a member may have got one with the new goods.
  const memberId = header.memberId || info.memberId;
  const back = { requestId: `${requestId}-return`, header: { ...header, memberId }, lines };
  return insertReturn(shop, EXCHANGE_RETURN, back, sold).salesNo;
}

/** With the last of its goods a sale gives back also what cash rounding had added. */
function roundedUp({ infoJson }: SoldRow, sold: ReturnLine[], returned: ReturnLine[]): number {
  const { gainsLoss = 0 } = JSON.parse(infoJson);
  return takesAll(sold, returned) ? Math.max(0, gainsLoss) : 0;
}

/** What is paid out of a credit is rounded, so the return may differ by that much. */
function checkRounding(realPay: number, unrounded: number): void {
  if (Math.abs(realPay - unrounded) >= LARGEST_ROUNDING) throw new Refusal('退换货抵扣金额与退货单不符');
}

/** Once the new goods are paid, the old ones are credited: what they are worth beyond them is paid out. */
function creditGoods(db: Db, goodsSalesNo: string, payOut: PayOut): void {
  const bill = billOfSale(db, goodsSalesNo);
  if (!bill) return;
  const { refundSalesNo, oriSalesNo } = bill;
  const refund = saleOf(db, refundSalesNo);
  if (refund.completed || !saleOf(db, goodsSalesNo).completed) return;
  const used = payLinesOf(db, goodsSalesNo).find(({ payWay }) => payWay === 'exchange_pay')?.payMoney ?? 0;
  const out = -JSON.parse(refund.infoJson).realPay - used;
  if (out <= -FEN) throw new Refusal('退换货抵扣金额与退货单不符');
  const header = { salesNo: oriSalesNo, receivedMoney: -out };
  const goesOut = out >= FEN ? paidBack(db, { ...payOut, header }) : [];
  addPayLines(db, refundSalesNo, [creditLine(-used), ...goesOut]);
  if (payLinesOf(db, refundSalesNo).some(({ paid }) => !paid)) throw new Refusal('该支付方式不能退款');
  completeWhenPaidBack(db, refundSalesNo);
}

/** Books what the payment provider took for a document. In an exchange the old goods are credited with it. */
export function bookPayment(db: Db, salesNo: string, tradeId: string, promotions: string): void {
  db.transaction(() => {
    bookOnlinePayment(db, salesNo, tradeId, promotions);
    creditGoods(db, salesNo, { payWay: '', combinationPay: false });
  }).immediate();
}

export function payStoredExchange(shop: Shop, payment: SecondPayment): void {
  const { db } = shop;
  db.transaction(() => {
    const { salesNo } = payment.sale;
    if (!billOfSale(db, salesNo)) throw new Refusal('退换货单不存在');
    payStoredSale(shop, payment);
    creditGoods(db, salesNo, payment);
  }).immediate();
}

/** The customer keeps his old goods, and the new ones stay in the shop. */
export function cancelExchange(db: Db, exchangeNo: string): void {
  db.transaction(() => {
    const { goodsSalesNo, refundSalesNo } = billOf(db, exchangeNo);
    cancelDocument(db, goodsSalesNo);
    giveGoodsBack(db, saleOf(db, refundSalesNo));
  }).immediate();
}
