/**
 * The phone payment of a stored document that was never finished. The provider is asked what became of it, and what
 * he has taken is booked. Nothing is ever charged here, and the cashier goes on meanwhile.
 */
import { toJson } from '@/backend/contract';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { type Answer, answerLater } from '@/core/calls/backend';
import { datafomat } from '@/core/dates';
import { onlinePayJournal } from '@/services/payment-journal';
import { bookingOf } from './online-booking';
import { type ConfirmedPayment, mayStillComplete } from './online-payment';
import { isOnline } from './pay-way-choice';
import { storedPayMap } from './stored-payment';

/** What the provider says about a payment. */
export type Verdict =
  | { end: 'paid'; payment: ConfirmedPayment }
  /** He has taken nothing, and won't any more. */
  | { end: 'unpaid'; text: string }
  /** It may still be paid, or he can't be asked. */
  | { end: 'open'; text: string };

/** The line that the customer pays with his phone; of several the last counts. */
export const onlineLine = (lines: UnfinishedPayLine[]): UnfinishedPayLine | undefined =>
  lines.findLast(({ payWay }) => app.shopPayWays.some((way) => way.type === payWay && isOnline(way)));

export async function askAboutPayment(documentNo: string, line: UnfinishedPayLine): Promise<Verdict> {
  const request = toJson({
    payWay: line.payWay,
    reqsn: documentNo,
    payId: line.id,
    oldtrxid: onlinePayJournal.lastTrxId(documentNo) || line.info2,
    salesDate: datafomat(line.createDate, 'YYYY-MM-DD HH:mm:ss'),
  });
  const answer = await answerLater(['com.qom.pos.onlinepay.PayMent', 'query', request]);
  if (answer.end === 'unknown') return { end: 'open', text: '支付平台没有应答，请稍后再试' };
  const told = answer.data as ProviderAnswer | null;
  const text = told?.errmsg || answer.info || '支付平台没有说明结果，请稍后再试';
  if (told?.trxstatus !== '0000') {
    const isClearNo = told?.trxstatus && !mayStillComplete(told);
    return { end: isClearNo ? 'unpaid' : 'open', text };
  }
  const { trxid, chnltrxid, ordertrxid } = told;
  if (answer.end === 'refused' || !trxid || !(chnltrxid || ordertrxid))
    return { end: 'open', text: '已付款，但支付平台没有给出交易单号，请稍后再试' };
  // Some channels don't repeat the document's number.
  return { end: 'paid', payment: { ...told, trxid, reqsn: told.reqsn || documentNo } };
}

/** Tells the store of a payment that was found. Saying it again changes nothing. */
export async function bookFoundPayment(
  payment: ConfirmedPayment,
  lines: UnfinishedPayLine[],
): Promise<Answer<boolean>> {
  const ways = toJson(storedPayMap(lines));
  const paySeqWay = Object.fromEntries(lines.map(({ id, payWay }) => [id, payWay]));
  const booking = { paySeqWay, ways, type: 'sales', purpose: '订单支付', documentNo: payment.reqsn };
  const answer = await answerLater(bookingOf(payment, booking));
  if (answer.end === 'done') onlinePayJournal.remove(payment.reqsn);
  return answer;
}
