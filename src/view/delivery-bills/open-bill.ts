/** A delivery's bill whose freight nobody has paid: how it is paid after all, or given up. */

import { toJson } from '@/backend/contract';
import { GOODS, SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { GoodsTakeOut, RepaidFreight } from '@/backend/contract/take-out';
import { ownShopId } from '@/core/application';
import { attempt } from '@/core/attempt';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { dayOf, slipTime } from '@/core/dates';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { forgetProofAfter } from '@/global/member-proof/proofs';
import { fileProofs } from '@/view/pay/account-proofs';
import { freightParameters, freightPayable, freightPayScreen, paidFreight } from '@/view/pay/freight-payment';
import { asksToSettle, type LaterPaid, paidThenSaved } from '@/view/pay/later/second-payment';
import { type FirstPayment, headOf } from '@/view/pay/later/unfinished-payment';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { holderOf, type SentDocument } from '@/view/pay/sent-document';
import { tellPaid } from '@/view/pay/tell-paid';
import { driverCopies, printDrivers } from '@/view/slips/further-slips';
import { printAlike } from '@/view/slips/print-alike';
import { freightPaidBy, takeOutSlip } from '@/view/slips/take-out-slip';
import {
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
} from '@/view/stored-sales/open-document';
import { paidWith } from '@/view/stored-sales/unpaid-sale';
import { isPayKnown, isUnpaid } from './bill-actions';
import type { TakeOutBill } from './bill-records';
import { storedFreight, takeOut } from './bill-slips';

/**
 * Puts together what the dialogs for stored documents need for one unpaid freight: the checks
 * before paying, the new payment, the cancelling and what follows once it is paid. The calls wait
 * in functions, so the store is asked when a step is taken and not when the bill is opened.
 */
export function openBill(detail: TakeOutBill, changed: Changed): OpenDocument {
  const { bill } = detail;
  const { id: no, memberId } = bill;
  const couponsFit = () => refusalIn(answerTo([SEND_HOME, 'validateUseTicketStatus', no, memberId]));
  const first: FirstPayment = {
    kind: 'takeOut',
    no,
    // A function, so posPrepareGoods is read when the booking is made and not when the bill is
    // opened.
    booking: () => ({
      ...headOf('takeOut', no),
      purpose: '提取单支付',
      parameters: { wxPromotionInfo: '', prepareGoods: setting('posPrepareGoods') },
    }),
  };
  return {
    ...first,
    memberId,
    holder: holderOf(no),
    // Whether the bill is paid or cancelled comes first for any purpose. Sending an old payment
    // again also needs room on the disk and coupons that still fit.
    mayAsk: (purpose) =>
      firstRefusal(() => paidRefusal(no, bill), ...(purpose === 'repeat' ? [noRoomOnDisk, couponsFit] : [])),
    isListedAsPaid: () => isListedAsPaid(bill),
    asksCashier: true,
    booksAtOnce: true,
    firstMustBeOver: false,
    payAnew: {
      checks: [],
      // The document is built once per member and shared by the road and the screen, so what is
      // charged and what is saved are the same object.
      asSent(member) {
        const document = unpaidFreight(bill, member);
        const own = { name: '送货上门提取单', confirm: asksToSettle, road: paidThenSaved(document, first) };
        return {
          document,
          screen: (isOver) => freightPayScreen(document, { ...own, first: { payment: first, isOver } }),
        };
      },
    },
    cancel: {
      question: `提取单${no}\n是否确定取消提取单?`,
      // Calls cancelTakeOutData, unlike the cancelling of a paid delivery, which goes by
      // cancelGoodsTakeOut or a refund.
      run: () => answerTo([SEND_HOME, 'cancelTakeOutData', no]),
      done: `提取单${no}已取消`,
    },
    paid: (sent) => completeFreight(detail, sent),
    changed,
  };
}

/**
 * To pay is the freight less its discount: 70000 due with 10000 off gives 60000.
 */
function unpaidFreight(bill: GoodsTakeOut, member: Member | null): LaterPaid {
  const { dueFreight, discountMoney, id } = bill;
  return {
    ...freightPayable(dueFreight - discountMoney, {
      member: () => member,
      documentNo: () => id,
      // The whole bill travels as the header, because saveFreight gets just the sent document and
      // reads the bill's fields back from there.
      header: () => bill,
    }),
    purpose: '运费订单',
    // Asked again before money is taken, as the bill in hand may be out of date.
    mayCharge: () => paidElsewhere(bill),
    save: saveFreight,
  };
}

function askAnew({ id, createDate }: GoodsTakeOut): Answer<GoodsTakeOut | undefined> {
  const day = dayOf(createDate);
  // The day stands twice, so the search covers just the day on which the bill was made.
  const answer = answerTo([SEND_HOME, 'queryTakeOutList', ownShopId(), id, null, '', '', day, day, 0, 100]);
  if (answer.end !== 'done') return answer;
  // The list is searched for the exact id. A bill that isn't in it gives done with undefined,
  // which is not the same as a failed call.
  return { ...answer, data: answer.data?.goodsTakeOutList?.find((bill) => bill.id === id) };
}

/** Another till may have taken the money since the dialog was opened. */
function paidElsewhere(bill: GoodsTakeOut): Refusal | null {
  const now = askAnew(bill);
  // Without an answer nothing is charged. If the bill is missing from the list, paidRefusal goes
  // by the payment record instead.
  if (now.end !== 'done') return inBox(refusalIn(now), 'error');
  const refusal = paidRefusal(bill.id, now.data ?? undefined);
  return refusal === null ? null : inBox(refusal, 'warning');
}

function isListedAsPaid(bill: GoodsTakeOut): boolean | null {
  const now = askAnew(bill);
  // Null means that nobody knows. Both 1 and '1' count as paid, while a missing bill or payStatus
  // gives false.
  return now.end === 'done' ? String(now.data?.payStatus) === '1' : null;
}

/** Null: it is unpaid. Where the bill itself doesn't say so, what the store has of its payment does. */
function paidRefusal(no: string, bill?: GoodsTakeOut): string | null {
  const isOver = '该提取单已付款或已取消，请勿重复收款。不再送货时请选“取消送货”';
  // A bill that knows its state needs no further call: unpaid gives null, and whatever else it
  // says blocks the payment.
  if (bill && isPayKnown(bill)) return isUnpaid(bill) ? null : isOver;
  const paid = answerTo([GOODS, 'checkGoodsSalesPaySuccess', no]);
  // Refused means here that the store has no successful payment, so the freight may be taken. An
  // unanswered call returns its text below and blocks it, lest the customer pay twice.
  if (paid.end === 'refused') return null;
  return paid.end === 'done' ? isOver : refusalIn(paid);
}

/**
 * The requestId comes from the sent document, so a repeat reaches the store under the same one.
 */
function saveFreight(sent: SentDocument): Answer<SettlementResult> {
  const { requestId, payment } = sent;
  const { id, memberId, memberNo, memberMobile, dueFreight, discountMoney } = payment.header as GoodsTakeOut;
  const freight: RepaidFreight = {
    takeOutId: id,
    memberId,
    memberNo,
    msMobile: memberMobile,
    ...paidFreight(payment, dueFreight, discountMoney),
  };
  const answer = answerTo([
    SEND_HOME,
    'repeatSettlementFreightSales',
    requestId,
    toJson(freight),
    ...paidWith(sent, toJson(freightParameters(sent))),
  ]);
  // A refusal or a missing answer is handed on unchanged; the fallbacks below are for a payment
  // that the store has booked.
  if (answer.end !== 'done') return answer;
  const { salesNo, salesDate, date } = answer.data ?? {};
  // An empty salesNo falls back to the bill's id and an empty salesDate to the payment's date. The
  // date may stay undefined, and completeFreight then uses the time of the payment.
  const saved: SettlementResult = {
    salesNo: salesNo || id,
    salesDate: salesDate || payment.date,
    date,
    paySeqWay: {},
  };
  return { ...answer, data: saved };
}

/** The store has the money: nothing that fails now makes the bill unpaid. */
function completeFreight(detail: TakeOutBill, sent: SentDocument): void {
  const { payment, found, saved } = sent;
  const { member, entered } = payment;
  const date = saved?.date || slipTime(payment.date);
  // Filing the proofs and printing stand in separate attempts, and the cashier is told of the
  // payment after both.
  attempt('认证记录', () => fileProofs(sent, 'freight'));
  forgetProofAfter('sales', member);
  attempt('小票', () => {
    const { printNum, isEnterPrinter, remarks } = entered;
    // A payment that was found in the store goes on the slip by its stored lines, one just taken
    // by what was entered in the dialog.
    const paid = found ? storedFreight(detail.bill, found) : freightPaidBy(payment);
    const slip = takeOutSlip({ ...takeOut(detail), date, remarks, paid });
    // With isEnterPrinter off the number of copies is 0, whatever printNum says. The drivers'
    // copies are counted on their own.
    printAlike(slip, isEnterPrinter ? printNum : 0);
    printDrivers({ salesNo: detail.bill.id, date, member }, driverCopies(entered));
  });
  if (found) tellInPassing('支付成功,提取单自动更新');
  else tellPaid(payment);
}
