/** The customer pays with his phone: what a document owes over the provider, and what the till keeps of it. */

import { toJson } from '@/backend/contract';
import { GLOBAL, PAYMENT } from '@/backend/contract/classes';
import type { SettlementResult } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { setting } from '@/core/settings';
import { ToCDB } from '@/services/goods/codes';
import { fen, inFen, inYuan, type Money, type Yuan } from '@/services/money';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { onlinePayJournal } from '@/services/payments/payment-journal';
import { scanpay } from '@/services/payments/payment-service';
import { silentSinceOf } from '@/services/payments/payment-traces';
import { filedPayWays } from '../later/filed-document';
import { inBox, inLine, type PayStep, type ReadyPayment, type Refusal } from '../pay-screen';
import { keysOf, type PayWayKey } from '../payable';
import { dropAttempt, keepAttempt, type SentDocument } from '../sent-document';
import { confirmedBefore, keepUntilBooked } from './online-booking';
import {
  askForMoney,
  askTwice,
  endsOf,
  type Outcome,
  outcomeOf,
  paymentKind,
  type Transfer,
  type TransferKind,
  takeMoney,
} from './online-payment';

export interface Charge {
  /** The id of the document's pay line: the store gave it with the save, or is asked for it now. */
  payId(sent: SentDocument, way: PayWayKey): string;
  /** What is paid, as the provider reads it: "商品销售订单", … */
  purpose: string;
  /** What is paid, where that isn't an ordinary sale: a till that dies has to know it. */
  kind?: DocumentKind;
  /** How much the store wants of the phone, where it has said so; otherwise what the way was to bring. */
  money?(sent: SentDocument): Money | undefined;
  /** A later question to the provider is asked twice: at once, and patiently where that leaves the payment open. */
  asksTwice?: true;
  /** The provider's own number for the payment, where only the store has kept it. */
  tradeNo?(sent: SentDocument): string | undefined;
  /** Whether a saved document still waits for its money. Without it, it always does. */
  owed?(saved: SettlementResult): boolean;
  /** Asked before every attempt. Null: it may be made. */
  mayCharge?(sent: SentDocument, repeat: boolean): Refusal | null | Promise<Refusal | null>;
  /** An attempt has brought nothing, or nothing yet. */
  notPaid?(sent: SentDocument, text: string): void;
  /** What the cashier then reads, where that isn't the usual text. */
  failed?: TransferKind['failed'];
}

/** The step that takes the money. */
export const charge = (setting: Charge): PayStep => ({
  run(sent) {
    const way = owedWay(sent, setting);
    return way ? takeMoney(transfer(sent, way, setting)) : null;
  },
});

/** Asks what became of a payment that may have gone through. Nothing is charged. Null: it has, or there is none. */
export async function askAboutCharge(
  sent: SentDocument,
  { notPaid }: Pick<Charge, 'notPaid'> = {},
): Promise<Refusal | null> {
  const { uncertain, payWay, payId } = sent.online;
  const asked = {
    payId: () => payId,
    purpose: '',
    notPaid,
    ...(sent.account && { asksTwice: true as const }),
  };
  return uncertain ? askForMoney(transfer(sent, payWay, asked)) : null;
}

/** Whether the customer has paid for a document. Nothing is charged. */
export async function isCharged(sent: SentDocument, setting: Pick<Charge, 'notPaid'>): Promise<boolean> {
  await askAboutCharge(sent, setting);
  return sent.online.confirmed !== null;
}

export const broughtBy = (way: PayWayKey, { paytype, receivedMoney }: ReadyPayment): Money =>
  typeof paytype === 'string' ? (paytype === way ? receivedMoney : 0) : Number(paytype[way] ?? 0);

/** The way by which the customer still has to pay with his phone. A way that brings nothing is never charged. */
export function owedWay(
  { payment, saved, online }: SentDocument,
  { owed }: Pick<Charge, 'owed'> = {},
): PayWayKey | undefined {
  if (online.uncertain) return online.payWay;
  if (online.booked || (saved && owed && !owed(saved))) return undefined;
  return phonePart(payment)?.way;
}

/** What the customer's phone was to pay. */
export function phonePart(payment: ReadyPayment): { way: PayWayKey; money: Money } | undefined {
  const way = payment.online.find((type) => broughtBy(type, payment) >= fen);
  return way === undefined ? undefined : { way, money: broughtBy(way, payment) };
}

