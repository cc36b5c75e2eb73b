/** The receipt of a sale as the store has kept it. */

import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import type { SlipType } from '@/printing/content/slip-kinds';
import { paidFor } from '@/services/goods/goods-cost';
import { discountOf } from '@/services/goods/goods-discount';
import { storedPayMap } from '@/view/pay/later/stored-payment';
import { selfPayState } from '@/view/refund/money-back';
import { goodsToPrint } from './goods-to-print';
import { buyer, type Masked, type Slip, unpaidMark } from './slip';

/** How the receipt of a sale is printed again. */
export interface Reprint {
  /** The template for goods that are sent home. */
  delivered: 'sendhome' | 'sales';
  /** Only with a network the receipt says that the goods were left in the shop, and until when. */
  depositNeedsNetwork: boolean;
}

/** A sale as the store has it, with the coupons and gift cards that it gave. */
export interface PrintedSale extends Masked, Omit<LastPrintData, 'networkFlag'> {
  ticketTotalNumber?: number;
  giftCouponsCount?: number;
}

export interface StoredSale extends PrintedSale {
  pays: GoodsSalesPay[];
  guide?: Pick<GuideRecord, 'no' | 'name'> | null;
  /** Until when deposited goods have to be fetched. */
  depositInfo?: string;
  /** False when it prints for the first time. */
  reprint: Reprint | false;
}

export const isReturn = ({ salesType }: GoodsSales): boolean => String(salesType) === '2';

export const isDeposit = ({ salesChannelId }: GoodsSales, reprint: Reprint | false): boolean =>
  salesChannelId === 'DEPOSIT' && (app.netOnline || (reprint && !reprint.depositNeedsNetwork));

/** `more`: what only this kind of receipt prints; it may also replace what all print. By default a sale or a return. */
export function storedReceipt(sale: StoredSale, tplType = template(sale), more = heading(sale)): Slip {
  const { goodssales, goodssalesDetail, msMember, pays, guide, depositInfo, reprint } = sale;
  const isReprint = reprint !== false;
  const { receivedMoney, remarks, freightPrice = 0, freightDiscount = 0 } = goodssales;
  const total = paidFor(goodssales);
  const returnMemberMoney = pays.find((pay) => isChangeToCard(pay, goodssales))?.payMoney ?? 0;
  const noGuide = isReprint ? '---' : '';
  const data: PrintData = {
    ...goodsToPrint(goodssalesDetail),
    ...buyer(msMember, sale.hidden),
    promotion: discountOf(goodssalesDetail),
    dibsPrice: Math.max(0, receivedMoney - total - returnMemberMoney),
    receivedPrice: receivedMoney,
    totalPrice: total - (isReturn(goodssales) ? sumOf(pays, 'in_ticket_pay') : 0),
    gainsLoss: isReturn(goodssales) ? 0 : goodssales.gainsLoss,
    freightPrice,
    freightDiscount,
    wxPromoAmount: channelPromotion(pays),
    salesNo: goodssales.salesNo,
    paytype: paidWays(goodssales, pays),
    shopPayWays: app.shopPayWays,
    user: guide ? numberAndName(guide.no, guide.name, setting('isPrinterGuideName')) : noGuide,
    cashier: numberAndName(goodssales.cashierNo, goodssales.cashierName, setting('isPrinterCashierName')),
    date: goodssales.salesDate,
    isReprint,
    isReturnMemberCard: returnMemberMoney > 0,
    returnMemberMoney,
    depositInfo,
    receivePersonName: goodssales.receivePersonName,
    receivePersonMoblie: goodssales.receivePersonMoblie,
    wholeAdress: goodssales.wholeAdress,
    salesRemarks: remarks,
    printRemarks: remarks,
    remark: isReturn(goodssales) ? remarks : '',
    ticketTotalNumber: sale.ticketTotalNumber,
    giftCouponsCount: sale.giftCouponsCount,
  };
  return { tplType, data: { ...data, ...more } };
}

/** A guide's number, with his name where both are wanted. Empty where there is no guide. */
export const numberAndName = (no: string, name: string, both: boolean) =>
  both && no ? `[${no}]${name}` : no;

function template({ goodssales, reprint }: StoredSale): SlipType {
  if (!reprint) return 'sales';
  if (goodssales.isSendHomeFlag === 'Y' && reprint.delivered === 'sendhome') return 'sendhome';
  if (isReturn(goodssales)) return 'returnsales';
  return setting('reSalesPrint') ? 'reSales' : 'sales';
}

function heading({ goodssales: sale, reprint }: StoredSale): PrintData {
  const kind = (isDeposit(sale, reprint) && '(寄存)') || (sale.salesChannelId === 'PHONE' && '(电销)') || '';
  const waits = selfPayState(sale) === '2' ? unpaidMark : '';
  return {
    title: isReturn(sale) ? '商品退货小票' : setting('printSalesTitle') + kind + waits,
    reprintRemark: reprint && setting('reSalesPrint') ? '******* 重打印小票 *******' : undefined,
    sendHomeTime: sale.isSendHomeFlag === 'Y' ? sale.sendTiemTotal : undefined,
  };
}

const sumOf = (pays: GoodsSalesPay[], payWay: string) =>
  pays.reduce((sum, pay) => (pay.payWay === payWay ? sum + pay.payMoney : sum), 0);

/** The change that the customer had put on his card. */
const isChangeToCard = ({ info1 }: GoodsSalesPay, { returnChange }: GoodsSales) =>
  info1 === 'recharge' && returnChange !== 0;

/** What went back to the customer reads below zero. */
export function paidWays(sale: GoodsSales, pays: GoodsSalesPay[]): PrintedWays {
  const paid = storedPayMap(pays, Math.abs(sale.returnChange));
  if (!isReturn(sale)) return paid;
  return Object.fromEntries(
    Object.entries(paid).map(([way, money]) => [
      way,
      Array.isArray(money) ? money.map((part) => ({ ...part, useMoney: -part.useMoney })) : -money,
    ]),
  );
}

/** What the channels of online payments gave off, in fen: "id|scope|amount", between commas. */
function channelPromotion(pays: GoodsSalesPay[]): number | undefined {
  const amounts = pays
    .filter(({ payWay }) => /wxpay|wyeth/.test(payWay))
    .flatMap(({ exField1 }) => (exField1 || '').split(','))
    .flatMap((promotion) => promotion.split('|')[2] || []);
  return amounts.length > 0 ? amounts.reduce((sum, amount) => sum + Number(amount), 0) : undefined;
}
