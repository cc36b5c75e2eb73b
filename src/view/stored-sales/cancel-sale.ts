/** An unpaid sale is given up. What its customer has paid after all completes it instead. */
import { reasonOf } from '@/core/calls/backend';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { linesUnread } from '@/view/pay/later/unfinished-payment';
import { endedInRecords } from '@/view/pay/sent-document';
import { allAgree, askAboutMoney, finishPayment, isFromHere, type OpenSale, warn } from './open-sale';

/**
 * Asks about the money before anything is cancelled: money that was found goes to `finishPayment`,
 * and unread pay lines stop it. Where the answer stays open, only `posOnlineCancelFlag` lets the
 * cashier go on, and the question then begins with that doubt.
 */
export async function cancelSale(sale: OpenSale): Promise<void> {
  if (!(await allAgree(isFromHere(sale, 'cancel')))) return;
  const known = await askAboutMoney(sale);
  if (known.end === 'taken') await finishPayment(sale, known.found);
  else if (known.end === 'unread') await warn(`${linesUnread}订单没有取消。`);
  else if (known.end !== 'open') await askToCancel(sale, '');
  else if (setting('posOnlineCancelFlag')) await askToCancel(sale, `还不知道顾客是否已付款：${known.text}\n`);
  else await warn(`${known.text}\n顾客可能已付款，订单没有取消。`);
}

async function askToCancel({ salesNo, holder, done, cancel, texts }: OpenSale, known: string): Promise<void> {
  const answer = await warn(known + texts.askToCancel, { confirm: '是', cancel: '否', cancelFirst: true });
  if (answer !== 'confirm') return;
  const cancelled = cancel();
  // Only a clear refusal stops here, with the sale's state untouched. A lost answer goes on below,
  // since the store may have cancelled it.
  if (cancelled.end === 'refused') {
    await warn(reasonOf(cancelled), { kind: 'error' });
    return;
  }
  if (cancelled.end === 'done') tellInPassing(texts.cancelled);
  else warn(`没有收到门店系统的答复，销售单${salesNo}可能已经取消，请在列表中核对。`);
  // Set for an unanswered cancel too, so what was sent is dropped in both cases before `done`
  // runs.
  endedInRecords.set(salesNo, 'cancelled');
  holder.sent = null;
  done();
}
