/** The receipt of a document that was just paid, from what was sent for it. */

import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { GoodsAcctBook } from '@/backend/contract/ms-acct-book-utils';
import { app } from '@/core/application';
import { slipTime } from '@/core/dates';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import type { SlipType } from '@/printing/content/slip-kinds';
import { discountOf } from '@/services/goods/goods-discount';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import { fen, type Money } from '@/services/money';
import { channelPromotions } from '@/view/pay/online/online-booking';
import { keysOf } from '@/view/pay/payable';
import { countedOut, refundPayWay } from '@/view/pay/payment-figures';
import type { SentDocument } from '@/view/pay/sent-document';
import { goodsToPrint } from './goods-to-print';
import { fillPickAndDepositNumber, type PickedOrder, type UnitsLeft } from './picked-and-deposited';
import { buyer, type Masked, type Slip, unpaidMark } from './slip';

export interface PaidDocument extends Masked, Pick<SentDocument, 'payment' | 'saved' | 'online'> {
  lines: SalesGoodsLine[];
  /** The guide as slips name him. */
  guide: string;
  /** What came back in an exchange, with the units below zero. */
  returned?: SalesGoodsLine[];
  /** The member's cards that paid for certain goods. */
  goodsCards?: { msAcctBookList: GoodsAcctBook[]; totalGoodsMoney: Money };
}

/** The document with its freight, and what was given for it. */
function figures({ payment, goodsCards }: PaidDocument) {
  const { total, freight, freightDiscount, receivedMoney } = payment;
  const fromCards = goodsCards?.totalGoodsMoney ?? 0;
  return {
    totalPrice: total + freight - freightDiscount + fromCards,
    payBalance: receivedMoney + fromCards,
  };
}

/** `more`: what only this kind of receipt prints; it may also replace what all print. */
export function receipt(paid: PaidDocument, tplType: SlipType, more: PrintData = {}): Slip {
  const { payment, saved, online, lines, returned = [], goodsCards } = paid;
  const { credit, returnMemberMoney, stillDue } = payment;
  const { sendTicketList = [], promotionSendTicketList = [] } = saved ?? {};
  const { totalPrice, payBalance } = figures(paid);
  const change = credit > totalPrice ? 0 : countedOut(payment);
  const promotions = online.confirmed ? channelPromotions(online.confirmed) : [];
  const data: PrintData = {
    ...goodsToPrint([...returned, ...lines]),
    ...buyer(payment.member, paid.hidden),
    promotion: discountOf(lines),
    promotionList: saved?.promotionList,
    dibsPrice: Math.max(0, change),
    receivedPrice: payBalance,
    payBalance,
    totalPrice,
    refundMoney: totalPrice - payBalance - credit,
    gainsLoss: payment.gainsLoss,
    salesNo: saved?.salesNo,
    // Cash would open the drawer, which isn't needed where the returned goods cover the new ones.
    paytype: credit !== 0 && Math.abs(stillDue) < fen ? {} : payment.paytype,
    shopPayWays: app.shopPayWays,
    title: setting('printSalesTitle') + (keysOf(payment.paytype).includes('self_pay') ? unpaidMark : ''),
    user: paid.guide,
    isReturnMemberCard: returnMemberMoney > 0,
    returnMemberMoney,
    date: slipTime(payment.date),
    wxPromoAmount: promotions.reduce((sum, { amount }) => sum + Number(amount), 0),
    freightPrice: payment.freight,
    freightDiscount: payment.freightDiscount,
    printRemarks: payment.entered.remarks,
    msAcctBookList: goodsCards?.msAcctBookList as PrintData['msAcctBookList'],
    msAcctBookGoodsMoney: goodsCards?.totalGoodsMoney ?? 0,
    ticketTotalNumber: sendTicketList.length + promotionSendTicketList.length,
  };
  return { tplType, data: { ...data, ...more } };
}

/** What only the slip of sold services says, at the sale and whenever it prints again. */
export const serviceSlip = (serviceList: PrintData['serviceList']): PrintData => ({
  serviceList,
  title: '服务购卡凭证',
});

export const serviceReceipt = (paid: PaidDocument, serviceList: PrintData['serviceList']): Slip =>
  receipt(paid, 'service', serviceSlip(serviceList));

/** Part of a pre-sale may be paid later. */
export function preSaleReceipt(paid: PaidDocument, { name, activityType }: PreSaleModel): Slip {
  const { totalPrice, payBalance } = figures(paid);
  const payMoney = Math.min(payBalance, totalPrice);
  return receipt(paid, 'presales', {
    printName: `${name}下单`,
    preSalesActivityType: activityType,
    payMoney,
    preBalance: totalPrice - payMoney,
  });
}

/** The order's advance was paid before; the rest is paid now. */
export function releasedOrderReceipt(
  paid: PaidDocument,
  order: PickedOrder & { id: string },
  staying: UnitsLeft[],
): Slip {
  const { goodsList } = goodsToPrint(paid.lines);
  return receipt(paid, 'orderpresales', {
    goodsList: fillPickAndDepositNumber(order, goodsList, staying),
    printName: '商品预售出单',
    preSalesActivityType: 'pre_goods',
    preSalesId: order.id,
    payMoney: paid.payment.credit,
  });
}

/** `earlier` is the document from which goods came back, with its guide. */
export function exchangeReceipt(paid: PaidDocument, earlier: { salesNo: string; guide: string }): Slip {
  const { total, credit, stillDue } = paid.payment;
  return receipt(paid, 'goodsExchange', {
    printName: '商品退换货小票',
    oriSalesNo: earlier.salesNo,
    refundUser: earlier.guide,
    refundAmount: credit,
    salesAmount: total + (paid.goodsCards?.totalGoodsMoney ?? 0),
    exchangeDifference: refundPayWay(paid.payment) ? stillDue : figures(paid).payBalance,
  });
}
