/** The slips of orders: taken, become a sale, fetched, left in the shop. */
import type {
  PreActivityIssueResult,
  PreSalesOrder,
  PreSalesOrderLine,
  PreSalesOrderPick,
} from '@/backend/contract/pre-sales-order';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import type { SentTicket } from '@/backend/contract/settlement';
import { dateTimeNow, momentOf } from '@/core/dates';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import type { PrintData } from '@/printing/content/print-data';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { type PreSaleModel, preSaleModels } from '@/services/goods/pre-sale-models';
import { couponSlips, pickUpSlips } from '@/view/slips/further-slips';
import { fillPickAndDepositNumber, type PickedOrder } from '@/view/slips/picked-and-deposited';
import { memberOf } from '@/view/slips/print-again';
import { printSlips } from '@/view/slips/print-slips';
import { printStoredSale } from '@/view/slips/print-stored-sale';
import { buyer, copiesOf, type Slip } from '@/view/slips/slip';
import {
  isReturn,
  paidWays,
  type Reprint,
  type StoredSale,
  storedReceipt,
} from '@/view/slips/stored-receipt';
import { orderNow, type StoredOrder } from './order-records';
import type { SentHandOut } from './sent-hand-out';

/** An order in the form of a sale, from which its receipt is made. */
export const asSale = ({ id, ...order }: PreSalesOrder): GoodsSales => ({
  ...order,
  id,
  salesNo: id,
  salesDate: momentOf(order.salesDate),
});

/** Where the whole had to be paid, the slip shows missing money as change below 0. */
export function withMissing({ data, tplType }: Slip, due = Number(data.totalPrice ?? 0)): Slip {
  const { receivedPrice, returnMemberMoney } = data;
  const change = Number(receivedPrice ?? 0) - due - Number(returnMemberMoney ?? 0);
  return { tplType, data: { ...data, dibsPrice: change } };
}

const noGuide = ({ guide }: StoredSale) => (guide ? {} : { user: '---' });

/** Of an order that is paid back, what went to the member's card is no change. */
const withCardRefunds = ({ goodssales, pays }: StoredSale): GoodsSalesPay[] =>
  isReturn(goodssales) && !goodssales.returnChange
    ? pays.map((pay) => (pay.info1 === 'recharge' ? { ...pay, info1: '' } : pay))
    : pays;

function orderReceipt({ name, activityType, paidInFull }: PreSaleModel, order: PreSalesOrder) {
  const { realPay, receivedMoney, payMoney = 0, gainsLoss } = order;
  return (stored: StoredSale): Slip => {
    const slip = storedReceipt(stored, 'presales', {
      ...noGuide(stored),
      title: setting('printSalesTitle'),
      printName: `${name}下单`,
      preSalesActivityType: activityType,
      gainsLoss,
      paytype: paidWays(stored.goodssales, withCardRefunds(stored)),
      ...(paidInFull
        ? { payMoney: receivedMoney }
        : { payMoney, preBalance: realPay - payMoney, totalPrice: realPay }),
    });
    // The printed total of a refund lacks what coupons had paid.
    return paidInFull ? withMissing(slip, realPay) : slip;
  };
}

/** `reprint` false: it was paid later, and prints for the first time, in as many copies as the shop wants. */
export const printOrder = (model: PreSaleModel, stored: StoredOrder, reprint: Reprint | false): boolean =>
  printStoredSale(
    {
      goodssales: asSale(stored.order),
      goodssalesDetail: stored.lines,
      msMember: memberOf(stored.order),
      hidden: reprint ? undefined : hiddenMilldeMobile,
      ticketTotalNumber: stored.ticketTotalNumber,
      giftCouponsCount: stored.giftCouponsCount,
    },
    reprint,
    orderReceipt(model, stored.order),
  );

export function printOrderAgain(model: PreSaleModel, stored: StoredOrder): void {
  tellInPassing('正在打印...');
  printOrder(model, stored, { delivered: 'sales', depositNeedsNetwork: false });
}

const isGiftCard = ({ classifyMode }: SentTicket): boolean => classifyMode === 'giftCoupons';

/**
 * The receipt of the sale that an order has become, and the coupons that it gave. `own` stands there too. `fetched`:
 * goods that its customer had before.
 */
