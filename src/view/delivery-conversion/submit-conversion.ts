/** A conversion goes to the store: free of charge at once, otherwise with the payment of its freight. */

import { toJson } from '@/backend/contract';
import { SEND_HOME } from '@/backend/contract/classes';
import { attempt } from '@/core/attempt';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { slipTime } from '@/core/dates';
import { showBox } from '@/core/screen/message-boxes';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { forgetProofAfter } from '@/global/member-proof/proofs';
import { settlementSales } from '@/services/payments/settlement-service';
import { endOfEarlier, type SentEnd, sendOnce } from '@/services/sent-once';
import { freightOf, saveSendParams } from '@/view/delivery/delivery';
import { severalSenders } from '@/view/delivery/senders';
import { heldByBill } from '@/view/delivery/use-freight-coupon';
import { fileProofs } from '@/view/pay/account-proofs';
import { amountsText, takenText } from '@/view/pay/brought-money';
import { storedBefore, takeStored } from '@/view/pay/earlier-payment';
import { freightParameters, freightPayable, freightPayScreen } from '@/view/pay/freight-payment';
import { charge, phonePart, savedPayId, waysStillKnown } from '@/view/pay/online/charge';
import { chargeAgainRefusal, waysFit } from '@/view/pay/online/charge-again';
import { book } from '@/view/pay/online/online-booking';
import { openPayDialog } from '@/view/pay/open-pay-dialog';
import { inBox, type PayDialog, type PayStep, type ReadyPayment } from '@/view/pay/pay-screen';
import { payWayText } from '@/view/pay/payment-figures';
import { save } from '@/view/pay/save-document';
import type { SentDocument } from '@/view/pay/sent-document';
import { tellPaid } from '@/view/pay/tell-paid';
import { confirmWay } from '@/view/pay/ways/confirm-way';
import { freightPaidBy } from '@/view/slips/take-out-slip';
import { tellNotDone } from '@/view/submissions/finish-unanswered';
import type { Conversion } from './conversion';
import { type ConversionSlips, printConversion } from './conversion-slips';
import { convertedOnce, keepUntilKnown, type SentConversion } from './converted-once';
import { type BillHeader, billHeader, freightRequest } from './freight-sales-info';

/** Why the store doesn't make these sales one delivery; null when it does. */
export function conversionRefusal(conversion: Conversion): string | null {
  const { sales, lines, delivery } = billHeader(conversion);
  return refusalIn(
    answerTo([
      SEND_HOME,
      'checkSendHomeGoodsContainsAllSales',
      asItCame(sales),
      asItCame(lines),
      toJson(freightOf(delivery).freight),
      toJson(saveSendParams(delivery)),
      severalSenders(),
    ]),
  );
}

/** Another till may have used its coupons since they were chosen. */
export const couponRefusal = ({ delivery: { coupons } }: Conversion): string | null =>
  coupons.length > 0 ? heldByBill(coupons.map(({ id }) => `${id},`).join(''), 'freight') : null;

const headerOf = ({ header }: ReadyPayment) => header as BillHeader;

const saveBill = save(({ payment, requestId: submission }) =>
  settlementSales(freightRequest(payment, headerOf(payment)), { submission }),
);

/**
 * The store may still hold the bill with an earlier payment. Where that waits for a phone, nothing else that was
 * entered since pays it.
 */
const paidAsStored: PayStep = {
  run(sent) {
    const earlier = storedBefore(sent);
    if (!earlier) return null;
    if (!phonePart(earlier)) {
      takeStored(sent, earlier, '这笔运费');
      return null;
    }
    sent.isStored = false;
    const [due, now] = [amountsText(earlier), amountsText(sent.payment)];
    const taken = takenText(sent.payment);
    const back = taken && `，收到的“${taken}”请退还顾客`;
    return inBox(
      `提取单${sent.saved!.salesNo}仍在等待“${due}”付款，“${now}”没有入账${back}。请改用“${due}”，或返回后在提取单中处理。`,
      'warning',
    );
  },
};

/** The bill is saved with its freight, then paid. */
const freightRoad = (slips: ConversionSlips): PayStep[] => [
  keepUntilKnown(saveBill, slips),
  paidAsStored,
  waysStillKnown,
  charge({
    payId: savedPayId,
    purpose: '运费订单',
    kind: 'takeOut',
    mayCharge: (sent, repeat) => (repeat ? chargeAgainRefusal(() => waysFit(sent)) : null),
  }),
  book((sent) => ({
    paySeqWay: sent.saved?.paySeqWay ?? {},
    ways: payWayText(sent.payment),
    type: 'freight',
    purpose: '运费支付',
    documentNo: sent.saved?.salesNo ?? '',
    parameters: freightParameters(sent),
  })),
];

/** Null: it can't be paid here, and the cashier has been told. */
export function payFreight(
  conversion: Conversion,
  slips: Readonly<ConversionSlips>,
  paid: () => void,
): PayDialog | null {
  const { bill, member, delivery } = conversion;
  const { freight, freightDiscount } = freightOf(delivery);
  const payable = freightPayable(freight - freightDiscount, {
    member: () => member,
    documentNo: () => bill.sent?.saved?.salesNo ?? '',
    header: () => billHeader(conversion),
  });
  const own = { name: '销售转送货上门', confirm: confirmWay, road: freightRoad(slips), holder: bill };
  const screen = freightPayScreen(payable, own);
  const complete = () => {
    completeFreight(bill.sent!, slips);
    paid();
  };
  const dialog = openPayDialog(screen, payable, { paid: complete });
  // What was sent before brings the switches back as they stood then.
  if (dialog) Object.assign(dialog.state, slips);
  return dialog;
}

/** The store has the bill and its money: nothing that fails now makes it unpaid. */
function completeFreight(sent: SentDocument, slips: ConversionSlips): void {
  const { payment, saved } = sent;
  const { member } = payment;
  attempt('授权记录', () => addSalesGrantPermissionsRecord('freight', saved!.salesNo));
  attempt('认证记录', () => fileProofs(sent, 'freight'));
  forgetProofAfter('sales', member);
  const bill = { salesNo: saved!.salesNo, date: slipTime(payment.date), member };
  attempt('小票', () => printConversion(bill, headerOf(payment), freightPaidBy(payment), slips));
  tellPaid(payment);
}

const freeBill = (conversion: Conversion, slips: ConversionSlips): SentConversion => ({
  ...slips,
  header: billHeader(conversion),
  member: conversion.member,
});

/** True: the list has changed. */
export const convertFree = async (conversion: Conversion, slips: ConversionSlips): Promise<boolean> =>
  tellConverted(await sendOnce(convertedOnce, freeBill(conversion, slips)));

/** What has gone out without an answer comes first. Null: nothing stands against these sales. */
export async function convertedBefore(
  conversion: Conversion,
  slips: ConversionSlips,
): Promise<boolean | null> {
  const end = await endOfEarlier(convertedOnce, freeBill(conversion, slips));
  return end === null || end.end === 'refused' ? null : tellConverted(end);
}

function tellConverted(end: SentEnd<SentConversion, { salesNo: string }>): boolean {
  if (end.end !== 'done') {
    tellNotDone(end);
    return false;
  }
  attempt('小票', () => convertedOnce.finish(end.sent, end.data));
  const toDo = convertedOnce.toDo?.(end.sent);
  const text = toDo || (end.data?.salesNo ? '' : '小票请在提取单中打印。');
  showBox({ text: `转为送货上门订单成功！${text}`, kind: 'success' });
  return true;
}
