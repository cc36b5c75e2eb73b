/** The receipt of a paid sale: what every kind of sale prints, and what only its own kind does. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { type ConfirmedPayment, channelPromotions } from '@/view/pay/online-booking';
import { depositNote } from '@/view/slips/deposit-note';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { buyer, type Slip } from '@/view/slips/slip';
import { discountOf } from '../../cart/cart-totals';
import type { Exchange, PreSalesOrder, ReturnedGoods, Sale, SaleGuide } from '../../sale-state';
import type { SavedSale } from '../sale-stage';
import { returnChange } from '../sales-order-request';
import { fillPickAndDepositNumber } from './picked-and-deposited';

/**
 * What the kind adds is spread last, so it can replace common fields such as title or goodsList.
 * It is worked out from the common data, which must therefore be built first.
 */
export function saleReceipt(sale: Sale, saved: SavedSale): Slip {
  const data = everyReceipt(sale, saved);
  const { tplType, more } = ofKind(sale, saved, data);
  return { tplType, data: { ...data, ...more } };
}

/**
 * Taken from the function and not from PrintData: the satisfies there keeps the exact field types,
 * so the kinds below can reckon with totalPrice and payBalance without checking for undefined.
 */
type Receipt = ReturnType<typeof everyReceipt>;

function everyReceipt(sale: Sale, { document, payment, date, online }: SavedSale) {
  const { total, freight, freightDiscount, credit, receivedMoney, returnMemberMoney } = payment;
  const { guide, salesGoodsList } = sale;
  const { msAcctBookList, totalGoodsMoney } = sale.storedValue;
  const { sendTicketList = [], promotionSendTicketList = [], promotionList, salesNo } = document;
  // Goods and freight less its discount, plus the goods money of stored value. That last part is
  // also added to payBalance, so it cancels out in refundMoney.
  const totalPrice = total + freight - freightDiscount + totalGoodsMoney;
  const payBalance = receivedMoney + totalGoodsMoney;
  // A credit above the price gives no change. Otherwise the sign of returnChange is turned and
  // returnMemberMoney comes off: -200000 and 50000 leave 150000. A negative rest is cut to 0
  // below.
  const change = credit > totalPrice ? 0 : -returnChange(payment) - returnMemberMoney;
  // refundMoney keeps its sign: a price of 300000 with 500000 received and no credit gives
  // -200000.
  return {
    ...goodsToPrint([...returnedLines(sale), ...withGuide(sale)]),
    ...buyer(app.msMember),
    promotion: discountOf(salesGoodsList),
    promotionList,
    dibsPrice: Math.max(0, change),
    receivedPrice: payBalance,
    payBalance,
    totalPrice,
    refundMoney: totalPrice - payBalance - credit,
    gainsLoss: payment.gainsLoss,
    salesNo,
    paytype: payment.paytype,
    shopPayWays: app.shopPayWays,
    title: setting('printSalesTitle'),
    user: guideText(guide),
    isReturnMemberCard: returnMemberMoney > 0,
    returnMemberMoney,
    date,
    wxPromoAmount: online.confirmed ? promotionsOf(online.confirmed) : 0,
    freightPrice: freight,
    freightDiscount,
    printRemarks: payment.entered.remarks,
    msAcctBookList: msAcctBookList as PrintData['msAcctBookList'],
    msAcctBookGoodsMoney: totalGoodsMoney,
    ticketTotalNumber: sendTicketList.length + promotionSendTicketList.length,
  } satisfies PrintData;
}

/**
 * The amounts are converted first, since adding texts would join them. No promotions give 0.
 */
const promotionsOf = (payment: ConfirmedPayment) =>
  channelPromotions(payment).reduce((sum, { amount }) => sum + Number(amount), 0);

const guideText = ({ inputStaff, staffNo }: SaleGuide) =>
  setting('isPrinterGuideName') ? inputStaff : staffNo;

