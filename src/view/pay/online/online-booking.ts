/** Tells the store of an online payment that was taken. Saying it again changes nothing. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { onlinePayJournal, type PaymentJournal } from '@/services/payments/payment-journal';
import { inLine, type PayStep, type ReadyPayment } from '../pay-screen';
import { keepAttempt, type SentDocument, type SentMoney } from '../sent-document';
import { type ConfirmedPayment, type Outcome, paymentKind } from './online-payment';

export interface Booking {
  /** Pay id to pay way. */
  paySeqWay: Record<string, string>;
  /** The pay-way key, or all ways of a combination as JSON text. */
  ways: string;
  type: string;
  /** "订单支付", "运费支付", … */
  purpose: string;
  documentNo: string;
  /** Without them `paymentParameters` go along. */
  parameters?: Record<string, unknown>;
}

interface Promotion {
  promotionId: string;
  scope: string;
  amount: number;
}

/** The discounts that the payment channel gave. */
export function channelPromotions({ promotionDetail }: ConfirmedPayment): Promotion[] {
  try {
    const told: (Promotion & { promotion_id?: string })[] = JSON.parse(promotionDetail || '[]');
    // Channels name the promotion's number in two ways.
    return told.map(({ promotion_id, ...given }) => ({
      ...given,
      promotionId: given.promotionId || promotion_id || '',
    }));
  } catch (failure) {
    console.error('支付优惠信息无法读取', promotionDetail, failure);
    return [];
  }
}

/** The call that books a payment. */
export function bookingOf(paid: ConfirmedPayment, booking: Booking) {
  const { paySeqWay, ways, type, purpose, documentNo } = booking;
  const { trxid, chnltrxid = '', ordertrxid = '' } = paid;
  const parameters = toJson(booking.parameters ?? paymentParameters(paid));
  const call = [GOODS, 'updateSalesPayParam', toJson(paySeqWay)] as const;
  const numbers = [documentNo, chnltrxid, trxid] as const;
  return [...call, ...numbers, ways, type, purpose, parameters, ordertrxid] as const;
}

/** What goes along with a payment; without one there are only the prepared goods. */
export function paymentParameters(paid: ConfirmedPayment | null): Record<string, unknown> {
  const prepareGoods = setting('posPrepareGoods');
  if (!paid) return { prepareGoods };
  const wxPromotionInfo = channelPromotions(paid)
    .map(({ promotionId, scope, amount }) => `${promotionId}|${scope}|${amount},`)
    .join('');
  const { settlementAmount } = paid;
  return { wxPromotionInfo, prepareGoods, settlementAmount };
}

/** Writes the payment down before the store is told. */
export const keepUntilBooked = (paid: ConfirmedPayment, kind?: DocumentKind): void =>
  onlinePayJournal.add({
    salesNo: paid.reqsn,
    trxId: paid.trxid,
    transNo: paymentKind.channelNo(paid),
    kind,
  });

/** A payment that the provider once confirmed, though he says no now. The store hasn't heard of it yet, and it stays paid. */
export function confirmedBefore(salesNo: string, verdict: Outcome['verdict']): ConfirmedPayment | null {
  const entry = onlinePayJournal.entries().findLast((each) => each.salesNo === salesNo);
  if (!entry?.trxId || verdict !== 'notTaken') return null;
  return { reqsn: salesNo, trxid: entry.trxId, chnltrxid: entry.transNo };
}

/** Where the till keeps the payment until the store has it, and what the cashier reads meanwhile. */
export interface KeptUntilBooked {
  journal: PaymentJournal;
  notBooked(documentNo: string, reason: string): string;
}

const keptPayment: KeptUntilBooked = {
  journal: onlinePayJournal,
  notBooked: (number, reason) => `已收款，单据${number}尚未入账：${reason}。请再次确认，不会重复收款。`,
};

/** The step that tells the store of the money, where it has saved the document before. */
export const book = <Payment extends SentMoney = ReadyPayment>(
  booking: (sent: SentDocument<Payment>, paid: ConfirmedPayment) => Booking,
  { journal, notBooked }: KeptUntilBooked = keptPayment,
): PayStep<Payment> => ({
  run(sent) {
    const { online, saved } = sent;
    if (!online.confirmed) return null;
    if (!online.booked) {
      const answer = answerTo(bookingOf(online.confirmed, booking(sent, online.confirmed)));
      if (answer.end !== 'done') return inLine(notBooked(saved?.salesNo ?? '', refusalIn(answer)));
      online.booked = true;
      // From here on only this tells a restarted till that the money has moved.
      if (sent.account) keepAttempt(sent as SentDocument<SentMoney> as SentDocument);
    }
    journal.remove(online.confirmed.reqsn);
    return null;
  },
});
