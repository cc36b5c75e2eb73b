import { SEND_HOME } from '@/backend/contract/classes';
import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { tellRefusal } from './tell-refusal';

/** With which sales the goods of a delivery, or of its bill, were bought. Null: the cashier knows why there are none. */
export function soldGoods(
  method: 'querySendHomeDetailList' | 'queryTakeOutDetailRelsList',
  no: string,
): GoodsSalesDetail[] | null {
  const answer = answerTo([SEND_HOME, method, no]);
  const lines = (answer.end === 'done' && answer.data?.goodsSalesDetail) || [];
  if (lines.length > 0) return lines;
  const isEmpty = answer.end === 'done' && answer.data !== null;
  tellRefusal(refusalIn(answer) ?? (isEmpty ? '请稍后再查看' : '没有查找到数据'), '操作提示');
  return null;
}
