/**
 * Money that goes back over the provider. Asking him, keeping his answer and booking it are three steps, so that a
 * refund that was left open can be finished by any of them.
 */

import { toJson } from '@/backend/contract';
import { PAYMENT } from '@/backend/contract/classes';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import { answerTo } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { fen, inYuan, type Money } from '@/services/money';
import { onlineRefundJournal } from '@/services/payments/payment-journal';
import { refund } from '@/services/payments/payment-service';
import { isAtBank, verdictOf } from '@/services/payments/provider-verdict';
import { type Booking, book, type KeptUntilBooked } from '@/view/pay/online/online-booking';
import {
  askTwice,
  type ConfirmedPayment,
  endsOf,
  type OnlineStage,
  type Outcome,
  outcomeOf,
  type Transfer,
  type TransferKind,
  takeMoney,
} from '@/view/pay/online/online-payment';
import type { PayStep } from '@/view/pay/pay-screen';
import type { PayWayKey } from '@/view/pay/payable';
import { noRoom } from '@/view/pay/settle-payment';
import type { OriginalTrade, ReadyRefund, RefundEntry, RefundScreen, SentRefund } from './refund';
import { bookedWays } from './refund-request';
import { noteSilence } from './refund-silence';

/** What the provider has to know. */
interface OnlineRefund {
  way: PayWayKey;
  /** The refund's own number, and its pay line. */
  refundNo: string;
  payId: string;
  money: Money;
  trade: OriginalTrade;
  isWhole(): boolean;
  /** Writes the refund to the disk before the provider is asked, where the till has to know of it after a restart. */
  keep(): boolean;
  /** Tells the cashier where to finish the refund, if the customer has his money after all. */
  finishedAt?: string;
  /**
   * A refund that the provider was asked for before isn't asked for again: only its end is looked up, first by the day
   * of the payment, then patiently by the day of the question.
   */
  onlyOnce?: true;
}

const refundKind = (finishedAt = '请去单据列表中点击查询退款结果'): TransferKind => ({
  asking: '正在查询退款信息...请稍等',
  failed(answer) {
    if (answer?.errmsg && answer.errmsg !== '调用成功') return answer.errmsg;
    // Nobody knows what became of it, and the dialog says so.
    if (!answer?.trxstatus && verdictOf(answer, 'refund') !== 'notTaken') return '';
    const isOpen = answer?.errmsg && isAtBank(answer);
    return `${isOpen ? '退款确认中' : '退款失败'}，如果顾客已收到款，${finishedAt}`;
  },
  noNumbers: '交易失败,交易单号错误,请重新支付！',
  channelNo,
});

const channelNo = ({ payOrderCode, trxid }: ProviderAnswer): string => payOrderCode || trxid || '';

/** Asks the provider for the money, or what became of it. Null: the customer has it. */
export const giveBack = (stage: OnlineStage, asked: OnlineRefund) => takeMoney(refundTransfer(stage, asked));

function refundTransfer(stage: OnlineStage, asked: OnlineRefund): Transfer {
  const { way, refundNo, payId, money, trade } = asked;
  const query = { payWay: way, reqsn: refundNo, payId, oldtrxid: trade.tradeNo };
  const askedAt = dateTimeNow();

  function send(): Promise<Outcome> {
    const document = { paytype: way, salesNo: refundNo, payId, amount: inYuan(money) };
    const payment = {
      oldtrxid: trade.tradeNo,
      oldchnltrxid: trade.channelNo,
      originalRequestSn: trade.requestNo || undefined,
      originalSalesId: trade.salesId,
    };
    const more = {
      isAllRefundGoods: String(asked.isWhole()),
      salesDate: trade.date,
      salesRefundOrderNo: refundNo,
    };
    return new Promise((tell) => refund({ ...document, ...payment, ...more }, ...endsOf(tell, 'refund')));
  }

  const by = (method: 'queryRefund' | 'queryManyRefund', salesDate: string) => () =>
    outcomeOf(answerTo([PAYMENT, method, toJson({ ...query, salesDate })]), 'refund');
  const patiently = by('queryManyRefund', asked.onlyOnce ? askedAt : trade.date);

  return {
    kind: refundKind(asked.finishedAt),
    stage,
    documentNo: refundNo,
    send: asked.onlyOnce && stage.uncertain ? null : send,
    ask: (isLater) =>
      isLater && asked.onlyOnce ? askTwice(by('queryRefund', trade.date), patiently) : patiently(),
    taken: keepRefund,
    wasTaken: () => onlineRefundJournal.lastTrxId(refundNo) !== '',
    mayCharge() {
      Object.assign(stage, { payWay: way, payId, silentSince: dateTimeNow() });
      return asked.keep() ? null : noRoom;
    },
    // The store has the refund, and shows it as open until the money is booked.
    notPaid: () => {},
  };
}

/** Kept until the store has booked it. */
export const keepRefund = (paid: ConfirmedPayment): void =>
  onlineRefundJournal.add({
    salesNo: paid.reqsn,
    trxId: paid.trxid,
    transNo: channelNo(paid),
  });

export const onlineEntry = ({ entries }: ReadyRefund): RefundEntry | undefined =>
  entries.find(({ trade, money }) => trade !== null && money >= fen);

/** The step that gives the money back. Nothing is asked for twice. */
export const payBack = ({ holder, online: { isWhole } }: RefundScreen): PayStep<ReadyRefund> => ({
  async run(sent) {
    const { payment, saved, online } = sent;
    const entry = onlineEntry(payment);
    if (!entry) return null;
    const lines = Object.entries(saved?.paySeqWay ?? {});
    const refundNo = saved?.salesNo ?? '';
    const asked: OnlineRefund = {
      way: entry.way,
      refundNo,
      payId: lines.findLast(([, way]) => way === entry.way)?.[0] ?? '',
      money: entry.money,
      trade: entry.trade!,
      isWhole: () => isWhole(payment, entry),
      keep() {
        noteSilence(refundNo, online.silentSince);
        return holder.keep?.(sent) !== false;
      },
    };
    const refusal = await giveBack(online, asked);
    noteSilence(refundNo, online.silentSince);
    return refusal;
  },
});

/** Where the till keeps such a refund until the store has booked it. `name` is what the store files for it. */
export const keptRefund = (name: string): KeptUntilBooked => ({
  journal: onlineRefundJournal,
  notBooked: (number, reason) =>
    `手机已收到退款，${name}${number}尚未入账：${reason}。请再次确认，不会重复退款。`,
});

/** The step that tells the store of it. */
export const bookRefund = ({ name, online: { type, purpose, parameters } }: RefundScreen) =>
  book<ReadyRefund>(
    ({ payment, saved }: SentRefund, { actualAmount }): Booking => ({
      paySeqWay: saved?.paySeqWay ?? {},
      ways: bookedWays(payment),
      type,
      purpose,
      documentNo: saved?.salesNo ?? '',
      parameters: { settlementAmount: actualAmount, ...parameters?.(payment) },
    }),
    keptRefund(name),
  );
