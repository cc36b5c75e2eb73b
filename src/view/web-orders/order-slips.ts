/** The paper of orders from outside. */
import { GOODS } from '@/backend/contract/classes';
import type { O2oOrderDetail, O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import type { Courier } from '@/backend/contract/send-home';
import type { SentTicket } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { slipTime } from '@/core/dates';
import { tellInPassing } from '@/core/screen/passing-notice';
import { parameterItem, setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { validity } from '@/printing/content/slip-text';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { discountOf } from '@/services/goods/goods-discount';
import { storedPayMap } from '@/view/pay/later/stored-payment';
import type { SentDocument } from '@/view/pay/sent-document';
import { couponSlips } from '@/view/slips/further-slips';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { keepReceipt } from '@/view/slips/kept-receipt';
import { memberOf } from '@/view/slips/print-again';
import { printSlips } from '@/view/slips/print-slips';
import { receipt } from '@/view/slips/receipt';
import { buyer, copiesOf, type Slip } from '@/view/slips/slip';
import { numberAndName } from '@/view/slips/stored-receipt';
import { receiverOf } from './receiver';

/**
 * Both slips for mall orders carry this as `paytype`, whatever the order itself says about its
 * payment.
 */
const PAID_ONLINE = 'app_pay';

/** Goods and total are those of the whole order: whoever packs it reads what has been paid back, and leaves it out. */
function paidBack(lines: O2oOrderLine[]): string {
  // A line without a count is taken as 0. The line stays among the printed goods either way, since
  // this filter serves the remark alone.
  const back = lines.filter(({ returnToltalNum = 0 }) => returnToltalNum > 0);
  const units = back.map(({ goodsName, returnToltalNum }) => `${goodsName} ${returnToltalNum} 件`);
  // With 2 of 云朵卷纸 and 1 of 苹果 returned this gives 已退：云朵卷纸 2 件、苹果 1 件. With nothing returned it is
  // an empty string, so no bare heading is printed.
  return units.length > 0 ? `已退：${units.join('、')}` : '';
}

/**
 * Builds the slip without printing it. Receiver and courier are drawn from the logistics text
 * first and from the order's own fields where that text has none.
 */
function mallSlip(
  lines: O2oOrderLine[],
  order: O2oSalesOrder,
  isReprint: boolean,
  couriers: Courier[],
): Slip {
  // The text may hold HTML space entities. They become plain spaces before the receiver is read
  // from it, and the same cleaned text goes on the slip.
  const logisticsInfo = (order.logisticsInfo ?? '').replace(/&nbsp;/gi, ' ');
  const { sendUser, tele, address, exressOrderNo, exressWho } = receiverOf(logisticsInfo);
  // `||` lets an empty name fall through to the order's type too. The result is looked up below
  // among the couriers by `value`; one that isn't listed is printed as it stands.
  const company = exressWho || order.logisticsType || '';
  const { realPay, receivedMoney, guideNo, guideName, pickDate, deliveryType } = order;
  // The template follows the parameter, the title follows `deliveryType`: with one it is a
  // delivery slip, without one a pick-up slip. `dibsPrice` is what was received beyond the price,
  // so 900 received for 900 gives 0. Without a `pickDate` there is no date.
  return {
    tplType: parameterItem('qom-pos.print', 'pos.print.o2osales.tpl')?.itemValue ? 'o2osales' : 'sales',
    data: {
      ...goodsToPrint(lines),
      dibsPrice: receivedMoney - realPay,
      receivedPrice: receivedMoney,
      totalPrice: realPay,
      memberNo: order.memberNo ?? '',
      memberName: order.msName ?? '',
      salesNo: order.salesNo,
      paytype: PAID_ONLINE,
      user: numberAndName(guideNo ?? '', guideName ?? '', setting('printGuideName')),
      date: pickDate ? slipTime(pickDate) : undefined,
      isReprint,
      remark: paidBack(lines),
      logisticsInfo,
      receivePersonName: sendUser,
      receivePersonMoblie: tele,
      wholeAdress: address,
      logisticsBill: exressOrderNo || (order.logisticsNo ?? ''),
      logisticsCompany: couriers.find(({ value }) => value === company)?.name ?? company,
      deliveryType: deliveryType ?? '',
      deliveryTypeName: order.deliveryTypeName ?? '',
      deliveryOperator: order.selfDeliveryOperatorInfo ?? '',
      title: deliveryType ? '配送小票' : 'O2O取货小票',
      pickSalesNo: order.pickSalesNo ?? '',
    },
  };
}

/**
 * Its parameters are taken from `mallSlip`, so a change there reaches the callers through the
 * types.
 */
export const printMallSlip = (...slip: Parameters<typeof mallSlip>): void => printSlips([mallSlip(...slip)]);

/** For an order that was found by its customer's number. */
export function printPickUp({ goodssales, goodssalesDetail }: O2oOrderDetail): void {
  // Received and total are both `realPay` here, which is why `dibsPrice` is a plain 0.
  // `receivedMoney` of the order plays no part, unlike in `mallSlip`.
  const { realPay, memberNo, msName: memberName, salesNo } = goodssales;
  const data = {
    ...goodsToPrint(goodssalesDetail),
    dibsPrice: 0,
    receivedPrice: realPay,
    totalPrice: realPay,
    memberNo,
    memberName,
    salesNo,
    paytype: PAID_ONLINE,
    remark: paidBack(goodssalesDetail),
    title: 'O2O取货小票',
  };
  tellInPassing('开始打印小票...');
  printSlips([{ tplType: 'sales', data }]);
}

/** Guide and remark as the order has them; the middle of the mobile is always hidden. */
const phoneHead = (order: O2oSalesOrder): PrintData => ({
  ...buyer(memberOf(order), hiddenMilldeMobile),
  title: '电销取货小票',
  user: order.guideNo || '--',
  remark: order.remarks && order.remarks !== 'null' ? `电销备注：${order.remarks}` : '',
});

const daysOf = ({ startTime, endTime }: Pick<SentTicket, 'startTime' | 'endTime'>): string =>
  validity(startTime, endTime, '至');

/** What was paid now, with the coupons that it has earned. */
export function printPhonePickUp(sent: SentDocument): void {
  const { payment, saved, change } = sent;
  // The cast holds as long as callers hand in documents whose payment belongs to a phone order;
  // nothing checks it here.
  const order = payment.header as O2oSalesOrder;
  const head = phoneHead(order);
  // `lines` and `guide` stand after the spread so that they replace those of `sent`. The guide is
  // blank because `head` brings it as `user`. With 345000 received above the total, `dibsPrice` is
  // 345000, that is 34.50; `returnMemberMoney` is the part that went onto the card, 0 if there was
  // no such change.
  const slip = receipt({ ...sent, lines: payment.lines, guide: '' }, 'sales', {
    ...head,
    dibsPrice: payment.receivedMoney - payment.total,
    isReturnMemberCard: payment.entered.isReturnMemberCard,
    returnMemberMoney: change?.onCard ?? 0,
  });
  // Without the cashier's wish for a receipt, none is kept for later either.
  if (payment.entered.isEnterPrinter) {
    keepReceipt(slip);
    printSlips(copiesOf(slip, payment.entered.printNum));
  }
  // Stands outside the condition: coupons are printed even when no receipt is wanted. `saved!`
  // demands that the sale has been saved before this is called.
  printSlips(couponSlips(saved!, head.memberNo, daysOf));
}

/** Nothing can be printed before there is a sale. Where nobody tells how it was paid, that is left out. */
export function reprintPhonePickUp(order: O2oSalesOrder, lines: O2oOrderLine[]): void {
  // `externalSaleNo` is the number of the sale, which an order lacks until it is picked up. The
  // return is silent, so a caller who wants the cashier to know must tell him.
  if (!order.externalSaleNo || lines.length === 0) return;
  // Asked by the number of the sale, not of the order. Without an answer `pays` is empty and the
  // slip is still printed.
  const pays = ask([GOODS, 'queryGoodsSalesPay', order.externalSaleNo], {
    alert: true,
    needData: true,
  });
  const { realPay, receivedMoney, gainsLoss, salesDate: date } = order;
  // Later keys win, so `phoneHead` overrides what `goodsToPrint` may set under the same name. The
  // difference between received and paid goes both to `dibsPrice` and to `storedPayMap`, and the
  // two must stay the same amount.
  const data: PrintData = {
    ...goodsToPrint(lines),
    ...phoneHead(order),
    dibsPrice: receivedMoney - realPay,
    receivedPrice: receivedMoney,
    totalPrice: realPay,
    gainsLoss,
    salesNo: order.externalSaleNo,
    paytype: pays && storedPayMap(pays, receivedMoney - realPay),
    promotion: discountOf(lines),
    shopPayWays: app.shopPayWays,
    date,
    isReprint: true,
  };
  printSlips([{ tplType: 'sales', data }]);
}
