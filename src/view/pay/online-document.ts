/**
 * The online payment of a saved document, from the first attempt to the booking: taken once, booked once, and
 * asked about before it is tried again. What is known of it hangs on the document and outlives the dialog.
 */
import type { SettlementResult } from '@/backend/contract/settlement';
import { nodeAjax } from '@/core/backend';
import { hasOperation, runOperation } from '@/core/operations';
import { bookOnlinePayment } from './online-booking';
import {
  askForPayment,
  type ConfirmedPayment,
  type FailedPayment,
  type OnlinePayment,
  type PaymentEnd,
  payOnline,
} from './online-payment';
import { wantsToPayAgain } from './pay-again';
import { inLine, type Refusal } from './pay-screen';

export interface OnlineStage {
  attempts: number;
  /** Money may have been taken: the provider is asked before anything else. */
  uncertain: boolean;
  /** Money was taken. It only has to be booked. */
  confirmed: ConfirmedPayment | null;
  booked: boolean;
}

export const newOnlineStage = (attempts = 0): OnlineStage => ({
  ...{ attempts, uncertain: false, confirmed: null, booked: false },
});

/** A document of any screen, as the provider and the store are told of its payment. */
export interface OnlineDocument {
  stage: OnlineStage;
  document: SettlementResult;
  /** The settlement type. */
  type: string;
  payment: OnlinePayment;
  /** The pay-way key, or the ways of a combination as JSON text. */
  payWay: string;
  /** Whether the store lets the document be paid another time. */
  mayPayAgain(): boolean;
}

/** Null: the store holds the payment. */
export async function payDocument(owed: OnlineDocument): Promise<Refusal | null> {
  const { stage, payment } = owed;
  const earlier = await learnOfPayment(owed);
  // What is still open may yet be paid. Without a new code the question was all.
  if (earlier && (stage.uncertain || !payment.authcode)) return earlier.failed;
  return (stage.confirmed ? null : await take(owed)) ?? book(owed);
}

/** Asks the provider about an earlier attempt whose end isn't known. Null: there is none, or it has paid. */
export async function learnOfPayment(owed: OnlineDocument): Promise<FailedPayment | null> {
  return owed.stage.uncertain ? remember(owed, await askForPayment(owed.payment)) : null;
}

async function take(owed: OnlineDocument): Promise<Refusal | null> {
  const { stage, payment } = owed;
  const repeat = stage.attempts > 0;
  if (repeat && !((await wantsToPayAgain()) && owed.mayPayAgain())) return inLine('');
  stage.attempts += 1;
  // Until the answer has come, money may have moved.
  stage.uncertain = true;
  return remember(owed, await payOnline(payment, repeat))?.failed ?? null;
}

function remember(owed: OnlineDocument, end: PaymentEnd): FailedPayment | null {
  const failure = 'failed' in end ? end : null;
  owed.stage.uncertain = failure?.uncertain ?? false;
  if ('confirmed' in end) owed.stage.confirmed = end.confirmed;
  if (failure && !failure.unnumbered) recordFailure(owed);
  return failure;
}

function recordFailure({ document, type }: OnlineDocument): void {
  const call = ['com.qom.pos.goods.GoodsBaseUtils', 'updateSalesPayFailOperate', document.salesNo] as const;
  nodeAjax([...call, type, false], { alert: true, unreachable: (failure) => console.error(failure) });
  if (hasOperation('selectHideOrderNum')) runOperation('selectHideOrderNum');
}

function book({ stage, document, payWay, type }: OnlineDocument): Refusal | null {
  if (stage.confirmed)
    stage.booked = bookOnlinePayment(stage.confirmed, { paySeqWay: document.paySeqWay, payWay, type });
  return stage.booked ? null : inLine(`已收款，单据${document.salesNo}尚未入账。请再次确认，不会重复收款。`);
}
