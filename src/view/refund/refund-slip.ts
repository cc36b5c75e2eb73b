/** The slip of a refund, from what was sent for it. */
import { app } from '@/core/application';
import type { PrintData } from '@/printing/content/print-data';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { discountOf } from '@/services/goods/goods-discount';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import type { Slip } from '@/view/slips/slip';
import { type Refund, returnedLines, type SentRefund } from './refund';
import { isOneWay, refundWays, refundWayText, sentLines } from './refund-request';

/** The points that the goods took back, and what the member has left. */
export type PrintedPoints = PrintData['point'];

/** What comes back, with its units below 0, as slips have it. */
export const unitsBack = (refund: Refund) =>
  sentLines(returnedLines(refund)).map((line) => ({ ...line, salesNumber: -line.salesReturnNo }));

export function refundSlip({ payment, saved }: SentRefund, point: PrintedPoints): Slip {
  const { refund, entered, total, paidOut, couponNotes } = payment;
  const { member, guide } = refund;
  const lines = unitsBack(refund);
  const data: PrintData = {
    ...goodsToPrint(lines),
    dibsPrice: paidOut - total,
    receivedPrice: `-${paidOut}`,
    totalPrice: `-${total}`,
    memberNo: member?.mobile ? `${hiddenMilldeMobile(member.mobile)}(${member.no ?? ''})` : '----',
    memberName: member?.name ?? '----',
    memberId: member?.id ?? '',
    salesNo: saved?.salesNo,
    paytype: isOneWay(payment) ? refundWayText(payment) : refundWays(payment),
    title: '商品退货小票',
    user: guide?.no,
    shopPayWays: app.shopPayWays,
    remark: couponNotes.map((note) => `${note}<br/>`).join(''),
    promotion: discountOf(lines),
    printRemarks: entered.remarks,
    point,
    date: payment.date,
  };
  return { data, tplType: 'returnsales' };
}
