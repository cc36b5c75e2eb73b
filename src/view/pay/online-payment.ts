/**
 * Takes the money of one scan-to-pay payment. It knows documents by their number only, so every screen that
 * takes such payments uses it. It ends in money taken or in a failure, after one question at the most.
 */
import { toJson } from '@/backend/contract';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import { nodeAjax } from '@/core/backend';
import { hideBusy, showBusy } from '@/core/busy-overlay';
import { setting } from '@/core/settings';
import { moneyscale } from '@/services/money';
import { onlinePayJournal } from '@/services/payment-journal';
import { scanpay } from '@/services/payment-service';
import { inBox, inLine, type Refusal } from './pay-screen';
import type { Money, PayWayKey } from './payable';

export interface OnlinePayment {
  payWay: PayWayKey;
  /** The document's pay line. */
  payId: string;
  salesNo: string;
  salesDate: string;
  amount: Money;
  /** From the customer's phone. */
  authcode: string;
  payGoodsInfo: unknown;
  remarks: string;
}

export type ConfirmedPayment = ProviderAnswer & Required<Pick<ProviderAnswer, 'reqsn' | 'trxid'>>;

export interface FailedPayment {
  failed: Refusal;
  /** Money may have moved all the same: ask before anything is taken again. */
  uncertain: boolean;
  /** The provider says that it did, but not under which numbers, so nothing can be booked yet. */
  unnumbered?: true;
}

export type PaymentEnd = { confirmed: ConfirmedPayment } | FailedPayment;

interface Answer {
  taken: boolean;
  answer?: ProviderAnswer;
}

/** `repeat` marks another attempt for the same document. */
export async function payOnline(payment: OnlinePayment, repeat: boolean): Promise<PaymentEnd> {
  const { payWay, payId, salesNo, authcode, payGoodsInfo, remarks } = payment;
  const amount = payment.amount / moneyscale();
  const request = { paytype: payWay, payId, salesNo, authcode, amount, payGoodsInfo, remarks };
  const outcome = await new Promise<Answer>((resolve) =>
    scanpay(
      { ...request, repeatPay: String(repeat) },
      (answer) => resolve({ taken: true, answer }),
      (_, answer) => resolve({ taken: false, answer }),
    ),
  );
  // The busy overlay goes in the next turn; until then no field under it can take the cursor.
  await new Promise((resolve) => setTimeout(resolve));
  const asks = !outcome.taken && mayStillComplete(outcome.answer) && setting('posRepeatTimes') > 0;
  return asks ? askForPayment(payment) : endOf(outcome);
}

/** Asks the provider what became of the document's payment. */
export async function askForPayment(payment: OnlinePayment): Promise<PaymentEnd> {
  showBusy('正在查询支付信息...请稍等', true);
  await new Promise((resolve) => setTimeout(resolve, 20));
  try {
    return endOf(answerToQuery(payment));
  } finally {
    hideBusy();
  }
}

function answerToQuery({ payWay, payId, salesNo, salesDate, amount }: OnlinePayment): Answer {
  const trxamt = Math.round((amount / moneyscale()) * 100);
  const oldtrxid = onlinePayJournal.lastTrxId(salesNo);
  const query = toJson({ payWay, reqsn: salesNo, payId, trxamt, oldtrxid, salesDate });
  let outcome: Answer = { taken: false };
  nodeAjax(['com.qom.pos.onlinepay.PayMent', 'queryManyScanpay', query], {
    alert: true,
    success: ({ result, data }) => {
      outcome = { taken: result === 'success' && data?.trxstatus === '0000', answer: data };
    },
    error: ({ data }) => {
      outcome = { taken: false, answer: (data as ProviderAnswer | null) ?? undefined };
    },
    unreachable: (failure) => console.error(failure),
  });
  return outcome;
}

const mayStillComplete = (answer: ProviderAnswer | undefined) =>
  ['0', '2', '3'].includes(String(answer?.payStatus));

function endOf({ taken, answer }: Answer): PaymentEnd {
  if (!taken || !answer) {
    const status = answer?.trxstatus;
    const failed = status ? answer.errmsg || '请检查网络或检查配置!' : '支付接口异常!';
    return { failed: inLine(failed), uncertain: !status || status === '0000' || mayStillComplete(answer) };
  }
  const { reqsn, trxid, chnltrxid, ordertrxid } = answer;
  const transNo = chnltrxid || ordertrxid;
  if (!reqsn || !trxid || !transNo) {
    console.error('支付成功但缺少交易单号：', JSON.stringify(answer));
    const failed = inBox('交易失败,交易单号错误,请重新支付！', 'error', '');
    return { failed, uncertain: true, unnumbered: true };
  }
  // On the disk before the store is told: a till that dies now still knows of the money.
  onlinePayJournal.add({ salesNo: reqsn, trxId: trxid, transNo });
  return { confirmed: { ...answer, reqsn, trxid } };
}
