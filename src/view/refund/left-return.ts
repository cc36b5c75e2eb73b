/**
 * A return that the store hasn't answered, and that the cashier has left. It waits at his screen with all else that
 * wasn't answered: it isn't sent any more, and nobody is paid before the store's records show it.
 */
import type { SettlementResult } from '@/backend/contract/settlement';
import { leaveOpen, type SentOnce } from '@/services/sent-once';
import { foundByHand, savedOnce, submittedOf } from '@/view/pay/save-document';
import { toPayOut } from '@/view/pay/tell-paid';
import { findLeftDocuments } from '@/view/unbooked/left-documents';
import { returnFiled } from './filed-refund';
import { finishReturn } from './finish-return';
import { onlineEntry } from './online-refund';
import { paidNo, refundName, type SentRefund } from './refund';
import { cashBack, saveReturn } from './refund-request';

export const goodsReturnOnce: SentOnce<SentRefund, SettlementResult> = {
  ...savedOnce,
  kind: 'goodsReturn',
  screen: '/collect/index',
  keyOf: ({ payment, requestId }) => paidNo(payment.refund) || requestId,
  nameOf: (sent) => refundName('退货单', sent),
  send: saveReturn,
  look: returnFiled,
  finish(sent, saved) {
    if (!onlineEntry(sent.payment)) finishReturn({ ...sent, saved: saved ?? foundByHand });
  },
  toDo: (sent) =>
    onlineEntry(sent.payment) ? '请在销售记录中核对款项是否已经退回顾客。' : toPayOut(cashBack(sent)),
};

/**
 * The return's dialog and cart are gone. If the store has it, it is found in the store's records, and named until it is
 * finished.
 */
export function leaveReturnOpen(sent: SentRefund | null): void {
  if (sent?.isStored) findLeftDocuments();
  else if (sent?.posting) leaveOpen(goodsReturnOnce, submittedOf(sent, goodsReturnOnce));
}
