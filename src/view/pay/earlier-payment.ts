/** The store takes a document once. Paid anew after silence or a refusal, it may be there with an earlier payment. */
import { app } from '@/core/application';
import { warn } from '@/core/screen/message-boxes';
import { wayName } from '@/view/refund/refund-entries';
import type { ReadyPayment } from './pay-screen';
import { keysOf } from './payable';
import type { SentDocument } from './sent-document';

const eachOnce = (ways: string[]): string => [...new Set(ways)].sort().join();

export const waysText = ({ paytype }: ReadyPayment): string =>
  keysOf(paytype)
    .map((key) => wayName(app.shopPayWays, key, key))
    .join('、');

/** The earlier payment with which the store has it; undefined where that is the last one, or the store doesn't say. */
export function storedBefore({
  payment,
  saved,
  earlierPayments = [],
}: SentDocument): ReadyPayment | undefined {
  const stored = eachOnce(Object.values(saved?.paySeqWay ?? {}));
  const isStored = ({ paytype }: ReadyPayment) => eachOnce(keysOf(paytype)) === stored;
  return stored === '' || isStored(payment) ? undefined : earlierPayments.find(isStored);
}

/**
 * Only its answer was lost: the store holds it as it was paid then, and has taken nothing for this payment. Slip and
 * drawer go by what it holds.
 */
export function takeStored(sent: SentDocument, earlier: ReadyPayment, name: string): void {
  const { payment } = sent;
  sent.payment = earlier;
  warn(
    `${name}此前已按“${waysText(earlier)}”付清，“${waysText(payment)}”没有入账。刚才多收的款项请退还顾客。`,
  );
}
