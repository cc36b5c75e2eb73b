/** An exchange that the store has, or may have, while nobody has paid it: it goes on among the exchange records. */
import { exchangeStatus } from '@/view/exchange/exchange-status';
import type { Sale } from '../sale-state';
import { paymentState } from '../saving/sale-stage';

interface LeftExchange {
  /** The number by which its records find it; while the store is silent, that of the new sale. Empty: it isn't open. */
  exchangeNo: string;
  text: string;
}

/** Null: nothing was sent, and nothing of it is left behind. */
export function leftExchange({ returned, stage }: Sale): LeftExchange | null {
  if (!returned?.exchange || !stage) return null;
  const status = exchangeStatus(returned.sale?.salesNo ?? '');
  const unpaid = status.end === 'done' && status.data?.orderFlag === 'fail' ? status.data : null;
  const salesNo = status.end === 'done' ? '' : stage.document.saved?.salesNo;
  const exchangeNo = unpaid?.exchangeNo ?? salesNo ?? '';
  const text = unpaid
    ? `退换货单${exchangeNo}${paymentState(stage)}，已留在退换货记录中，请在那里继续处理。`
    : '换货可能已经保存，请先在退换货记录中核对，再决定是否重新换货。';
  return { exchangeNo, text };
}
