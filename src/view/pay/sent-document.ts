/**
 * How far store and provider have come with a document, whichever it is. Whatever it has reached is never done
 * again: what was sent goes out once more only as it was, what was charged is only booked.
 */

import { reactive } from 'vue';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { pick } from '@/core/pick';
import type { Money } from '@/services/money';
import { type DocumentKind, documentKinds, recordsName } from '@/services/payments/document-kinds';
import { type PaymentAttempt, paymentAttempts } from '@/services/payments/payment-attempts';
import { forgetPayment, openAttempts, phoneAttempts } from '@/services/payments/payment-traces';
import type { Submitted } from '@/services/sent-once';
import { newOnlineStage, type OnlineStage } from './online/online-payment';
import type { ReadyPayment } from './pay-screen';

/** What saving and booking read of a payment or refund. */
export interface SentMoney {
  date: string;
  /** The number that the document had before it was sent. */
  documentNo: string;
}

/** A document that has gone out, and what was heard of it. */
interface Posting extends Partial<Omit<Submitted, 'date' | 'sent'>> {
  /** What the store answered once it had the document. */
  answer?: unknown;
  /** The last press has found that the store hasn't got it. */
  isMissing?: boolean;
}

/** A member, a gift card or a credit order whose money changes. Each has at most one open change of each kind. */
export interface Account {
  kind: DocumentKind;
  id: string;
}

export interface SentDocument<Payment extends SentMoney = ReadyPayment> {
  /** What the document hangs on in place of a number. Then it is on the disk from its first call on, however it is paid. */
  account?: Account;
  /** The store takes two saves with one id for the same document. */
  requestId: string;
  /** As sent. */
  payment: Payment;
  /** The document as the store has it; null until the store has said so. */
  saved: SettlementResult | null;
  /** The store has it with this payment, and not with an earlier one that was refused. */
  isStored: boolean;
  /** Payments before this one whose ends nobody knows: the document may be stored with one of them. */
  earlierPayments?: Payment[];
  /** Why the store clearly refused the last save, whatever was paid for the document. */
  saveRefusal?: string;
  online: OnlineStage;
  /** The document's change went to the member's card by a call of its own; 0 where the store has refused it. */
  change?: { onCard: Money };
  /** Clearly refused before any money had moved: the cashier may enter another payment. */
  refused: boolean;
  /** Refused, and its money is to go back: the next payment doesn't begin with what was entered for this one. */
  isToReturn?: boolean;
  /** The money goes to the customer. */
  paysBack?: true;
  /** It has gone out, and the store may have it without having said so. What is posted to an account keeps the answer here. */
  posting?: Posting;
  /** The payment with which the document was saved went through after all: its lines, as the store has them. */
  found?: UnfinishedPayLine[];
  /** That payment was booked as soon as it was found, without the dialog in which a member proves himself. */
  isBookedUnseen?: true;
  /** What the store answered to that booking. */
  booked?: unknown;
}

/** The store has the document, or may get it yet. */
export const mayBeStored = ({ saved, posting, earlierPayments = [] }: AnySent): boolean =>
  saved !== null || posting !== undefined || earlierPayments.length > 0;

type AnySent = Pick<SentDocument<SentMoney>, 'saved' | 'posting' | 'earlierPayments'>;

/** What a sent document hangs on: its cart or form, its number, or an account. It outlives the dialog. */
export interface DocumentHolder<Payment extends SentMoney = ReadyPayment> {
  readonly account?: Account;
  sent: SentDocument<Payment> | null;
}

/** Nothing may be entered any more: the next confirmation finishes what was sent. */
export const isLocked = ({ sent }: { sent: Pick<SentDocument, 'refused'> | null }): boolean =>
  sent !== null && !sent.refused;

/**
 * Documents by their number, changes of an account by the account. Lists and details are read anew at each opening, so
 * what was sent can't hang on them.
 */
export const sentDocuments = reactive(new Map<string, SentDocument>());

/** Why a cart may not go on with a document whose payment was begun in the records and isn't over; null when it may. */
export const openInRecords = (kind: DocumentKind, documentNo: string): string | null =>
  isLocked({ sent: sentDocuments.get(documentNo) ?? null })
    ? `${documentKinds[kind].name}${documentNo}在${recordsName(kind)}中的收款尚未完成，请在那里继续，不要重复收款。`
    : null;

/**
 * Documents that were paid or cancelled among the records while the cart that had sent them was kept. That cart may
 * neither be paid again nor go on with what is cancelled.
 */
export const endedInRecords = new Map<string, 'paid' | 'cancelled'>();

