/**
 * The refund of a stored document that was never finished. The provider is asked what became of it, and what he has
 * paid back is booked. Nothing is ever paid back here.
 */
import { toJson } from '@/backend/contract';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { answerTo, type BackendReply, refusalIn } from '@/core/calls/backend';
import { momentOf } from '@/core/dates';
import type { Money } from '@/services/money';
import { onlineRefundJournal } from '@/services/payments/payment-journal';
import { localRefundQuery } from '@/services/payments/payment-service';
import { isAtBank, verdictOf } from '@/services/payments/provider-verdict';
import { knownLater } from '@/services/sent-once';
import { waysAsBooked } from '@/view/pay/later/stored-payment';
import { bookAsPaid, onlineLine } from '@/view/pay/later/unfinished-payment';
import { type Booking, bookingOf } from '@/view/pay/online/online-booking';
import type { ConfirmedPayment } from '@/view/pay/online/online-payment';
import { keepRefund } from './online-refund';
import { refundSilentSince } from './refund-silence';

interface UnfinishedRefund {
  /** Under this the provider was asked for the money. */
  documentNo: string;
  /** All ways over which money went back, as the store has them. */
  lines: UnfinishedPayLine[];
  /** As the store books it: "refund", "退款订单". */
  booking: Pick<Booking, 'type' | 'purpose'>;
  /** What is booked of a member's card or book, where the store has that elsewhere than for a sale. */
  bookOf?(line: UnfinishedPayLine): Partial<BookedBook>;
  /** What the cashier reads before the store's reason, where it can't be booked. */
  notBooked?: string;
}

interface BookedBook {
  name: string;
  realBalance: Money;
  giftBalance: Money;
  giftRefundMoney: Money;
}

/** What is known of the money. Only where it is clear that the customer has none may anything be paid back anew. */
export type RefundEnd =
  /** He has it, and the store knows. */
  | { end: 'booked' }
  /** He has it, and the store has refused to book it, or said nothing: then it may know all the same. */
  | { end: 'unbooked'; text: string }
  /** The bank has sent it back to the shop. */
  | { end: 'sentBack' }
  /** The provider has never heard of this refund, or has refused it. */
  | { end: 'neverPaid' }
  | { end: 'onItsWay' | 'unanswered'; text: string }
  /** None of it went over the provider. */
  | { end: 'offline' };

export async function finishRefund(refund: UnfinishedRefund): Promise<RefundEnd> {
  const { documentNo, lines } = refund;
  const line = onlineLine(lines);
  if (!line) return { end: 'offline' };
  const confirmedBefore = onlineRefundJournal.lastTrxId(documentNo);
  const { isPaidBack, reply } = await askAboutRefund(documentNo, line, confirmedBefore || line.info2);
  if (isPaidBack) return bookFound(refund, reply!);
  const told = reply?.data;
  if (isAtBank(told)) return { end: 'onItsWay', text: '退款处理中，请稍后重试' };
  // Whoever took the document back now could pay the customer twice.
  if (confirmedBefore)
    return { end: 'unanswered', text: '支付平台已确认退款给顾客，请勿再次退款。请稍后重试' };
  if (verdictOf(told, 'refund') !== 'notTaken') return { end: 'unanswered', text: '网络不通，请稍后重试' };
  const later = knownLater(refundSilentSince(documentNo));
  if (later)
    return { end: 'unanswered', text: `${told?.errmsg || '支付平台没有查到退款'}，请${later}再次查询` };
  return { end: String(told?.payStatus) === '4' ? 'sentBack' : 'neverPaid' };
}

type Reply = BackendReply<ProviderAnswer>;

const askAboutRefund = (salesNo: string, { id, payWay, createDate }: UnfinishedPayLine, oldtrxid: string) =>
  new Promise<{ isPaidBack: boolean; reply?: Reply }>((resolve) =>
    localRefundQuery(
      {
        salesNo,
        payId: id,
        paytype: payWay,
        oldtrxid,
        salesDate: momentOf(createDate),
      },
      (reply) => resolve({ isPaidBack: true, reply }),
      (_, reply) => resolve({ isPaidBack: false, reply }),
    ),
  );

function bookFound(refund: UnfinishedRefund, { data, success }: Reply): RefundEnd {
  const { documentNo, lines, booking, notBooked = '退款成功,订单自动更新失败' } = refund;
  const { trxid, actualAmount } = data;
  if (!trxid) return { end: 'unbooked', text: '交易失败,交易单号错误！' };
  const paid: ConfirmedPayment = { ...data, trxid, reqsn: documentNo };
  if (!onlineRefundJournal.lastTrxId(documentNo)) keepRefund(paid);
  const answer = answerTo(
    bookingOf(paid, {
      paySeqWay: Object.fromEntries(lines.map(({ id, payWay }) => [id, payWay])),
      ways: toJson(refundedWays(refund)),
      ...booking,
      documentNo,
      parameters: success === true ? { settlementAmount: actualAmount } : {},
    }),
  );
  if (answer.end !== 'done') return { end: 'unbooked', text: `${notBooked}:${refusalIn(answer)}` };
  onlineRefundJournal.remove(documentNo);
  return { end: 'booked' };
}

/** What went back is stored below zero, and booked as plain amounts. */
function refundedWays({ lines, bookOf }: UnfinishedRefund) {
  const amounts = lines.map((line) => ({
    ...line,
    payMoney: Math.abs(line.payMoney),
    exField6: undefined,
  }));
  const noName = lines.length > 1 ? '会员卡' : '会员卡支付';
  return waysAsBooked(amounts, (line) => ({
    ...bookAsPaid(line),
    name: line.payName || noName,
    ...bookOf?.(line),
  }));
}
