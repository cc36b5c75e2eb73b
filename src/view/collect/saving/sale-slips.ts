/** What prints after a paid sale: the receipt in its copies, and a slip for each coupon that the sale gave. */
import dayjs from 'dayjs';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { SentTicket } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { ask } from '@/core/backend';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/print-data';
import { isShopBag } from '@/services/codes';
import { hiddenMemberNumber } from '@/services/display-filters';
import { channelPromotions } from '@/view/pay/online-booking';
import type { ConfirmedPayment } from '@/view/pay/online-payment';
import type { Sale } from '../sale-state';
import type { SavedSale } from './sale-stage';
import { returnChange } from './sales-order-request';

export interface Slip {
  data: PrintData;
  tplType: string;
}

export function saleSlips(sale: Sale, saved: SavedSale): Slip[] {
  const { isEnterPrinter, printNum } = saved.payment.entered;
  const receipt = { data: receiptData(sale, saved), ...receiptKind(sale, saved) };
  const copies = isEnterPrinter ? Array.from({ length: printNum }, (_, copy) => asCopy(receipt, copy)) : [];
  return [...copies, ...couponSlips(saved)];
}

/** Every copy after the first is marked as a reprint. */
const asCopy = ({ data, tplType, more }: Slip & { more: PrintData }, copy: number): Slip => ({
  tplType,
  data: { ...data, ...more, ...(copy > 0 && { isReprint: true }) },
});

function receiptData(sale: Sale, { document, payment, date, online }: SavedSale): PrintData {
  const { total, freight, freightDiscount, credit, receivedMoney, returnMemberMoney } = payment;
  const { totalGoodsMoney, msAcctBook } = sale;
  const { sendTicketList = [], promotionSendTicketList = [], promotionList, salesNo } = document;
  const member = app.msMember;
  const totalPrice = total + freight - freightDiscount + totalGoodsMoney;
  const payBalance = receivedMoney + totalGoodsMoney;
  return {
    ...goodsToPrint(withGuide(sale)),
    promotionList,
    dibsPrice: Math.max(0, -returnChange(payment) - returnMemberMoney),
    receivedPrice: payBalance,
    payBalance,
    totalPrice,
    refundMoney: totalPrice - payBalance - credit,
    gainsLoss: payment.gainsLoss,
    memberId: member?.id ?? false,
    memberNo: memberNo(),
    memberName: member?.name ?? '----',
    currentMemberPoint: member?.remainPointAmount ?? '----',
    salesNo,
    paytype: payment.paytype,
    shopPayWays: app.shopPayWays,
    title: setting('printSalesTitle'),
    user: (setting('isPrinterGuideName') ? sale.inputStaff : sale.staffNo) ?? '',
    isReturnMemberCard: returnMemberMoney > 0,
    returnMemberMoney,
    date,
    wxPromoAmount: online.confirmed ? promotionsOf(online.confirmed) : 0,
    freightPrice: freight,
    freightDiscount,
    printRemarks: payment.entered.remarks,
    msAcctBookList: msAcctBook.list as PrintData['msAcctBookList'],
    msAcctBookGoodsMoney: totalGoodsMoney,
    ticketTotalNumber: sendTicketList.length + promotionSendTicketList.length,
  };
}

const promotionsOf = (payment: ConfirmedPayment) =>
  channelPromotions(payment).reduce((sum, { amount }) => sum + Number(amount), 0);

function memberNo(): string {
  const member = app.msMember;
  if (!member) return '----';
  return `${hiddenMemberNumber(setting('returnHideModel'), member.mobile ?? '')}(${member.no ?? ''})`;
}

/** The guide of the whole sale stands on each line, unless the lines have their own. */
function withGuide({ salesGoodsList, salesmanId, staffNo, staffName }: Sale): SalesGoodsLine[] {
  if (!salesmanId || setting('shopContainer')) return salesGoodsList;
  const guide = { guideId: salesmanId, guideNo: staffNo, guideName: staffName };
  return salesGoodsList.map((line) => ({ ...line, ...guide }));
}

/** Shopping bags cost nothing in the sale, but print with the price that they have. */
export function goodsToPrint(lines: SalesGoodsLine[]): Pick<PrintData, 'goodsList' | 'gwdTotalPrice'> {
  const bags = setting('posGwdBarcode');
  let gwdTotalPrice = 0;
  const goodsList = lines.map((line) => {
    const { printPrice = 0, salesNumber } = line;
    if (!isShopBag(bags, line.barCode)) return line;
    gwdTotalPrice += printPrice * salesNumber;
    return { ...line, salesPrice: printPrice, dealPrice: printPrice };
  });
  return { goodsList, gwdTotalPrice };
}

/** The template of the kind of sale, and what only this kind prints. */
function receiptKind(
  sale: Sale,
  { type, document, payment }: SavedSale,
): { tplType: string; more: PrintData } {
  const title = setting('printSalesTitle');
  if (type === 'card')
    return { tplType: 'card', more: { cardList: sale.cardGoodsList as unknown as PrintData['cardList'] } };
  if (type === 'service') {
    const serviceList = sale.salesServiceList as unknown as PrintData['serviceList'];
    return { tplType: 'service', more: { serviceList, title: '服务购卡凭证' } };
  }
  if (type === 'preSales') {
    const goods = sale.collect_index.preGoodsModel;
    const payMoney = Math.min(payment.receivedMoney, payment.total);
    const more = {
      printName: goods ? '商品预售下单' : '活动提前享下单',
      preSalesActivityType: goods ? 'pre_goods' : 'pre_activity',
      payMoney,
      preBalance: payment.total - payMoney,
    };
    return { tplType: 'presales', more };
  }
  if (type === 'deposit' || type === 'partDeposit')
    return {
      tplType: 'sales',
      more: { title: `${title}(寄存)`, depositInfo: depositInfo(document.salesDate) },
    };
  return { tplType: 'sales', more: {} };
}

function depositInfo(salesDate: string): string | undefined {
  const limit = ask(['com.qom.pos.deposit.DepositSalesUtils', 'queryLimitByOfficeId', shopId()], {
    unreachable: (failure) => console.error(failure),
  });
  if (!limit?.maxTimeLimit) return undefined;
  return `寄存商品请在${dayjs(salesDate).add(limit.maxTimeLimit, 'day').format('YYYY-MM-DD')}前提走`;
}

const shopId = () => app.currentUser?.officeId ?? '';

function couponSlips({ document }: SavedSale): Slip[] {
  const { sendTicketList = [], promotionSendTicketList = [] } = document;
  const ofPromotions = setting('posPrintPromotionTicket') ? promotionSendTicketList : [];
  const printed = [...sendTicketList.filter(({ print }) => print === '1'), ...ofPromotions];
  return printed.map((ticket) => ({ tplType: 'ticket', data: couponData(ticket) }));
}

function couponData({ name, no, money, info, startTime, endTime }: SentTicket): PrintData {
  const days = [startTime, endTime].flatMap((time) => (time ? [time.slice(0, 10)] : []));
  return {
    ...{ title: name, ticketName: name, memberNo: memberNo(), ticketId: no, ticketMoney: money },
    ...{ ticketInfo: info, ticketTime: days.length > 0 ? days.join('~') : undefined },
  };
}