function printIssued(
  { name, activityType }: PreSaleModel,
  issued: PreActivityIssueResult,
  copies: number,
  own: PrintData,
  fetched: PickedOrder = {},
): void {
  const { salesInfo, salesGoodsList, salesNo, salesDate, isSendTicket = '' } = issued;
  if (!salesInfo || !salesGoodsList) return;
  const given = [...(issued.sendTicketList ?? []), ...(issued.promotionSendTicketList ?? [])];
  const giftCouponsCount = given.filter(isGiftCard).length;
  const member = memberOf(salesInfo);
  const isPrinted = printStoredSale(
    {
      goodssales: { ...salesInfo, salesNo: salesInfo.id || salesNo, salesDate },
      goodssalesDetail: fillPickAndDepositNumber(fetched, salesGoodsList, issued.depositDetailList ?? []),
      msMember: member,
      ticketTotalNumber: given.length - giftCouponsCount,
      giftCouponsCount,
    },
    false,
    (stored) =>
      withMissing(
        storedReceipt(stored, 'orderpresales', {
          ...noGuide(stored),
          title: setting('printSalesTitle'),
          printName: `${name}出单`,
          preSalesActivityType: activityType,
          payMoney: salesInfo.receivedMoney,
          ...own,
        }),
      ),
    copies,
  );
  if (!isPrinted) return;
  printSlips(couponSlips(issued, buyer(member).memberNo));
  dealMemberTicketSms(salesInfo.memberId, 'sales', isSendTicket, salesNo, salesGoodsList);
}

function depositSlip(issued: PreActivityIssueResult): Slip | null {
  const { depositDetailList = [], printPickDate, salesInfo, salesNo } = issued;
  if (depositDetailList.length === 0 || !salesInfo) return null;
  const { memberNo, memberName } = buyer(memberOf(salesInfo));
  return {
    tplType: 'deposit',
    data: {
      title: '寄存小票',
      goodsNumberList: depositDetailList,
      memberNo,
      memberName,
      salesNo,
      remark: salesInfo.remarks,
      printRemarks: salesInfo.remarks,
      depositInfo: printPickDate ? `寄存商品请在${printPickDate}前提走` : '',
    },
  };
}

/** In a batch coupons aren't counted, nor remarks repeated. */
const inBatch = { ticketTotalNumber: undefined, giftCouponsCount: undefined, printRemarks: undefined };

const fetchedOf = (lines: PreSalesOrderLine[]): PickedOrder => ({
  goodsPickedList: lines.map(({ goodsId, pickNumber }) => ({ goodsId, pickNumber: pickNumber ?? 0 })),
});

/** After the answer to an issue, each slip as the cashier wants it. */
export function printHandedOver(sent: SentHandOut, issued: PreActivityIssueResult): void {
  const { kind, activityType, order, lines, isEnterPrinter, printNum: copies } = sent;
  const model = preSaleModels[activityType];
  if (kind === 'batch') {
    const preSalesId = issued.salesInfo?.externalSaleNo ?? undefined;
    // A batch knows no goods.
    const fetched = () => fetchedOf(orderNow(order)?.preSalesOrderDetail ?? []);
    if (isEnterPrinter) printIssued(model, issued, copies, { preSalesId, ...inBatch }, fetched());
    return;
  }
  if (isEnterPrinter) printIssued(model, issued, copies, { preSalesId: order.id }, fetchedOf(lines));
  const deposit = kind === 'stay' && sent.isEnterPrinterDeposit ? depositSlip(issued) : null;
  if (deposit) printSlips(copiesOf(deposit, sent.printNumDeposit));
}

/** What was fetched now. */
export const printPickUp = ({ activityType, order, printNum }: SentHandOut, pickId: string): void =>
  printSlips(
    pickUpSlips(
      { salesNo: order.id, date: dateTimeNow(), member: memberOf(order) },
      pickId,
      preSaleModels[activityType],
      printNum,
    ),
  );

/** What was fetched before, with the time of that. */
export function printPickUpAgain(model: PreSaleModel, pick: PreSalesOrderPick): void {
  const { id, preSalesId: salesNo, createDate: date } = pick;
  const slips = pickUpSlips({ salesNo, date, member: memberOf(pick) }, id, model, 1);
  printSlips(slips.map(({ data, tplType }) => ({ tplType, data: { ...data, isReprint: true } })));
}
