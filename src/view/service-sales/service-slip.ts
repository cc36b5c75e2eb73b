/** The slip 服务购卡凭证 of a stored sale: as it was just paid, and as the store has kept it. */
import { GOODS } from '@/backend/contract/classes';
import type { ServiceSalesDetailLine } from '@/backend/contract/service-sales';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { storedPayMap } from '@/view/pay/later/stored-payment';
import type { SentDocument } from '@/view/pay/sent-document';
import { onePerClass } from '@/view/slips/goods-to-print';
import { memberOf } from '@/view/slips/print-again';
import { printSlips } from '@/view/slips/print-slips';
import { serviceReceipt, serviceSlip } from '@/view/slips/receipt';
import { buyer, copiesOf, type Slip } from '@/view/slips/slip';
import { numberAndName } from '@/view/slips/stored-receipt';
import { costOf, pricedEach, type ServiceSale } from './service-records';

/**
 * Folds a further line into the first of its class. Prices and numbers add up, while all other
 * fields stay those of the first line; `amount` is the price of the line added last.
 */
const joined = (head: ServiceSalesDetailLine, line: ServiceSalesDetailLine) => ({
  ...head,
  transactionPrice: head.transactionPrice + line.transactionPrice,
  cardNumber: head.cardNumber + line.cardNumber,
  amount: line.transactionPrice,
});

/** Where the shop merges coupons, every line prints as one piece at its whole price, cards too. */
const asOne = (line: ServiceSalesDetailLine): ServiceSalesDetailLine => ({
  ...line,
  price: line.price * line.cardNumber,
  cardNumber: 1,
});

/**
 * Prices are recast before lines are joined, since joined adds them up as they stand. A line of 3
 * cards for 300 goes in as 3 at 100, or as 1 at 300 where coupons are merged.
 */
const printedLines = ({ lines }: ServiceSale) =>
  [
    ...onePerClass(lines.map(setting('isCouponMerge') ? asOne : pricedEach), joined).values(),
  ] as unknown as PrintData['serviceList'];

/**
 * The payment's figures come from the sent document, but its goods lines are emptied, because the
 * services are passed separately. The mobile is hidden whatever the shop's settings say.
 */
export const paidSlip = (detail: ServiceSale, sent: SentDocument): Slip =>
  serviceReceipt(
    { ...sent, lines: [], guide: detail.sale.guideNo ?? '', hidden: hiddenMilldeMobile },
    printedLines(detail),
  );

/** Nothing prints while nobody can tell how it was paid. */
export function printStoredSlip(detail: ServiceSale, isReprint: boolean): void {
  const { sale } = detail;
  // The defaults stand in for undefined only, not for null.
  const { serviceSalesNo: salesNo, guideNo, guideName = '', gainsLoss = 0 } = sale;
  // The pay lines are asked for anew instead of taken from detail.pays, which may date from before
  // the payment.
  const pays = ask([GOODS, 'queryGoodsSalesPay', salesNo], {
    alert: true,
    needData: true,
  });
  if (!pays) return;
  // The other lines were bought with points.
  const lines = detail.lines.filter(({ type }) => type !== 'pointExchange');
  // The change is read from one line, the last that has any, and not summed; the received money
  // below is summed over the lines. Its sign is dropped.
  const change = Math.abs(lines.findLast(({ returnChange }) => returnChange)?.returnChange ?? 0);
  // Change put on the member's card is stored as a pay line marked 'recharge'.
  const toCard = pays.find(({ info1 }) => info1 === 'recharge')?.payMoney ?? 0;
  // dibsPrice is the change handed out in cash: of 5 yuan change with 3 put on the card, 2 remain.
  // gainsLoss carries its own sign, so 9.90 with -0.90 makes a total of 9.
  const data: PrintData = {
    ...serviceSlip(printedLines(detail)),
    ...buyer(memberOf(sale), isReprint ? undefined : hiddenMilldeMobile),
    dibsPrice: change - toCard,
    receivedPrice: lines.reduce((sum, { receivedMoney = 0 }) => sum + receivedMoney, 0),
    totalPrice: costOf(lines) + gainsLoss,
    gainsLoss,
    salesNo,
    paytype: storedPayMap(pays, change) as PrintedWays,
    shopPayWays: app.shopPayWays,
    date: sale.createDate,
    user: guideNo ? numberAndName(guideNo, guideName, setting('isPrinterGuideName')) : '',
    isReturnMemberCard: toCard > 0,
    returnMemberMoney: toCard,
    isReprint,
    printRemarks: sale.remarks,
  };
  // A reprint is a single copy; the first print follows the shop's setting.
  printSlips(copiesOf({ tplType: 'service', data }, isReprint ? 1 : setting('posPrintNum')));
}
