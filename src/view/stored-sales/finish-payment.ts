/** Money that was sent or found completes its document at once: nothing is left to ask the cashier. */
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { newRequestId } from '@/services/request-id';
import { recordedWays, sentAsFound } from '@/view/pay/later/second-payment';
import { bookFoundPayment, type FoundPayment } from '@/view/pay/later/unfinished-payment';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import type { ReadyPayment, Refusal } from '@/view/pay/pay-screen';
import { plainPayment } from '@/view/pay/ready-payment';
import { dropAttempt, keepAttempt } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { isPaid, mayStillBePaid, memberOf, type OpenDocument, openPayment } from './open-document';

/** `refused`: the phone has paid, and the store clearly won't have it. */
export async function finishPayment(
  open: OpenDocument,
  found?: FoundPayment,
  refused = tellRefused,
): Promise<void> {
  const { payAnew } = open;
  if (!payAnew) {
    const refusal = await bookAndPost(open, found);
    if (refusal?.unknown) await warn(refusal.text);
    else if (refusal) await refused(refusal);
    return;
  }
  const pay = openPayment(open, payAnew.asSent(memberOf(open)), { found });
  if (!pay) return;
  if (found) pay.holder.sent!.isBookedUnseen = true;
  await settlePayment(pay);
  const { saveRefusal: text, online } = open.holder.sent ?? {};
  if (!text || !online?.confirmed) return;
  // The phone has paid, and the dialog could only send the same again.
  closePayDialog();
  if (!(await mayStillBePaid(open, '单据没有完成'))) await refused({ text });
}

async function tellRefused({ text, box }: Refusal): Promise<void> {
  await warn(`${text}\n顾客的手机已付款。不能完成的请取消，并把手机付的款退还顾客。`, box);
}

/** Without a dialog. Where this fails, the next press goes on under the same request id. */
async function bookAndPost(open: OpenDocument, found?: FoundPayment): Promise<Refusal | null> {
  const { holder, no, kind, asked, header } = open;
  // What has gone out to be posted goes out again only as it was.
  if (header && holder.sent && !holder.sent.posting) holder.sent.payment.header = header;
  if (found) {
    const { account, sent: earlier } = holder;
    const documentNo = asked?.no ?? no;
    const { requestId, payment } = earlier ?? {
      requestId: newRequestId(),
      payment: storedPayment(documentNo, found.lines, header),
    };
    // What was sent for an account had no number yet.
    payment.documentNo ||= documentNo;
    holder.sent = sentAsFound(found, { account, requestId, payment });
    if (account) keepAttempt(holder.sent);
  }
  const sent = holder.sent!;
  const { online, found: lines = [] } = sent;
  if (!online.booked) {
    const payment = online.confirmed!;
    const booked = await bookFoundPayment({ lines, payment }, kind, open.booking(payment));
    if (booked.end !== 'done') {
      const reason = refusalIn(booked);
      // After a clear refusal the cashier may cancel the document, and reads that the phone has paid: it would stay
      // open for ever otherwise.
      if (booked.end === 'refused' && holder.account)
        return { text: `尚未入账：${reason}，可稍后再次确认。` };
      const text = `顾客已付款，尚未入账：${reason}。请再次确认，不会重复收款。`;
      return { text, unknown: true };
    }
    online.booked = true;
    sent.booked = booked.data;
  }
  const refusal = await open.post?.run(sent);
  if (refusal) return refusal;
  if (holder.account) dropAttempt(sent);
  isPaid(open);
  holder.sent = null;
  return null;
}

/** All that the store's pay lines say of a payment. */
export function storedPayment(documentNo: string, lines: UnfinishedPayLine[], header?: object): ReadyPayment {
  const money = lines.reduce((sum, { info1, payMoney }) => (info1 === 'recharge' ? sum : sum + payMoney), 0);
  return plainPayment(recordedWays(lines), money, { documentNo, header });
}
