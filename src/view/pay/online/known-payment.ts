import type { DocumentHolder } from '../sent-document';

/** What is known of a payment that has gone out. */
type KnownPayment = 'notTaken' | 'unknown' | 'taken' | 'sent';

/** Null while there is nothing to know. */
export function knownPayment({ sent }: DocumentHolder): KnownPayment | null {
  if (!sent) return null;
  const { online, refused } = sent;
  if (online.confirmed) return 'taken';
  if (online.uncertain) return 'unknown';
  if (!refused) return 'sent';
  return online.attempts > 0 ? 'notTaken' : null;
}

/** What the cashier reads about it, and what the next confirmation does. */
export const knownTexts: Record<KnownPayment, { note: string; act: string }> = {
  notTaken: { note: '顾客没有被扣款', act: '重新支付' },
  unknown: { note: '还不知道顾客是否已付款，请勿另收现金', act: '查询付款结果' },
  taken: { note: '顾客已付款，请勿再收款', act: '完成入账' },
  sent: { note: '该单可能已经保存，请勿重复收款', act: '核对并完成' },
};
