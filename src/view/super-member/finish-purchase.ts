/** A purchase is paid: slip, notice and records, from what was sent. None of them undoes it. */
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { forgetProofAfter } from '@/global/member-proof/proofs';
import { moneyText } from '@/services/money';
import { newMemberships } from '@/services/people/current-member';
import { fileProofs } from '@/view/pay/account-proofs';
import type { SentDocument } from '@/view/pay/sent-document';
import { tellPaid } from '@/view/pay/tell-paid';
import { printSlips } from '@/view/slips/print-slips';
import { copiesOf, type Slip } from '@/view/slips/slip';
import { membershipKinds } from './membership-kinds';
import { membershipSlip, namedOwner, notifyOwner, withoutTime } from './membership-slip';
import { purchaseOf, type SavedPurchase } from './purchase';

/** The store says when a membership that begins at once will end. */
function validityOf(sent: SentDocument): string {
  // Only a membership that starts at once takes its range from the store's answer, and withoutTime
  // then cuts the nine characters of the closing time: "2027-01-02~2028-01-02 00:00:00" becomes
  // "2027-01-02~2028-01-02". Without such an answer, or with another mode, the text of the grade
  // is used, or an empty one.
  const { activeMode, validTime } = purchaseOf(sent).grade;
  const told = (sent.saved as SavedPurchase | null)?.validTime;
  return activeMode === 'immediately' && told ? withoutTime(told) : (validTime ?? '');
}

function purchaseSlip(sent: SentDocument): Slip {
  const { kind, grade, guide } = purchaseOf(sent);
  const { payment, saved } = sent;
  const { title, namesMemberId } = membershipKinds[kind].slip;
  // disvalue is what was paid less the price of the grade, so a coupon shows as a negative amount:
  // 2780000 - 2980000 = -200000, printed as -20.00.
  return membershipSlip(grade, {
    date: saved?.salesDate,
    title,
    user: guide.no,
    cashier: app.currentUser?.no,
    ...namedOwner(payment.member),
    ...(namesMemberId && { memberId: payment.member?.id }),
    validtime: validityOf(sent),
    realpay: moneyText(payment.total),
    disvalue: moneyText(payment.total - grade.gradePrice),
    salesNo: saved?.salesNo,
    paytype: payment.paytype,
    printRemarks: payment.entered.remarks,
  });
}

export function finishPurchase(sent: SentDocument): void {
  const { member, entered } = sent.payment;
  const { kind, grade } = purchaseOf(sent);
  // Zero copies concern the paper alone; notice and proofs don't depend on the printer switch.
  const copies = entered.isEnterPrinter ? entered.printNum : 0;
  attempt('凭证', () => printSlips(copiesOf(purchaseSlip(sent), copies)));
  attempt('通知', () => notifyOwner(member, grade, validityOf(sent)));
  attempt('认证记录', () => fileProofs(sent, membershipKinds[kind].proof));
  forgetProofAfter('sales', member);
  // A payment may have no member: the slip then shows dashes, no notice goes out, and there is no
  // id to remember.
  if (member) newMemberships.add(member.id);
  tellPaid(sent.payment, membershipKinds[kind].done);
}
