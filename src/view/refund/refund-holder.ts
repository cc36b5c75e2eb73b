/**
 * Keeps the refunds of whole documents. Their lists are read anew, and a till may die: it goes on with exactly what it
 * had sent. The store takes two saves with one id for the same refund.
 */
import type { SettlementResult } from '@/backend/contract/settlement';
import { keyedList } from '@/services/payments/payment-list';
import { newOnlineStage } from '@/view/pay/online/online-payment';
import type { ReadyRefund, RefundHolder, SentRefund } from './refund';
import { refundSilentSince } from './refund-silence';

interface KeptRefund {
  /** The document's number. */
  key: string;
  requestId: string;
  payment: ReadyRefund;
  /** Written down right before the provider is asked for the money. */
  saved: SettlementResult | null;
  /** Written down right before the store is told. */
  posting?: SentRefund['posting'];
}

export const posRefundAttempts = 'posRefundAttempts.json';

const onDisk = keyedList<KeptRefund>(posRefundAttempts);

/** The document that this refund pays back; undefined where the till doesn't hold it. */
export const documentPaidBackBy = (refundNo: string): string | undefined =>
  onDisk.entries().find(({ saved }) => saved?.salesNo === refundNo)?.key;

/** The cashier's screen names each refund until its money is booked, also after a restart. */
export const openRefunds = () =>
  onDisk
    .entries()
    .map(({ payment: { refund, date, total: money } }) => ({ ...refund.document!, date, money }));

export function refundHolderOf(documentNo: string): RefundHolder {
  const kept = onDisk.entries().find(({ key }) => key === documentNo);
  let current = kept ? sentBefore(kept) : null;
  return {
    get sent() {
      return current;
    },
    set sent(sent) {
      current = sent;
      if (!sent) onDisk.remove(documentNo);
    },
    keep: ({ requestId, payment, saved, posting }) =>
      onDisk.add({ key: documentNo, requestId, payment, saved, posting }),
  };
}

export const newSent = (requestId: string, payment: ReadyRefund): SentRefund => ({
  requestId,
  payment,
  saved: null,
  isStored: false,
  refused: false,
  online: newOnlineStage(),
});

function sentBefore({ requestId, payment, saved, posting }: KeptRefund): SentRefund {
  const sent = { ...newSent(requestId, payment), saved, isStored: saved !== null };
  if (saved) Object.assign(sent.online, { uncertain: true, silentSince: refundSilentSince(saved.salesNo) });
  // It may have gone out right before the till died.
  if (!saved) sent.posting = posting ?? { silentSince: payment.date };
  return sent;
}
