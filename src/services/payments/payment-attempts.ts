/**
 * Payments of which only the till knows: their documents are paid before they are saved, or belong to an account whose
 * money changes. Each stands here with all that is to be sent, so that a till that dies goes on with exactly that.
 */
import type { DocumentKind } from './document-kinds';
import { keyedList } from './payment-list';

export interface PaymentAttempt<Document = unknown> {
  /** The document's number, or the account: each has one attempt at a time. */
  key: string;
  kind: DocumentKind;
  /** The document that the provider is asked about; empty until the store has given it a number. */
  salesNo: string;
  /** The pay line that the provider was asked for; empty while no phone was charged. */
  payId: string;
  payWay: string;
  time: string;
  /** When the provider was asked, as long as he hasn't answered. */
  silentSince?: string;
  /** The store was to save the document with its payment, and hasn't said whether it has. */
  isUnanswered?: true;
  /** The money goes to the customer. */
  paysBack?: true;
  /** The provider has said yes, whatever he says later. */
  isTaken?: true;
  document: Document;
}

export const posOnlinePayAttempts = 'posOnlinePayAttempts.json';

/** An attempt goes once the provider or the store has clearly said no, or all is done. */
export const paymentAttempts = keyedList<PaymentAttempt>(posOnlinePayAttempts);