function transfer(sent: SentDocument, way: PayWayKey, charge: Charge): Transfer {
  const { online, payment, saved, account } = sent;
  const salesNo = saved?.salesNo ?? payment.documentNo;
  const amount = inYuan(charge.money?.(sent) ?? broughtBy(way, payment));
  const authcode = ToCDB(payment.entered.authcode);

  function send(): Promise<Outcome> {
    const document = { paytype: way, payId: online.payId, salesNo, authcode, amount };
    const goods = { payGoodsInfo: goodsInfo(payment, salesNo, amount), remarks: charge.purpose };
    // Only a document that is saved before it is paid can be charged once more.
    const repeatPay = saved && !account ? String(online.attempts > 1) : undefined;
    return new Promise((tell) => scanpay({ ...document, ...goods, repeatPay }, ...endsOf(tell)));
  }

  function ask(isLater: boolean): Outcome {
    const salesDate = saved?.salesDate ?? payment.date;
    const oldtrxid = onlinePayJournal.lastTrxId(salesNo) || charge.tradeNo?.(sent) || '';
    const trade = { payWay: way, reqsn: salesNo, payId: online.payId };
    const query = toJson({ ...trade, trxamt: inFen(amount), oldtrxid, salesDate });
    const by = (method: 'query' | 'queryManyScanpay') => () => outcomeOf(answerTo([PAYMENT, method, query]));
    const patiently = by('queryManyScanpay');
    // What isn't saved yet stands in no list of records where it could be asked about again.
    const outcome = isLater && (charge.asksTwice || !saved) ? askTwice(by('query'), patiently) : patiently();
    const paid = confirmedBefore(salesNo, outcome.verdict);
    return paid ? { verdict: 'taken', answer: paid } : outcome;
  }

  return {
    kind: charge.failed ? { ...paymentKind, failed: charge.failed } : paymentKind,
    stage: online,
    documentNo: saved ? undefined : salesNo,
    send: authcode ? send : null,
    ask,
    taken: (paid) => keepUntilBooked(paid, charge.kind),
    wasTaken: () => onlinePayJournal.lastTrxId(salesNo) !== '',
    async mayCharge(repeat) {
      const refusal = await charge.mayCharge?.(sent, repeat);
      if (refusal) return refusal;
      Object.assign(online, { payWay: way, payId: charge.payId(sent, way), silentSince: dateTimeNow() });
      if (!online.payId) return noPayId(saved);
      return leaveTrace(sent, charge) ? null : noTrace;
    },
    notPaid(text) {
      if (!online.uncertain) {
        onlinePayJournal.remove(salesNo);
        dropAttempt(sent);
      }
      // The provider has answered since, and what is written down still calls him silent.
      else if (!online.silentSince && silentSinceOf(salesNo)) leaveTrace(sent, charge);
      charge.notPaid?.(sent, text);
    },
  };
}

/** Money that leaves no trace on this till would be lost with it. */
const noTrace = inLine('本机磁盘已满或不能写入，无法记录付款，没有向顾客扣款。请改用其他支付方式。');

/** No other way is proposed for a saved document: it may be bound to its own. */
const noPayId = (saved: SettlementResult | null) =>
  inLine(`没有取得支付流水号，没有向顾客扣款。请重试${saved ? '' : '，或改用其他支付方式'}。`);

/** A till that dies while the customer types his password still knows what to ask about. */
function leaveTrace(sent: SentDocument, { kind }: Charge): boolean {
  const { account, saved, online } = sent;
  const { silentSince } = online;
  if (!onlinePayJournal.hasRoom()) return false;
  if ((account || !saved) && !keepAttempt(sent, kind)) return false;
  if (saved) onlinePayJournal.add({ salesNo: saved.salesNo, trxId: '', transNo: '', kind, silentSince });
  return true;
}

/** Some channels give discounts on single goods. */
function goodsInfo({ lines }: ReadyPayment, salesNo: string, amount: Yuan) {
  if (!setting('posOnlinePayIsLoadGoodsSalesInfo') || lines.length === 0) return null;
  return {
    receipt_id: salesNo,
    cost_price: inFen(amount),
    goods_detail: lines.map(({ goodsName, salesNumber, dealPrice, barCode }) => ({
      goods_name: goodsName,
      quantity: salesNumber,
      price: inFen(inYuan(dealPrice)),
      goods_id: barCode,
    })),
  };
}

/** The shop may have given up a pay way while the dialog was open. */
export const waysStillKnown: PayStep = {
  run({ payment: { paytype } }) {
    const chosen = keysOf(paytype);
    const known = app.shopPayWays.some(({ type }) => chosen.includes(type));
    return known ? null : inBox('支付异常，请重新发起支付', 'error', '');
  },
};

const payIdIn = (paySeqWay: SettlementResult['paySeqWay'] | null | undefined, way: PayWayKey): string =>
  Object.entries(paySeqWay ?? {}).findLast(([, key]) => key === way)?.[0] ?? '';

/** The store gives the pay id with the save, or has it among the pay lines, which the booking then names too. */
export function savedPayId(sent: SentDocument, way: PayWayKey): string {
  const { saved } = sent;
  const told = payIdIn(saved?.paySeqWay, way);
  if (told || !saved) return told;
  const paySeqWay = filedPayWays(saved.salesNo);
  if (paySeqWay) sent.saved = { ...saved, paySeqWay };
  return payIdIn(paySeqWay, way);
}

/** The pay id of a document that is paid before it is saved. Empty when the store gives none. */
export function newPayId(): string {
  const answer = answerTo([GLOBAL, 'getPaySeqNo']);
  return (answer.end === 'done' && answer.data) || '';
}
