/** What the cashier still reads while the next customer comes: above all the change. */
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { paidAhead, paidFor } from '@/services/goods/goods-cost';
import { fen, type Money } from '@/services/money';
import { phonePart } from '@/view/pay/online/charge';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { keysOf } from '@/view/pay/payable';
import { countedOut, paidBack } from '@/view/pay/payment-figures';
import { selfPayState } from '@/view/refund/money-back';
import { wayName } from '@/view/refund/refund-entries';
import { isReturn } from '@/view/slips/stored-receipt';
import { createSalesPrintData } from '../reprint/last-sale';
import { storedReturn } from '../returns/last-return';
import type { HandedOver, LastOrder } from '../sale-state';
import type { SaleStage } from './sale-stage';

const byHimself = '等待顾客付款';

/**
 * What the cashier reads when the till has no money for the sale yet. Telesales are paid at once only by phone payment.
 */
export function stillOwed({ document: { payment }, request: { type } }: SaleStage): string | undefined {
  if (type === 'phone' && !phonePart(payment)) return '下单成功';
  return keysOf(payment.paytype).includes('self_pay') ? byHimself : undefined;
}

export function lastOrder(stage: SaleStage): LastOrder | HandedOver | null {
  const { document, sale } = stage;
  if (sale.returned?.exchange) return handedOver(stage);
  const { payment, saved } = document;
  const owed = stillOwed(stage);
  return {
    salesDate: saved!.salesDate,
    totalPrice: payment.total + payment.freight - payment.freightDiscount,
    gainsLoss: payment.gainsLoss,
    paidBefore: payment.credit,
    paidBack: refunded(payment),
    receivedMoney: payment.receivedMoney,
    returnMemberMoney: payment.returnMemberMoney,
    msName: payment.member?.name ?? null,
    msMobile: payment.member?.mobile ?? null,
    totalCount: Math.max(0, sale.totals.totalCount),
    owed,
    selfPayNo: owed === byHimself ? saved!.salesNo : undefined,
  };
}

/** Null when the customer gets no money. */
function handedOver({ document: { payment } }: SaleStage): HandedOver | null {
  const change = countedOut(payment);
  return refunded(payment) ?? (change > 0 ? { name: '找零', money: change } : null);
}

function refunded(payment: ReadyPayment): HandedOver | undefined {
  const back = paidBack(payment);
  return back ? refund(back.way, back.money) : undefined;
}

const refund = (way: string, money: Money): HandedOver => ({ name: `退款（${way}）`, money });

/** What went back of an advance that was worth more than the goods. Then no money was received for them. */
function storedRefund(sale: GoodsSales): HandedOver | undefined {
  if (sale.exField18 !== 'preGoodsSales' || sale.receivedMoney > 0) return undefined;
  const answer = answerTo([GOODS, 'queryGoodsSalesPay', sale.salesNo]);
  const pays = (answer.end === 'done' && answer.data) || [];
  const advance = pays.find(({ payWay }) => payWay === 'pre_pay');
  const back = pays.find((pay) => pay !== advance);
  const money = (advance?.payMoney ?? 0) - paidFor(sale);
  return back && money >= fen
    ? refund(wayName(app.shopPayWays, back.payWay, back.payName), money)
    : undefined;
}

/**
 * This till's last sale or return as the store holds it. After a restart, or a save that was never answered, it tells
 * the cashier whether the customer before him has paid, or got his money.
 */
export function lastStoredOrder(): LastOrder | HandedOver | null {
  const last = createSalesPrintData();
  if (!last.networkFlag) return null;
  if (isReturn(last.goodssales)) return storedReturn(last.goodssales);
  const { goodssales, goodssalesDetail, msMember } = last;
  const { receivedMoney } = goodssales;
  const totalPrice = paidFor(goodssales);
  const paidBack = storedRefund(goodssales);
  const isOwed = selfPayState(goodssales) === '2';
  return {
    salesDate: goodssales.salesDate,
    totalPrice,
    owed: isOwed ? byHimself : undefined,
    selfPayNo: isOwed ? goodssales.salesNo : undefined,
    gainsLoss: goodssales.gainsLoss,
    paidBefore: paidBack ? totalPrice + paidBack.money : paidAhead(goodssales),
    paidBack,
    receivedMoney,
    returnMemberMoney: 0,
    msName: msMember.name ?? null,
    msMobile: msMember.mobile ?? null,
    // Discounts and coupons are no pieces, as in the cart.
    totalCount: goodssalesDetail.reduce(
      (count, { dealPrice, salesNumber }) => count + (dealPrice < 0 ? 0 : salesNumber),
      0,
    ),
  };
}
