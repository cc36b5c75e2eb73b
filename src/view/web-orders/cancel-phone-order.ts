/*
 * Sends one cancellation and turns what comes back into an `Answer`. The callbacks fill `answer`,
 * so they must run before `nodeAjax` returns.
 */
import { PHONE_ORDERS } from '@/backend/contract/classes';
import { type Answer, type BackendReply, nodeAjax } from '@/core/calls/backend';

/** An order by phone is cancelled only where the answer's `success` says so. */
export function cancelPhoneOrder(orderNo: string): Answer<unknown> {
  let answer: Answer<unknown> = { end: 'unknown' };
  const take = ({ success, info }: BackendReply) => {
    const text = typeof info === 'string' ? info : '';
    answer =
      success === true
        ? { end: 'done', data: null, info: text }
        : { end: 'refused', data: null, info: text || '订单没有取消' };
  };
  nodeAjax([PHONE_ORDERS, 'cancelPhoneSales', orderNo], {
    success: take,
    error: take,
    // Silence leaves `answer` at 'unknown', so it isn't reported as a refusal.
    unreachable: () => {},
  });
  return answer;
}
