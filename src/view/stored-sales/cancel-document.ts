/** An unpaid document is given up. What its customer has paid after all completes it instead. */
import { refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { tellInPassing, warnInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { documentKinds } from '@/services/payments/document-kinds';
import { linesUnread } from '@/view/pay/later/unfinished-payment';
import { finishPayment } from './finish-payment';
import { askAboutMoney, holdsCash, markAsEnded, type OpenDocument } from './open-document';

export async function cancelDocument(open: OpenDocument): Promise<void> {
  if (!open.cancel) return;
  const refusal = open.mayAsk('cancel');
  if (refusal !== null) {
    await warn(refusal);
    return;
  }
  const known = await askAboutMoney(open);
  if (known.end === 'taken') {
    if (await holdsCash(open, known.found)) await finishPayment(open, known.found);
    else warnInPassing('顾客已用手机付款，订单没有取消。要退款请先完成收款，再退货。');
  } else if (known.end === 'unread') await warn(`${linesUnread}订单没有取消。`);
  else if (known.end !== 'open') await askToCancel(open, open.cancel, '');
  else if (setting('posOnlineCancelFlag'))
    await askToCancel(open, open.cancel, `还不知道顾客是否已付款：${known.text}\n`);
  else await warn(`${known.text}\n顾客可能已付款，订单没有取消。`);
}

async function askToCancel(
  open: OpenDocument,
  { question, buttons = { confirm: '是', cancel: '否' }, run, done }: NonNullable<OpenDocument['cancel']>,
  known: string,
): Promise<void> {
  const answer = await warn(known + question, { ...buttons, cancelFirst: true });
  if (answer !== 'confirm') return;
  const cancelled = run();
  if (cancelled.end === 'refused') {
    await warn(refusalIn(cancelled), { kind: 'error' });
    return;
  }
  const document = `${documentKinds[open.kind].name}${open.no}`;
  const isSure = cancelled.end === 'done';
  if (isSure) tellInPassing(done);
  else warn(`没有收到门店系统的答复，${document}可能已经取消，请在列表中核对。`);
  markAsEnded(open, 'cancelled');
  open.holder.sent = null;
  open.changed.givenUp(isSure ? open.no : undefined);
}