/**
 * What the records have made of a document that was sent elsewhere: it is over there too, or `text` says why nobody may
 * go on with it here.
 */
export function fateInRecords(
  kind: DocumentKind,
  documentNo: string,
): { end: 'paid' | 'cancelled' } | { end: 'open'; text: string } | null {
  const end = endedInRecords.get(documentNo);
  if (end) return { end };
  const text = openInRecords(kind, documentNo);
  return text === null ? null : { end: 'open', text };
}

/** The document is paid: the store has all that the records had sent, and only its last answer was lost. */
export function heardAsPaid(documentNo: string): void {
  const begun = openAttempts().filter(({ salesNo }) => salesNo === documentNo);
  for (const key of [documentNo, ...begun.map((attempt) => attempt.key)]) sentDocuments.delete(key);
  forgetPayment(documentNo);
  endedInRecords.set(documentNo, 'paid');
}

const keyOf = (on: string | Account): string => (typeof on === 'string' ? on : `${on.kind} ${on.id}`);

const keyOfSent = ({ account, payment }: SentDocument<SentMoney>): string =>
  keyOf(account ?? payment.documentNo);

export function holderOf(on: string | Account): DocumentHolder {
  const key = keyOf(on);
  if (!key) return { sent: null };
  const attempt = paymentAttempts.entries().find((begun) => begun.key === key);
  if (attempt && !sentDocuments.has(key)) sentDocuments.set(key, beforeRestart(attempt));
  const account = typeof on === 'string' ? undefined : on;
  return {
    account,
    get sent() {
      return sentDocuments.get(key) ?? null;
    },
    set sent(document) {
      if (document) sentDocuments.set(key, document);
      else sentDocuments.delete(key);
      // What a phone may have paid stays written down until the provider has said no.
      const isOver = !document && (account || phoneAttempts().every((begun) => begun.key !== key));
      if (isOver) paymentAttempts.remove(key);
    },
  };
}

const keptFields = [
  'requestId',
  'payment',
  'account',
  'saved',
  'isStored',
  'earlierPayments',
  'paysBack',
  'posting',
  'online',
] as const;
interface Kept extends Omit<Pick<SentDocument, (typeof keptFields)[number]>, 'online'> {
  online?: OnlineStage;
  /** Earlier versions wrote these in place of a posting, where no account's change was sent. */
  mayBeStored?: boolean;
  silentSince?: string;
}

/**
 * All that a till knows of what it had sent when it died. Whether money was taken the provider knows; once he has said so,
 * nothing that he says later makes that a no.
 */
function beforeRestart({ document, payWay, payId, silentSince }: PaymentAttempt): SentDocument {
  const kept = document as Kept;
  const online = kept.online?.confirmed
    ? kept.online
    : { ...newOnlineStage(payId ? 1 : 0), uncertain: payId !== '', payWay, payId, silentSince };
  const { mayBeStored: wasSent, silentSince: since = kept.payment.date, ...sent } = kept;
  if (wasSent && !sent.saved && !sent.account) sent.posting ??= { silentSince: since };
  return { ...sent, online, refused: false };
}

/**
 * Writes down what is about to be sent, before a phone is charged for a document that the store doesn't have yet, and
 * before an account's first call. False: there is no room, and it would be lost with the till.
 */
export function keepAttempt(sent: SentDocument, kind: DocumentKind = 'sale'): boolean {
  const { payment, account, saved, online, paysBack } = sent;
  return paymentAttempts.add({
    key: keyOfSent(sent),
    kind: account?.kind ?? kind,
    salesNo: saved?.salesNo ?? payment.documentNo,
    payId: online.payId,
    payWay: online.payWay,
    silentSince: online.silentSince,
    time: payment.date,
    paysBack,
    isTaken: online.confirmed ? true : undefined,
    isUnanswered: !account && !saved && mayBeStored(sent) ? true : undefined,
    document: pick(sent, keptFields),
  });
}

/** What the store was told of an account and hasn't answered. Where a phone has paid, its payment is named elsewhere. */
export const unansweredPostings = () =>
  paymentAttempts.entries().flatMap(({ kind, salesNo, payId, paysBack, time, document }) => {
    const { posting, requestId } = document as Kept;
    const isNamed = posting?.name && (!payId || paysBack);
    return isNamed ? [{ kind, no: salesNo || requestId, date: time, name: posting.name! }] : [];
  });

/** For a document that neither store nor provider has, or that both have whole. */
export const dropAttempt = (sent: SentDocument<SentMoney>): void => paymentAttempts.remove(keyOfSent(sent));
