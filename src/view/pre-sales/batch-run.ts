/** Orders of activities become sales one after the other. What is left when the run stops can begin anew. */
import { reactive } from 'vue';
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { type SentEnd, sendOnce, unansweredOf } from '@/services/sent-once';
import { type HandedOut, handOutOnce, noNetwork, type SentHandOut, type Slips } from './sent-hand-out';

interface BatchRun {
  readonly total: number;
  issued: number;
  failed: { id: string; reason: string }[];
  /** Why the others weren't sent; empty while nothing has stopped the run. */
  stopped: string;
  isOver: boolean;
}

export const newBatchRun = (total: number): BatchRun =>
  reactive({ total, issued: 0, failed: [], stopped: '', isOver: total === 0 });

const once = handOutOnce.pre_activity;

const unansweredFor = ({ id }: PreSalesOrder) => unansweredOf(once).find(({ sent }) => sent.order.id === id);

/** What had no answer before may have none again: the others go first. */
const hadNoAnswer = (order: PreSalesOrder): number => Number(unansweredFor(order) !== undefined);

/** The answer may only have settled an earlier pick-up of the order's goods: then the order is still to be issued. */
async function issueOne(sent: SentHandOut): Promise<SentEnd<SentHandOut, HandedOut>> {
  const before = unansweredFor(sent.order);
  const end = await sendOnce(once, sent);
  return end.end === 'earlier' && before?.sent.kind === 'pickUp' ? issueOne(sent) : end;
}

/** The slip of each is on its way before the next order is sent. */
export async function issueAll(
  run: BatchRun,
  orders: PreSalesOrder[],
  slips: Pick<Slips, 'isEnterPrinter' | 'printNum'>,
): Promise<void> {
  for (const order of orders.toSorted((one, other) => hadNoAnswer(one) - hadNoAnswer(other))) {
    const end = await issueOne({
      name: '批量出单',
      kind: 'batch',
      activityType: 'pre_activity',
      order,
      lines: [],
      guideId: null,
      takesAll: false,
      leavesRest: false,
      ...slips,
      isEnterPrinterDeposit: false,
      printNumDeposit: 0,
    });
    if (end.end === 'done') {
      run.issued += 1;
      once.finish(end.sent, end.data);
      continue;
    }
    // The order had been issued before, and only now the store has said so.
    if (end.end === 'earlier') {
      run.issued += 1;
      continue;
    }
    run.failed.push({ id: order.id, reason: end.info });
    if (end.end === 'unknown' || end.data === noNetwork) {
      run.stopped = '网络异常，批量出单任务终止。';
      break;
    }
  }
  run.isOver = true;
}
