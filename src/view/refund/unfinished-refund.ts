/**
 * The refund of a stored return that was never finished. The provider is asked what became of it: what he has paid back
 * is booked, and nothing is paid back here.
 */
import { toJson } from '@/backend/contract';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { type Answer, answerTo, type BackendReply, reasonOf } from '@/core/calls/backend';
import { datafomat } from '@/core/dates';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { onlineRefundJournal } from '@/services/payments/payment-journal';
import { localRefundQuery } from '@/services/payments/payment-service';
import { waysAsBooked } from '@/view/pay/later/stored-payment';
import { onlineLine } from '@/view/pay/later/unfinished-payment';
import { type Booking, bookingOf } from '@/view/pay/online/online-booking';

export interface UnfinishedRefund {
  documentNo: string;
  payLines(): Answer<UnfinishedPayLine[]>;
  /** As the store books it: "refund", "退款订单". */
  booking: Pick<Booking, 'type' | 'purpose'>;
  /** The provider says that the customer will get nothing. */
  failed(): Promise<void>;
  /** Nobody knows of a refund, or nobody could be asked. */
  notFound(): Promise<void>;
  /** The store has booked it: slip and list. */
  booked(lines: UnfinishedPayLine[]): void;
  /** There was nothing to book. */
  reload(): void;
}

type Reply = BackendReply<ProviderAnswer>;

const tell = (text: string, more: BoxOptions = {}) =>
  showBox({ text, kind: 'error', noEscape: true, ...more }).answer;

const tellOpen = (emphasis: string) => tell('', { emphasis, confirm: '关闭' });

export async function finishRefund(refund: UnfinishedRefund): Promise<void> {
  const answer = refund.payLines();
  const lines = (answer.end === 'done' && answer.data) || [];
  const line = onlineLine(lines);
  if (answer.end !== 'done') await tell(reasonOf(answer));
  else if (lines.length === 0) await tell('没有查找到数据', { kind: 'warning' });
  else if (line) await finishOnline(refund, lines, line);
  else if (lines.some(({ payWay }) => payWay === 'brand_coupon')) {
    tellInPassing('支付成功');
    refund.reload();
  } else await tell('非在线支付方式不支持重新支付', { kind: 'warning' });
}

async function finishOnline(
  refund: UnfinishedRefund,
  lines: UnfinishedPayLine[],
  line: UnfinishedPayLine,
): Promise<void> {
  const { documentNo } = refund;
  const confirmedBefore = onlineRefundJournal.lastTrxId(documentNo);
  const { isPaidBack, reply } = await askAboutRefund(documentNo, line, confirmedBefore || line.info2);
  const payStatus = String(reply?.data?.payStatus ?? '');
  if (isPaidBack) await bookFound(refund, lines, reply!);
  else if (['2', '3'].includes(payStatus)) await tellOpen('退款处理中，请稍后重试');
  else if (payStatus === '0') await tellOpen('网络不通，请稍后重试');
  // Whoever took the return back now could pay the customer twice.
  else if (confirmedBefore) await tellOpen('支付平台已确认退款给顾客，请勿再次退款。请稍后重试');
  else if (payStatus === '4') await refund.failed();
  else await refund.notFound();
}

const askAboutRefund = (salesNo: string, { id, payWay, createDate }: UnfinishedPayLine, oldtrxid: string) =>
  new Promise<{ isPaidBack: boolean; reply?: Reply }>((resolve) =>
    localRefundQuery(
      {
        salesNo,
        payId: id,
        paytype: payWay,
        oldtrxid,
        salesDate: createDate ? datafomat(createDate, 'YYYY-MM-DD HH:mm:ss') : '',
      },
      (reply) => resolve({ isPaidBack: true, reply }),
      (_, reply) => resolve({ isPaidBack: false, reply }),
    ),
  );

async function bookFound(refund: UnfinishedRefund, lines: UnfinishedPayLine[], reply: Reply): Promise<void> {
  const { documentNo } = refund;
  const { trxid, actualAmount } = reply.data;
  if ((await tell('退款成功', { kind: 'success' })) !== 'confirm') return;
  if (!trxid || !documentNo) {
    await tell('交易失败,交易单号错误！');
    return;
  }
  const booking: Booking = {
    paySeqWay: Object.fromEntries(lines.map(({ id, payWay }) => [id, payWay])),
    ways: toJson(refundedWays(lines)),
    ...refund.booking,
    documentNo,
    parameters: reply.success === true ? { settlementAmount: actualAmount } : {},
  };
  const answer = answerTo(bookingOf({ ...reply.data, trxid, reqsn: documentNo }, booking));
  if (answer.end === 'done') refund.booked(lines);
  else await tell(`退款成功,订单自动更新失败:${reasonOf(answer)}`);
}

/** What went back is stored below zero, and booked as plain amounts. */
function refundedWays(lines: UnfinishedPayLine[]) {
  const amounts = lines.map((line) => ({
    ...line,
    payMoney: Math.abs(line.payMoney),
    exField6: undefined,
  }));
  const noName = lines.length > 1 ? '会员卡' : '会员卡支付';
  return waysAsBooked(amounts, ({ info4, payWay, payName, payMoney, exField3, exField4 }) => {
    const gift = Math.abs(Number(exField4 ?? 0));
    return {
      id: info4 || '',
      key: payWay,
      name: payName || noName,
      useMoney: payMoney,
      realBalance: Math.abs(Number(exField3 ?? 0)),
      giftBalance: gift,
      giftRefundMoney: gift,
    };
  });
}
