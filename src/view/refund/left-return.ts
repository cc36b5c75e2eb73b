/**
 * Goods came back, the store hasn't said whether it has the return, and the cashier has gone on. It waits at his screen
 * with all else that wasn't answered: nothing of it is sent any more, and nobody is paid before the store is found with it.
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

/** Its dialog and its cart are gone. What the store has is found among its records, and named until it is finished. */
export function leaveReturnOpen(sent: SentRefund | null): void {
  if (sent?.isStored) findLeftDocuments();
  else if (sent?.posting) leaveOpen(goodsReturnOnce, submittedOf(sent, goodsReturnOnce));
}
