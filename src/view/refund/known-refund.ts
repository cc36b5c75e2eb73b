import { isLocked, type SentDocument } from '@/view/pay/sent-document';

interface KnownRefund {
  /** What the cashier reads about it. */
  note: string;
  /** What the next confirmation does. */
  act: string;
}

interface Holder {
  sent: Pick<SentDocument, 'online' | 'isStored' | 'refused' | 'posting'> | null;
}

/** What is known of a refund that has gone out. Null: the next confirmation begins a new one. */
export function knownRefund({ holder, name }: { holder: Holder; name: string }): KnownRefund | null {
  const { sent } = holder;
  if (!sent || !isLocked(holder)) return null;
  if (sent.online.confirmed) return { note: '款项已退回顾客，请勿再付', act: '完成入账' };
  if (sent.online.uncertain) return { note: '还不知道顾客是否已收到退款，请勿另付现金', act: '查询退款结果' };
  if (sent.isStored) return { note: `${name}已保存，款项还没有退回顾客`, act: '重新退款' };
  return sent.posting?.isMissing
    ? { note: `${name}没有保存，请勿另付现金`, act: '重新提交' }
    : { note: `${name}可能已经保存，请勿另付现金`, act: '核对并完成' };
}
