/** When a delivery is given up, the freight on its bill goes back as it came. */

import { toJson } from '@/backend/contract';
import { GOODS, SEND_HOME } from '@/backend/contract/classes';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { FreightRefundInfo } from '@/backend/contract/take-out';
import { answerTo } from '@/core/calls/backend';
import { dayOf } from '@/core/dates';
import { hiddenMilldeMobile } from '@/services/display-filters';
import type { Money } from '@/services/money';
import { queryMsMemberById } from '@/services/people/current-member';
import type { Seen } from '@/services/sent-once';
import { billNow } from '@/view/delivery/changed-once';
import { filedAs } from '@/view/pay/later/filed-document';
import { tellWithCash } from '@/view/pay/tell-paid';
import type { SentRefund } from '@/view/refund/refund';
import { refundDocument } from '@/view/refund/refund-document';
import { cashBack, isOneWay, refundedMoney, refundWays, refundWayText } from '@/view/refund/refund-request';
import { printRefund } from '@/view/refund/refund-slip';
import { freightRoutes } from '@/view/refund/route-rules';
import { memberNo, type Slip } from '@/view/slips/slip';
import { cancelledTakeOutSlip, freightForFree } from '@/view/slips/take-out-slip';
import type { TakeOutBill } from './bill-records';
import { memberOfBill, takeOut } from './bill-slips';

/** The names under which store and provider know the refund. */
export const booking = { type: 'freightReturn', purpose: '取消送货' };

/**
 * Taking the absolute value first makes 60000 and -60000 both end as -60000; a bare minus would
 * turn an amount that is already negative.
 */
const belowZero = (money: Money): Money => -Math.abs(money);

/**
 * The bill gives its number twice, as takeOutId and as salesNo, and its amounts go out negative.
 * What was really paid back comes from the refund's payment.
 */
function refundInfo({ bill }: TakeOutBill, { payment }: SentRefund): FreightRefundInfo {
  const { id, memberId, memberNo, realFreight, discountMoney } = bill;
  return {
    memberId,
    memberNo,
    takeOutId: id,
    salesNo: id,
    duePay: belowZero(realFreight),
    discount: belowZero(discountMoney),
    ...refundedMoney(payment),
    msAcctBookList: [],
    msAcctBookGoodsMoney: 0,
    promotionAcctBookList: [],
  };
}

/** Opens the refund, or goes on with the one that this till has sent. */
export function refundFreight(detail: TakeOutBill): Promise<void> {
  // A bill without gainsLoss counts as one with none, so the refund gets a number in either case.
  const { id: no, memberId, realFreight, gainsLoss = 0 } = detail.bill;
  return refundDocument({
    no,
    kind: 'takeOut',
    member: (memberId && queryMsMemberById(memberId)) || null,
    paid: { total: realFreight, gainsLoss },
    routes: freightRoutes,
    question: '是否确认取消送货？',
    // Runs with the refund as it was sent, so a repeat carries the same requestId. The last two
    // arguments say whether more than one way was used, and name the ways.
    save(sent, named) {
      const info = toJson(refundInfo(detail, sent));
      const ways = [!isOneWay(sent.payment), refundWayText(sent.payment)] as const;
      return answerTo([SEND_HOME, 'refundSettlementSales', sent.requestId, info, ...ways], named);
    },
    // Tells whether a refund without an answer has arrived after all: null leaves it open, has:
    // false denies it.
    look: () => deliveryGivenUp(detail),
    online: { ...booking, isReplaced: true },
    // The slip uses the refund as saved, and its change is the payment's paidOut less its total.
    done(sent) {
      printRefund(sent, refundedSlip(detail, sent));
      tellWithCash('取消送货成功！', cashBack(sent));
    },
  });
}

/** A delivery is given up once. The pay lines that are still open name its refund. */
function deliveryGivenUp({ bill: { id, createDate } }: TakeOutBill): Seen<SettlementResult> | null {
  const bill = billNow(id, dayOf(createDate));
  // A bill that can't be read proves nothing, so the answer is null and not has: false, which
  // would pass for a refund that never arrived.
  if (!bill) return null;
  if (bill.status !== 'cancel') return { has: false };
  const open = answerTo([GOODS, 'queryGoodsSalesPayForNotPay', id]);
  // The bill is cancelled by now, but without its pay lines the refund's number is unknown, so the
  // question stays open.
  if (open.end !== 'done') return null;
  const refundNo = open.data?.find(({ salesId }) => salesId)?.salesId;
  // Without a numbered open line the cancelled status alone shows that the refund has arrived;
  // there is just no number to file it under.
  return refundNo ? filedAs(refundNo) : { has: true };
}

/**
 * The date and remarks stand after the spread of takeOut and so replace the bill's own. If the
 * store gave no date, the payment's counts; empty remarks fall back to those of refundedMoney. A
 * total of 60000 with 60000 paid out leaves a change of 0.
 */
function refundedSlip(detail: TakeOutBill, { payment, saved }: SentRefund): Slip {
  const { total, paidOut: received, date } = payment;
  const ways = isOneWay(payment) ? refundWayText(payment) : refundWays(payment);
  return withHiddenMember(detail, {
    ...takeOut(detail),
    date: saved?.salesDate || date,
    remarks: payment.entered.remarks || refundedMoney(payment).remarks,
    paid: { ...freightForFree, total, received, change: received - total, ways },
  });
}

/** Whatever the shop shows of a mobile elsewhere: the middle of it is hidden here. */
export function withHiddenMember(
  { bill }: TakeOutBill,
  cancelled: Parameters<typeof cancelledTakeOutSlip>[0],
): Slip {
  // The finished slip is copied with memberNo replaced; its other data stay as
  // cancelledTakeOutSlip made them.
  const { tplType, data } = cancelledTakeOutSlip(cancelled);
  return { tplType, data: { ...data, memberNo: memberNo(memberOfBill(bill), hiddenMilldeMobile) } };
}
