/** What is known of a refund that has gone out: nothing was paid back, it was, or nobody knows yet. */
import { isLocked } from '@/view/pay/sent-document';
import type { RefundHolder } from './refund';

type KnownRefund = 'mayBeSaved' | 'notPaidBack' | 'unknown' | 'paidBack';

/** Null: the next confirmation begins a new one. */
export function knownRefund(holder: RefundHolder): KnownRefund | null {
  const { sent } = holder;
  if (!sent || !isLocked(holder)) return null;
  if (sent.online.confirmed) return 'paidBack';
  if (sent.online.uncertain) return 'unknown';
  return sent.isStored ? 'notPaidBack' : 'mayBeSaved';
}

/** What the cashier reads about it, and what the next confirmation does. */
export const knownRefundTexts: Record<KnownRefund, { note: string; act: string }> = {
  mayBeSaved: { note: '退货单可能已经保存，请勿另付现金', act: '核对并完成' },
  notPaidBack: { note: '退货单已保存，款项还没有退回顾客', act: '重新退款' },
  unknown: { note: '还不知道顾客是否已收到退款，请勿另付现金', act: '查询退款结果' },
  paidBack: { note: '款项已退回顾客，请勿再付', act: '完成入账' },
};
