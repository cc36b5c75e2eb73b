/** An unpaid document is given up. What its customer has paid after all completes it instead. */
import { refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { tellInPassing, warnInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { documentKinds } from '@/services/payments/document-kinds';
import { forgetPayment } from '@/services/payments/payment-traces';
import { linesUnread } from '@/view/pay/later/unfinished-payment';
import type { Refusal } from '@/view/pay/pay-screen';
import { finishPayment } from './finish-payment';
import { askAboutMoney, holdsCash, markAsEnded, mayStillBePaid, type OpenDocument } from './open-document';
import { takenForAccount, takenForDocument, toReturn } from './taken-money';

export async function cancelDocument(open: OpenDocument): Promise<void> {
  if (!open.cancel) return;
  const refusal = open.mayAsk('cancel');
  if (refusal !== null) {
    await warn(refusal);
    return;
  }
  const known = await askAboutMoney(open);
  if (known.end === 'taken') {
    const refused = open.holder.sent?.saveRefusal;
    if (await holdsCash(open, known.found)) await finishPayment(open, known.found, paysPhoneBack(open));
    else if (refused) await paysPhoneBack(open)({ text: refused });
    else warnInPassing('顾客已用手机付款，订单没有取消。要退款请先完成收款，再退货。');
  } else if (known.end === 'unread') await warn(`${linesUnread}订单没有取消。`);
  else if (known.end === 'open' && !known.onlyCustomerKnows && !setting('posOnlineCancelFlag'))
    await warn(`${known.text}\n顾客可能已付款，订单没有取消。`);
  else if (!(await mayStillBePaid(open, '订单没有取消'))) {
    const unsure = known.end === 'open' ? `还不知道顾客是否已付款：${known.text}\n` : '';
    await askToCancel(open, open.cancel, unsure);
  }
}

/** The store won't put what the phone has paid onto its account, such as for an order that was repaid meanwhile. */
const paysPhoneBack =
  (open: OpenDocument) =>
  ({ text }: Refusal) =>
    askToCancel(open, open.cancel!, `${text}\n顾客的手机已付款。取消后请退还顾客。\n`);

async function askToCancel(
  open: OpenDocument,
  { question, buttons = { confirm: '是', cancel: '否' }, run, done }: NonNullable<OpenDocument['cancel']>,
  known: string,
): Promise<void> {
  const answer = await warn(known + question, { ...buttons, cancelFirst: true });
  if (answer !== 'confirm') return;
  const isForAccount = open.holder.account !== undefined;
  // Read before cancelling: the store may not keep a cancelled document's pay lines.
  const facts = await (isForAccount ? takenForAccount : takenForDocument)(open);
  const cancelled = run();
  if (cancelled.end === 'refused') {
    // A store may wait until the provider has given the money back.
    const isPhonePaid = Boolean(open.holder.sent?.online.confirmed);
    const first = isPhonePaid ? '\n请先退还顾客手机付的款，再取消。' : '';
    await warn(refusalIn(cancelled) + first, { kind: 'error', facts: isPhonePaid ? facts : undefined });
    return;
  }
  const document = `${documentKinds[open.kind].name}${open.no}`;
  const isSure = cancelled.end === 'done';
  if (isSure) tellInPassing(done);
  const texts = [
    isSure ? '' : `没有收到门店系统的答复，${document}可能已经取消，请在列表中核对。`,
    facts.length > 0 || (isForAccount && known) ? toReturn : '',
  ].filter(Boolean);
  if (texts.length > 0) warn(texts.join('\n'), { facts });
  markAsEnded(open, 'cancelled');
  // The cashier knows what goes back to the customer, and nothing is left to finish.
  if (isForAccount || open.holder.sent?.online.confirmed) forgetPayment(open.asked?.no ?? open.no);
  open.holder.sent = null;
  open.changed.givenUp(isSure ? open.no : undefined);
}
