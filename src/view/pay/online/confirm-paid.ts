/** The last step: the store says whether the document counts as paid. */
import { GOODS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import { inBox, inLine, type Refusal } from '../pay-screen';
import type { SentDocument } from '../sent-document';

/**
 * Null only when the store answers 'done'. An end of 'unknown' gives an inline text, any other a
 * box with the store's reason or that same text; both carry `unknown: true`, as neither settles
 * whether the money came.
 */
export function unpaidRefusal({ saved }: Pick<SentDocument, 'saved'>): Refusal | null {
  const salesNo = saved?.salesNo ?? '';
  const answer = answerTo([GOODS, 'checkGoodsSalesPaySuccess', salesNo]);
  if (answer.end === 'done') return null;
  const unconfirmed = `销售单${salesNo}已保存，但没有确认支付结果。请再次确认。`;
  const refusal = answer.end === 'unknown' ? inLine(unconfirmed) : inBox(answer.info || unconfirmed, 'error');
  return { ...refusal, unknown: true };
}
