/**
 * The phone payment of a stored document that was never finished. The provider is asked what became of it, and what
 * he has taken is booked. Nothing is ever charged here, and the cashier goes on meanwhile.
 */

import { toJson } from '@/backend/contract';
import { GOODS, PAYMENT } from '@/backend/contract/classes';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { type Answer, answerLater } from '@/core/calls/backend';
import { momentOf } from '@/core/dates';
import { showBusy } from '@/core/screen/busy-overlay';
import { inFen, inYuan, type Money } from '@/services/money';
import { type DocumentKind, documentKinds } from '@/services/payments/document-kinds';
import { onlinePayJournal } from '@/services/payments/payment-journal';
import { phoneAttempts, silentSinceOf } from '@/services/payments/payment-traces';
import { verdictOf } from '@/services/payments/provider-verdict';
import { knownLater } from '@/services/sent-once';
import { type Booking, bookingOf, confirmedBefore, keepUntilBooked } from '../online/online-booking';
import { type ConfirmedPayment, paymentKind } from '../online/online-payment';
import type { PayWayKey } from '../payable';
import { isOnline } from '../ways/pay-way-choice';
import { type BookOf, waysAsBooked } from './stored-payment';

/** What the provider says about a payment. */
export type PaymentEnd =
  | { end: 'paid'; payment: ConfirmedPayment }
  /** He has taken nothing, and won't any more. */
  | { end: 'unpaid'; text: string }
  /**
   * It may still be paid, or the provider can't be asked. `noNumbers`: it is paid, but can't be booked yet.
   * `onlyCustomerKnows`: the provider knows nothing of it, and it can't be on its way to him any more.
   */
  | { end: 'open'; text: string; noNumbers?: true; onlyCustomerKnows?: boolean }
  /** No phone was to pay. */
  | { end: 'none' };

/** How a document was to be paid; null while nobody can say. */
export async function payLinesOf(documentNo: string): Promise<UnfinishedPayLine[] | null> {
  const lines = await answerLater([GOODS, 'queryGoodsSalesAllGoodsSalesPay', documentNo]);
  return lines.end === 'done' ? (lines.data ?? []) : null;
}

/** The line that the customer pays with his phone; of several the last counts. */
export const onlineLine = <Line extends Pick<UnfinishedPayLine, 'payWay'>>(lines: Line[]): Line | undefined =>
  lines.findLast(({ payWay }) => app.shopPayWays.some((way) => way.type === payWay && isOnline(way)));

/**
 * Another till may have taken the money for a document meanwhile. Its pay lines tell whether the phone payment of this
 * till is among them.
 */
export async function phoneInRecords(salesNo: string): Promise<'there' | 'missing' | 'noLines' | 'unread'> {
  const attempt = phoneAttempts().find((begun) => begun.salesNo === salesNo);
  const entry = onlinePayJournal.entries().findLast((each) => each.salesNo === salesNo && each.trxId);
  if (!attempt && !entry) return 'there';
  const lines = await payLinesOf(salesNo);
  if (!lines) return 'unread';
  if (lines.length === 0) return 'noLines';
  const numbers = [entry?.trxId, entry?.transNo].filter(Boolean);
  const isThere = attempt
    ? lines.some(({ id, payWay, info2, payNo }) => {
        const isNamed = id === attempt.payId || numbers.includes(info2) || numbers.includes(payNo);
        return isNamed || (payWay === attempt.payWay && !info2 && !payNo);
      })
    : // The document was saved with its pay line, whose number the till doesn't keep.
      onlineLine(lines) !== undefined;
  return isThere ? 'there' : 'missing';
}

/** Follows the document's number. */
export const paidTwice = '已由其他方式付清，顾客的手机又付了一次，请把手机付的款退还顾客';

type AskedLine = Pick<UnfinishedPayLine, 'id' | 'payWay' | 'info2' | 'createDate'> &
  Partial<Pick<UnfinishedPayLine, 'payMoney'>>;

/** What the provider knows a payment by: the document's number, and its pay line unless another is named. */
interface AskedPayment {
  no: string;
  payId?: string;
  /** If given, the provider is told an amount too: that of the pay line, or else this. */
  money?: Money;
  /** The provider's own number and time of the payment, in place of the pay line's. */
  trade?: { no: string; date: string };
  /** The way to ask about if no pay line is a phone's: the shop may have given that way up since. */
  payWay?: PayWayKey;
}

