/** The step that saves a document. What the store has said yes to is never sent again. */
import type { SettlementResult } from '@/backend/contract/settlement';
import { type Answer, refusalIn } from '@/core/calls/backend';
import { onlinePayJournal } from '@/services/payments/payment-journal';
import { inBox, inLine, type PayStep, type ReadyPayment } from './pay-screen';
import { dropAttempt, keepAttempt, type SentDocument, type SentMoney } from './sent-document';

const noNumber = inBox('POS前台数据异常，请确认是否支付成功', 'error');

/** `send` tells the store exactly what stands in the sent document. */
export const save = <Payment extends SentMoney = ReadyPayment>(
  send: (sent: SentDocument<Payment>) => Answer<SettlementResult>,
): PayStep<Payment> => ({
  run(sent) {
    if (sent.isStored) return null;
    const { mayBeStored } = sent;
    sent.mayBeStored = true;
    const answer = send(sent);
    if (answer.end === 'refused') {
      // An account's next purchase goes out under another id: a first refusal after a missing answer isn't the end.
      const saysNothing = mayBeStored && sent.account !== undefined;
      sent.mayBeStored = mayBeStored && !saysNothing;
      return { ...inLine(refusalOf(sent, refusalIn(answer))), unknown: saysNothing };
    }
    if (answer.end === 'unknown') return { ...inLine(unansweredText(sent)), unknown: true };
    if (!answer.data?.salesNo) return { ...noNumber, unknown: true };
    Object.assign(sent, { saved: answer.data, isStored: true });
    // Money that was taken before went out with the document.
    if (sent.online.confirmed) {
      sent.online.booked = true;
      onlinePayJournal.remove(sent.online.confirmed.reqsn);
      if (!sent.account) dropAttempt(sent);
    }
    return null;
  },
});

/**
 * The step that changes an account. The store takes two posts with one request id for the same change; a first refusal
 * after a missing answer says nothing about what it has.
 */
export const post = (
  send: (sent: SentDocument) => Answer<unknown>,
  refused = (sent: SentDocument, reason: string) => inLine(refusalOf(sent, reason)),
): PayStep => ({
  run(sent) {
    const { mayBeDone = false, refusals = 0 } = sent.posting ?? {};
    sent.posting = { mayBeDone: true, refusals };
    // A till that dies now has to know that the store may have it.
    if (sent.account) keepAttempt(sent);
    const answer = send(sent);
    if (answer.end === 'done') {
      sent.posting.answer = answer.data;
      return null;
    }
    if (answer.end === 'unknown') return { ...inLine(unansweredText(sent)), unknown: true };
    sent.posting = { mayBeDone, refusals: refusals + 1 };
    return { ...refused(sent, refusalIn(answer)), unknown: mayBeDone && refusals === 0 };
  },
});

const moved = ({ paysBack }: SentDocument<SentMoney>): string => (paysBack ? '退款' : '收款');

/** What was paid already is named, so that somebody can finish it elsewhere, or pay it back. */
function paidText(sent: SentDocument<SentMoney>): string | null {
  const { confirmed } = sent.online;
  return confirmed && `已${moved(sent)}（交易号${confirmed.trxid}），单据${sent.payment.documentNo}`;
}

function refusalOf(sent: SentDocument<SentMoney>, reason: string): string {
  const paid = paidText(sent);
  return paid ? `${paid}尚未保存：${reason}。请再次确认，不会重复${moved(sent)}。` : reason;
}

function unansweredText(sent: SentDocument<SentMoney>): string {
  const paid = paidText(sent);
  return paid
    ? `${paid}没有收到保存结果。请再次确认，不会重复${moved(sent)}。`
    : '没有收到保存结果，请再次确认，不会重复保存。';
}
