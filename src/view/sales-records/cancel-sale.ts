/** An unpaid sale is given up. What its customer has paid after all completes it instead. */
import { answerTo } from '@/core/calls/backend';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { reasonOf } from '@/view/pay/pay-screen';
import { endedInRecords } from '@/view/pay/sent-document';
import { linesUnread } from '@/view/pay/unfinished-payment';
import { allAgree, askAboutMoney, finishPayment, isFromHere, type OpenSale, warn } from './open-sale';

/** The right that it takes, where the shop has it in use. */
export const CANCELS = 'cancelSettlSales';

/**
 * Money is looked into before anything is cancelled. A payment that was found completes the sale,
 * unread payment lines stop the cancelling whatever the settings say, and an open payment lets it
 * go on only with `posOnlineCancelFlag`, the doubt then standing in the question.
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

/**
 * `known` is either empty or a sentence with its own line break, since it is put straight before
 * the question.
 */
async function askToCancel({ salesNo, holder, done }: OpenSale, known: string): Promise<void> {
  const text = `销售单${salesNo}\n${known}是否确定取消订单?`;
  const answer = await warn(text, { confirm: '是', cancel: '否', cancelFirst: true });
  if (answer !== 'confirm') return;
  const cancelled = answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'cancelSettlementSalesNoPay', salesNo]);
  if (cancelled.end === 'refused') {
    await warn(reasonOf(cancelled), { kind: 'error' });
    return;
  }
  if (cancelled.end === 'done') {
    addSalesGrantPermissionsRecord(CANCELS, salesNo);
    tellInPassing(`销售单${salesNo}已取消`);
  } else warn(`没有收到门店系统的答复，销售单${salesNo}可能已经取消，请在列表中核对。`);
  // Reached after silence too: the store may have cancelled the sale, so the till treats it as
  // ended. A refusal has returned above and leaves everything as it was.
  endedInRecords.set(salesNo, 'cancelled');
  holder.sent = null;
  done();
}
