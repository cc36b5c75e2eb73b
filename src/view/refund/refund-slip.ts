/** The slips of refunds, from what was sent for them. */

import { app } from '@/core/application';
import { slipTime } from '@/core/dates';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import type { SlipType } from '@/printing/content/slip-kinds';
import { cashDrwa } from '@/printing/print-entry';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { discountOf } from '@/services/goods/goods-discount';
import type { Money } from '@/services/money';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { printAlike } from '@/view/slips/print-alike';
import { printSlips } from '@/view/slips/print-slips';
import { copiesOf, memberNo, type Slip } from '@/view/slips/slip';
import { type Refund, returnedLines, type SentRefund } from './refund';
import { isOneWay, refundWays, refundWayText, sentLines } from './refund-request';

/** Some templates put the sign before the amounts, others take it from here. */
type Sign = '' | '-';

/** Who gets his money back, how much and how; `own` is what else stands on the slip, or stands there in its place. */
export function refundSlip(
  { payment, saved }: SentRefund,
  tplType: SlipType,
  sign: Sign,
  own: PrintData,
): Slip {
  const { refund, entered, total, paidOut, date } = payment;
  const { member } = refund;
  const signed = (money: Money) => sign + money;
  const data: PrintData = {
    dibsPrice: paidOut - total,
    receivedPrice: signed(paidOut),
    totalPrice: signed(total),
    memberNo: memberNo(member ?? {}, hiddenMilldeMobile),
    memberName: member?.name ?? '----',
    memberId: member?.id ?? '',
    salesNo: saved?.salesNo,
    paytype: isOneWay(payment) ? refundWayText(payment) : refundWays(payment),
    shopPayWays: app.shopPayWays,
    printRemarks: entered.remarks,
    date: slipTime(date),
    ...own,
  };
  return { data, tplType };
}

/** The points that the goods took back, and what the member has left. */
export type PrintedPoints = PrintData['point'];

/** What comes back, with its units below 0, as slips have it. */
export const linesBack = (refund: Refund) =>
  sentLines(returnedLines(refund)).map((line) => ({ ...line, salesNumber: -line.salesReturnNo }));

export function returnSlip(sent: SentRefund, point: PrintedPoints): Slip {
  const { refund, couponNotes } = sent.payment;
  const lines = linesBack(refund);
  return refundSlip(sent, 'returnsales', '-', {
    ...goodsToPrint(lines),
    title: '商品退货小票',
    user: refund.guide?.no,
    remark: couponNotes.map((note) => `${note}<br/>`).join(''),
    promotion: discountOf(lines),
    point,
  });
}

/** The slip opens the drawer where cash goes out; without a slip it opens all the same. */
export function printRefund({ payment }: SentRefund, slip: Slip, marksCopies = false): void {
  const copies = setting('posPrintNum');
  if (marksCopies) printSlips(copiesOf(slip, copies));
  else printAlike(slip, copies);
  const paysCash = payment.entries.some(({ way }) => way === 'cash');
  if (copies <= 0 && paysCash) cashDrwa();
}
