/**
 * Scan-to-pay payments, their refunds and the questions about them. Each runs behind the busy overlay and ends
 * in `success` or `fail`, whatever happens. Callers give yuan; the provider gets fen.
 */

import { toJson } from '@/backend/contract';
import { PAYMENT } from '@/backend/contract/classes';
import type { PayMent, ProviderAnswer } from '@/backend/contract/pay-ment';
import { app } from '@/core/application';
import { type BackendCall, type BackendReply, nodeAjax } from '@/core/calls/backend';
import { inFen, type Yuan } from '../money';
import { verdictOf } from './provider-verdict';

/** The document that is paid, and the line of its pay map. */
interface PaidDocument {
  paytype: string;
  salesNo: string;
  payId: string;
}

interface ScanPayment extends PaidDocument {
  /** The code scanned from the customer's phone. */
  authcode: string;
  amount: Yuan;
  /** "true" for another attempt with the same document; nothing where it isn't saved yet. */
  repeatPay?: string;
  payGoodsInfo: unknown;
  /** Such as "商品销售订单". */
  remarks: string;
}

interface RefundQuery extends PaidDocument {
  /** The provider's number of the original payment. */
  oldtrxid: string;
  salesDate: string;
}

interface PaymentQuery extends RefundQuery {
  amount: Yuan;
}

interface OnlineRefund extends PaymentQuery {
  /** The channel's number of the original payment. */
  oldchnltrxid?: string;
  originalRequestSn?: string;
  originalSalesId?: string;
  isAllRefundGoods?: unknown;
  salesRefundOrderNo: string;
}

type ProviderReply = BackendReply<ProviderAnswer>;

/**
 * An empty text: the provider has answered. With a text, or without an answer, nobody knows what became of the request:
 * the money may have moved, so ask before anything is tried again.
 */
type Fail<A> = (text: string, answer?: A) => void;

export function scanpay(
  payment: ScanPayment,
  success: (answer: ProviderAnswer) => void,
  fail: Fail<ProviderAnswer>,
): void {
  const { authcode, amount, repeatPay, payGoodsInfo, remarks } = payment;
  const { id = '', officeId = '', shopCode = '', shopName = '' } = app.currentUser ?? {};
  const request = toJson({
    ...documentOf(payment),
    authcode,
    trxamt: inFen(amount),
    body: `${shopName}POS商品销售`,
    remark: `[${shopCode}]${shopName}`,
    shopId: officeId,
    shopNo: shopCode,
    operateUserId: id,
    repeatPay,
    payGoodsInfo,
    remarks,
  });
  askProvider([PAYMENT, 'scanpay', request], {
    waiting: '等待支付(请确认是否需要输入密码)...请稍等',
    unreachable: '交易接口异常',
    success: ({ data }) => success(data),
    fail: (text, reply) => fail(text, reply?.data),
  });
}

export function refund(
  payment: OnlineRefund,
  success: (answer: ProviderAnswer) => void,
  fail: Fail<ProviderAnswer>,
): void {
  const { amount, oldtrxid, oldchnltrxid, originalRequestSn, originalSalesId, ...more } = payment;
  const request = toJson({
    ...documentOf(payment),
    trxamt: inFen(amount),
    oldtrxid,
    originalRequestSn,
    isAllRefundGoods: more.isAllRefundGoods,
    originalSalesId,
    oldchnltrxid,
    salesDate: more.salesDate,
    salesRefundOrderNo: more.salesRefundOrderNo,
  });
  askProvider([PAYMENT, 'refund', request], {
    waiting: '正在退款...请稍等',
    unreachable: '退款交易接口异常',
    success: ({ data }) => success(data),
    fail: (text, reply) => fail(text, reply?.data),
  });
}

export function localQuery(
  payment: PaymentQuery,
  success: (reply: ProviderReply) => void,
  fail: Fail<ProviderReply>,
): void {
  const { amount, oldtrxid, salesDate } = payment;
  const request = toJson({ ...documentOf(payment), trxamt: inFen(amount), oldtrxid, salesDate });
  const waiting = '正在查询支付信息...请稍等';
  askProvider([PAYMENT, 'query', request], { waiting, unreachable: '', success, fail });
}

export function localRefundQuery(
  payment: RefundQuery,
  success: (reply: ProviderReply) => void,
  fail: Fail<ProviderReply>,
): void {
  const { oldtrxid, salesDate } = payment;
  const request = toJson({ ...documentOf(payment), oldtrxid, salesDate });
  const texts = { waiting: '正在查询退款信息...请稍等', unreachable: '退款交易接口异常' };
  askProvider([PAYMENT, 'queryRefund', request], { ...texts, success, fail });
}

const documentOf = ({ paytype, salesNo, payId }: PaidDocument) => ({
  payWay: paytype,
  reqsn: salesNo,
  payId,
});

type ProviderCall = {
  [M in keyof PayMent]: BackendCall<typeof PAYMENT, M>;
}[keyof PayMent];

interface Ends {
  waiting: string;
  /** What `fail` is told when the connection to the provider broke. */
  unreachable: string;
  success: (reply: ProviderReply) => void;
  fail: Fail<ProviderReply>;
}

function askProvider(call: ProviderCall, { waiting, unreachable, success, fail }: Ends): void {
  const take = (reply: ProviderReply) => {
    if (!reply) {
      fail(unreachable);
      return;
    }
    if (reply.result === 'success' && verdictOf(reply.data) === 'taken') {
      success(reply);
      return;
    }
    console.error('请求失败: ', reply);
    fail('', reply);
  };
  nodeAjax(
    // All four are answered alike, so one stands for all.
    call as BackendCall<typeof PAYMENT, 'query'>,
    {
      success: (reply) => take(reply as ProviderReply),
      error: (reply) => take(reply as ProviderReply),
      // After an answer of nothing at all `success` follows.
      callback: (reply) => reply && take(reply as ProviderReply),
      unreachable: (failure) => {
        console.error('payFailLog:', failure);
        fail(unreachable);
      },
    },
    { openloading: true, cover: true, text: waiting },
  );
}
