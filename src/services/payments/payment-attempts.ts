/**
 * Documents that are paid before they are saved. Until then only the till knows what the customer's phone was asked
 * for, so it stands here with all that is to be saved.
 */
import { maskedText } from '@/core/calls/masked-call';
import { paymentList } from './payment-list';

export interface PaymentAttempt<Document = unknown> {
  /** The document that is paid. */
  salesNo: string;
  /** The pay line that the provider was asked for. */
  payId: string;
  payWay: string;
  time: string;
  document: Document;
}

export const posOnlinePayAttempts = 'posOnlinePayAttempts.json';

const { entries, change } = paymentList<PaymentAttempt>(posOnlinePayAttempts);

const without = (salesNo: string) => (attempts: PaymentAttempt[]) =>
  attempts.filter((attempt) => attempt.salesNo !== salesNo);

export const paymentAttempts = {
  entries,
  /** Whether it has reached the disk, without passwords and codes. A document has one attempt at a time. */
  add: (attempt: PaymentAttempt): boolean =>
    change((attempts) => [
      ...without(attempt.salesNo)(attempts),
      JSON.parse(maskedText(JSON.stringify(attempt))) as PaymentAttempt,
    ]),
  /** The provider has clearly said no, or the document is saved. */
  remove: (salesNo: string): void => {
    if (entries().some((attempt) => attempt.salesNo === salesNo)) change(without(salesNo));
  },
};