/** The guide of the whole sale stands on each line, unless the lines have their own. */
function withGuide({ salesGoodsList, guide: { salesmanId, staffNo, staffName } }: Sale): SalesGoodsLine[] {
  // Lines go out untouched without a guide for the sale or with this setting on; otherwise copies
  // carry the sale's guide over their own.
  if (!salesmanId || setting('shopContainer')) return salesGoodsList;
  const guide = { guideId: salesmanId, guideNo: staffNo, guideName: staffName };
  return salesGoodsList.map((line) => ({ ...line, ...guide }));
}

/** What comes back in an exchange stands before the new goods, with its units below zero. */
const returnedLines = ({ returned }: Sale): SalesGoodsLine[] =>
  (returned?.exchange?.lines ?? []).flatMap((line) =>
    line.salesReturnNo ? [{ ...line, salesNumber: -line.salesReturnNo }] : [],
  );

/** The template of the kind of sale, and what only this kind prints. */
function ofKind(
  sale: Sale,
  { type, document }: SavedSale,
  receipt: Receipt,
): { tplType: string; more: PrintData } {
  // The order of these checks matters. Cards and services go first, then an exchange wins over a
  // released order, and both win over the type, so a deposit within either of them gets no note
  // from here.
  if (type === 'card')
    return { tplType: 'card', more: { cardList: sale.cardGoodsList as unknown as PrintData['cardList'] } };
  if (type === 'service') {
    const serviceList = sale.salesServiceList as unknown as PrintData['serviceList'];
    return { tplType: 'service', more: { serviceList, title: '服务购卡凭证' } };
  }
  if (sale.returned?.exchange)
    return { tplType: 'goodsExchange', more: exchange(sale.returned, sale.returned.exchange, sale, receipt) };
  if (sale.preSalesOrder)
    return { tplType: 'orderpresales', more: releasedOrder(sale.preSalesOrder, sale, receipt) };
  if (type === 'preSales') return { tplType: 'presales', more: preSale(sale, receipt) };
  // Reuses the title of the common data: '春风' becomes '春风(寄存)'.
  if (type === 'deposit' || type === 'partDeposit') {
    const title = `${receipt.title}(寄存)`;
    return { tplType: 'sales', more: { title, depositInfo: depositNote(document.salesDate) } };
  }
  return { tplType: 'sales', more: {} };
}

function preSale({ mode }: Sale, { receivedPrice, totalPrice }: Receipt): PrintData {
  const goods = mode === 'pre_goods';
  // Change must not count as paid. 500000 received for 300000 gives payMoney 300000 and a balance
  // of 0; 100000 received leaves 200000 open.
  const payMoney = Math.min(receivedPrice, totalPrice);
  return {
    printName: goods ? '商品预售下单' : '活动提前享下单',
    preSalesActivityType: goods ? 'pre_goods' : 'pre_activity',
    payMoney,
    preBalance: totalPrice - payMoney,
  };
}

/** The order's advance was paid before; the rest is paid now. */
function releasedOrder(order: PreSalesOrder, { handOver }: Sale, { goodsList }: Receipt): PrintData {
  // This goodsList replaces the common one, with the picked and deposited units filled in on the
  // lines already prepared for print.
  return {
    goodsList: fillPickAndDepositNumber(order, goodsList, handOver.depositList),
    printName: '商品预售出单',
    preSalesActivityType: 'pre_goods',
    preSalesId: order.id,
    payMoney: order.payMoney,
  };
}

function exchange(
  { sale: earlier }: ReturnedGoods,
  { guide }: Exchange,
  { totals: { totalPrice } }: Sale,
  { payBalance }: Receipt,
): PrintData {
  // The whole amount of the earlier sale, taken without its sign; 0 when there is no earlier sale.
  const refundAmount = Math.abs(earlier?.realPay ?? 0);
  const difference = totalPrice - refundAmount;
  // If the new goods cost more, the slip shows what was received; otherwise the difference itself,
  // zero or negative: 100000 against an earlier 300000 prints -200000.
  return {
    printName: '商品退换货小票',
    oriSalesNo: earlier?.salesNo ?? '',
    refundUser: guideText(guide),
    refundAmount,
    salesAmount: totalPrice,
    exchangeDifference: difference > 0 ? payBalance : difference,
  };
}
