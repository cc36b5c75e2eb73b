/**
 * How far store and provider have come with a document, whichever it is. Whatever it has reached is never done
 * again: what was sent goes out once more only as it was, what was charged is only booked.
 */
import { reactive } from 'vue';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { type PaymentAttempt, paymentAttempts } from '@/services/payments/payment-attempts';
import { newOnlineStage, type OnlineStage } from './online/online-payment';
import type { ReadyPayment } from './pay-screen';

/** What saving and booking read of a payment or refund. */
export interface SentMoney {
  date: string;
  /** The number that the document had before it was sent. */
  documentNo: string;
}

export interface SentDocument<Payment extends SentMoney = ReadyPayment> {
  /** The store takes two saves with one id for the same document. */
  requestId: string;
  /** As sent. */
  payment: Payment;
  /** The document as the store has it; null until the store has said so. */
  saved: SettlementResult | null;
  /** The store has it with this payment, and not with an earlier one that was refused. */
  isStored: boolean;
  /** The store has the document, or once didn't answer: then it may have it, whatever it has said since. */
  mayBeStored: boolean;
  online: OnlineStage;
  /** Clearly refused before any money had moved: the cashier may enter another payment. */
  refused: boolean;
  /** The payment with which the document was saved went through after all: its lines, as the store has them. */
  found?: UnfinishedPayLine[];
}

/** What a sent document hangs on: its cart or form, or its number. It outlives the dialog. */
export interface DocumentHolder<Payment extends SentMoney = ReadyPayment> {
  sent: SentDocument<Payment> | null;
}

/** Nothing may be entered any more: the next confirmation finishes what was sent. */
export const isLocked = ({ sent }: { sent: Pick<SentDocument, 'refused'> | null }): boolean =>
  sent !== null && !sent.refused;

/** Lists and details are read anew at each opening, so what had its number before it was paid is found by it. */
export const sentByNumber = reactive(new Map<string, SentDocument>());

/** Why a cart may not go on with a document that the records have begun to pay and not finished; null when it may. */
export const openInRecords = (documentNo: string): string | null =>
  isLocked({ sent: sentByNumber.get(documentNo) ?? null })
    ? `销售单${documentNo}在销售记录中的收款尚未完成，请在那里继续，不要重复收款。`
    : null;

/**
 * Documents that were paid or cancelled among the records while the cart that had sent them was kept. It may neither be
 * paid again nor go on with what is cancelled.
 */
export const endedInRecords = new Map<string, 'paid' | 'cancelled'>();

export function holderOf(documentNo: string): DocumentHolder {
  if (!documentNo) return { sent: null };
  const attempt = paymentAttempts.entries().find(({ salesNo }) => salesNo === documentNo);
  if (attempt && !sentByNumber.has(documentNo)) sentByNumber.set(documentNo, beforeRestart(attempt));
  return {
    get sent() {
      return sentByNumber.get(documentNo) ?? null;
    },
    set sent(document) {
      if (document) sentByNumber.set(documentNo, document);
      else sentByNumber.delete(documentNo);
    },
  };
}

type Kept = Pick<SentDocument, 'requestId' | 'payment'>;

/** All that a till knows of a document that it was paying when it died. Whether money was taken, the provider knows. */
function beforeRestart({ document, payWay, payId }: PaymentAttempt): SentDocument {
  const online = { ...newOnlineStage(1), uncertain: true, payWay, payId };
  return { ...(document as Kept), saved: null, isStored: false, mayBeStored: false, online, refused: false };
}

/** Before the customer's phone is charged for a document that the store doesn't have yet. */
export const keepAttempt = ({ requestId, payment, online }: SentDocument): boolean =>
  paymentAttempts.add({
    salesNo: payment.documentNo,
    payId: online.payId,
    payWay: online.payWay,
    time: payment.date,
    document: { requestId, payment } satisfies Kept,
  });
