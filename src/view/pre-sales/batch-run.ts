/** Orders of activities become sales one after the other. What is left when the run stops can begin anew. */
import { reactive } from 'vue';
import type { PreActivityIssueResult, PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { answerLater } from '@/core/calls/backend';
import { newRequestId } from '@/services/request-id';
import { ORDERS } from './order-records';

export interface BatchRun {
  readonly total: number;
  issued: number;
  failed: { id: string; reason: string }[];
  /** Why the others weren't sent; empty while nothing has stopped the run. */
  stopped: string;
  isOver: boolean;
}

export const newBatchRun = (total: number): BatchRun =>
  reactive({ total, issued: 0, failed: [], stopped: '', isOver: total === 0 });

/** The store's word for a network that has failed. */
const noNetwork = '20231120194526';

/** Of orders that may have become sales, although nobody has said so: they are asked for under the same number again. */
const unanswered = new Map<string, string>();

/** `done` is over before the next order is sent. */
export async function issueAll(
  run: BatchRun,
  orders: Pick<PreSalesOrder, 'id'>[],
  done: (issued: PreActivityIssueResult) => void,
): Promise<void> {
  for (const { id } of orders) {
    const requestId = unanswered.get(id) ?? newRequestId();
    unanswered.set(id, requestId);
    const answer = await answerLater([ORDERS, 'preActivityBatchSalesOrDeposit', requestId, id]);
    const isLost = answer.end === 'unknown' || (answer.end === 'refused' && answer.data === noNetwork);
    if (!isLost) unanswered.delete(id);
    if (answer.end === 'done') {
      run.issued += 1;
      if (answer.data) done(answer.data);
    } else run.failed.push({ id, reason: answer.end === 'unknown' ? '没有收到结果' : answer.info });
    if (isLost) {
      run.stopped = '网络异常，批量出单任务终止。';
      break;
    }
  }
  run.isOver = true;
}