/** Asks the provider in the background: the cashier may go on meanwhile. */
export async function askAboutPayment(
  { no, payId, money, trade, payWay }: AskedPayment,
  lines: AskedLine[],
): Promise<PaymentEnd> {
  const ownLine = payWay === undefined ? null : { id: '', payWay, info2: '', createDate: '' };
  const line: AskedLine | null = onlineLine(lines) ?? ownLine;
  if (!line) return { end: 'none' };
  const salesDate = momentOf(trade?.date ?? line.createDate);
  const request = toJson({
    payWay: line.payWay,
    reqsn: no,
    payId: payId ?? line.id,
    trxamt: money === undefined ? undefined : inFen(inYuan(line.payMoney ?? money)),
    oldtrxid: onlinePayJournal.lastTrxId(no) || (trade?.no ?? line.info2),
    salesDate,
  });
  const answer = await answerLater([PAYMENT, 'query', request]);
  if (answer.end === 'unknown') return { end: 'open', text: '支付平台没有应答，请稍后再试' };
  const told = (answer.data ?? {}) as ProviderAnswer;
  const verdict = verdictOf(told);
  const text = told.errmsg || answer.info || '支付平台没有说明结果，请稍后再试';
  if (verdict !== 'taken') {
    const cannotSay = verdict === 'untold' && !onlinePayJournal.lastTrxId(no);
    // The payment may still be on its way to the provider.
    const later = knownLater(silentSinceOf(no) ?? (cannotSay ? salesDate : undefined));
    const known = text + (later && `，请${later}再次查询`);
    const payment = confirmedBefore(no, verdict);
    if (payment) return { end: 'paid', payment };
    if (verdict === 'notTaken' && !later) return { end: 'unpaid', text: known };
    return { end: 'open', text: known, onlyCustomerKnows: cannotSay && !later };
  }
  const { trxid, chnltrxid, ordertrxid } = told;
  if (answer.end === 'refused' || !trxid || !(chnltrxid || ordertrxid))
    return { end: 'open', text: '已付款，但支付平台没有给出交易单号，请稍后再试', noNumbers: true };
  // Some channels don't repeat the document's number.
  return { end: 'paid', payment: { ...told, trxid, reqsn: told.reqsn || no } };
}

/** What a found payment is for, as the store is told. */
type BookingHead = Pick<Booking, 'type' | 'purpose' | 'documentNo' | 'parameters'> &
  Partial<Pick<Booking, 'ways' | 'paySeqWay'>> & {
    /** What is told of each of the member's books, where that isn't what it holds by now. */
    bookOf?: BookOf;
  };

/** The payment with which a document was saved: how it is asked about, and how it is booked when it went through. */
export interface FirstPayment {
  kind: DocumentKind;
  /** The number by which the cashier knows the document. */
  no: string;
  /** The document's pay lines, where they aren't asked for by that number. */
  payLines?(): Promise<UnfinishedPayLine[] | null>;
  /** What the provider is asked, where he doesn't know the document by that number. */
  asked?: AskedPayment;
  booking(paid: ConfirmedPayment): BookingHead;
}

export interface FoundPayment {
  lines: UnfinishedPayLine[];
  payment: ConfirmedPayment;
}

/** What became of the first payment. Null: the pay lines can't be read, so nothing may go on. */
export async function askAboutFirst({
  no,
  payLines = () => payLinesOf(no),
  asked = { no },
}: FirstPayment): Promise<{ verdict: PaymentEnd; lines: UnfinishedPayLine[] } | null> {
  const end = showBusy(paymentKind.asking, true);
  try {
    const lines = await payLines();
    return lines && { verdict: await askAboutPayment(asked, lines), lines };
  } finally {
    end();
  }
}

export const linesUnread = '没有读到该单的支付记录，无法核对顾客是否已付款。请稍后再试。';

export const headOf = (kind: DocumentKind, documentNo: string): BookingHead => ({
  type: documentKinds[kind].type,
  purpose: kind === 'takeOut' ? '运费支付' : '订单支付',
  documentNo,
  bookOf: kind === 'service' ? bookAsPaid : undefined,
});

/** A payment that was found, as the store books it. */
export const foundBooking = (
  lines: UnfinishedPayLine[],
  { bookOf = bookAsHeld, ...head }: BookingHead,
): Booking => ({
  paySeqWay: Object.fromEntries(lines.map(({ id, payWay }) => [id, payWay])),
  ways: toJson(waysAsBooked(lines, bookOf)),
  ...head,
});

const bookAsHeld = ({ info4, payWay, payName, payMoney, balance, giftBalance }: UnfinishedPayLine) => ({
  id: info4 || '',
  key: payWay,
  name: payName || '会员卡支付',
  useMoney: payMoney,
  realBalance: balance,
  giftBalance,
});

/** What the payment has used of the member's own money, and of what was given to him; some stores write it below 0. */
export function bookAsPaid(line: UnfinishedPayLine) {
  const given = Math.abs(Number(line.exField4 ?? 0));
  const own = Math.abs(Number(line.exField3 ?? 0));
  return { ...bookAsHeld(line), realBalance: own, giftBalance: given, giftRefundMoney: given };
}

/** Tells the store of a payment that was found. Saying it again changes nothing. */
export async function bookFoundPayment(
  { payment, lines }: FoundPayment,
  kind: DocumentKind,
  head = headOf(kind, payment.reqsn),
): Promise<Answer<boolean | string>> {
  keepUntilBooked(payment, kind);
  const answer = await answerLater(bookingOf(payment, foundBooking(lines, head)));
  if (answer.end === 'done') onlinePayJournal.remove(payment.reqsn);
  return answer;
}
