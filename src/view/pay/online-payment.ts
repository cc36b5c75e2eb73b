/**
 * The online payment of a saved document, from the first attempt to the booking. Money is taken once and booked
 * once: an attempt whose end isn't known is asked about before anything else. What is known hangs on the document
 * and outlives the dialog.
 */
import { toJson } from '@/backend/contract';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import type { SettlementResult } from '@/backend/contract/settlement';
import { answerTo } from '@/core/calls/backend';
import { showBusy } from '@/core/screen/busy-overlay';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { Money } from '@/services/money';
import { inFen, inYuan } from '@/services/money';
import { onlinePayJournal } from '@/services/payment-journal';
import { scanpay } from '@/services/payment-service';
import { bookOnlinePayment, type ConfirmedPayment } from './online-booking';
import { inBox, inLine, type Refusal, reasonOf } from './pay-screen';
import type { PayWayKey } from './payable';

/** What a document of any screen owes online. */
export interface OnlinePayment {
  stage: OnlineStage;
  document: SettlementResult;
  /** The settlement type. */
  type: string;
  /** The way for which the customer shows his phone. */
  way: PayWayKey;
  amount: Money;
  /** From the customer's phone. */
  authcode: string;
  payGoodsInfo: unknown;
  /** What is paid for, such as "商品销售订单". */
  remarks: string;
  /** What the store books: the way, or all ways of a combination as JSON text. */
  bookedWays: string;
  /** Why the store doesn't let the document be paid another time; null when it does. */
  payAgainRefusal(): string | null;
}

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

/** Null: the store holds the payment. */
export async function payDocument(payment: OnlinePayment): Promise<Refusal | null> {
  const { stage } = payment;
  const unpaid = stage.uncertain ? await askForPayment(payment) : null;
  // What is still open may yet be paid. Without a new code the question was all.
  if (unpaid && (stage.uncertain || !payment.authcode)) return unpaid;
  return (stage.confirmed ? null : await takePayment(payment)) ?? book(payment);
}

/** Null: the money was taken. */
async function takePayment(payment: OnlinePayment): Promise<Refusal | null> {
  const { stage, document, way, authcode, payGoodsInfo, remarks } = payment;
  const repeat = stage.attempts > 0;
  const refusal = (repeat ? await repeatRefusal(payment) : null) ?? journalRefusal();
  if (refusal !== null) return inLine(refusal);
  stage.attempts += 1;
  // Until the answer has come, money may have moved.
  stage.uncertain = true;
  // A till that dies while the customer types his password still knows which sale to ask about.
  onlinePayJournal.add({ salesNo: document.salesNo, trxId: '', transNo: '' });
  const amount = inYuan(payment.amount);
  const request = { paytype: way, payId: payIdOf(payment), salesNo: document.salesNo, authcode, amount };
  const outcome = await new Promise<Outcome>((resolve) =>
    scanpay(
      { ...request, payGoodsInfo, remarks, repeatPay: String(repeat) },
      (answer) => resolve({ taken: true, answer }),
      (_, answer) => resolve({ taken: false, answer }),
    ),
  );
  // The busy overlay goes in the next turn; until then no field under it can take the cursor.
  await new Promise((resolve) => setTimeout(resolve));
  const asks = !outcome.taken && mayStillComplete(outcome.answer) && setting('posRepeatTimes') > 0;
  return asks ? askForPayment(payment) : learn(payment, outcome);
}

/** Money that leaves no trace on this till would be lost with it. */
const journalRefusal = (): string | null =>
  onlinePayJournal.hasRoom()
    ? null
    : '本机磁盘已满或不能写入，无法记录付款，没有向顾客扣款。请改用其他支付方式。';

/** Why nothing is charged a second time; empty when the cashier himself said no. */
async function repeatRefusal({ payAgainRefusal }: OnlinePayment): Promise<string | null> {
  const room = answerTo(['com.qom.common.config.Global', 'isHaveFreeSpace']);
  if (room.end !== 'done') return reasonOf(room);
  const text = '是否继续重新支付';
  const question = showBox({ title: '操作提示', text, kind: 'warning', cancel: '取消' });
  return (await question.answer) === 'confirm' ? payAgainRefusal() : '';
}

/** Asks the provider what became of the last attempt. Null: the money was taken. */
export async function askForPayment(payment: OnlinePayment): Promise<Refusal | null> {
  const end = showBusy('正在查询支付信息...请稍等', true);
  await new Promise((resolve) => setTimeout(resolve, 20));
  try {
    return learn(payment, answerToQuery(payment));
  } finally {
    end();
  }
}

function answerToQuery(payment: OnlinePayment): Outcome {
  const { salesNo: reqsn, salesDate } = payment.document;
  const trxamt = inFen(inYuan(payment.amount));
  const oldtrxid = onlinePayJournal.lastTrxId(reqsn);
  const query = { payWay: payment.way, reqsn, payId: payIdOf(payment), trxamt, oldtrxid, salesDate };
  const answer = answerTo(['com.qom.pos.onlinepay.PayMent', 'queryManyScanpay', toJson(query)]);
  if (answer.end === 'unknown') return { taken: false };
  const told = (answer.data as ProviderAnswer | null) ?? undefined;
  return { taken: answer.end === 'done' && told?.trxstatus === '0000', answer: told };
}

/** The document's pay line. */
const payIdOf = ({ document, way }: OnlinePayment): string =>
  Object.entries(document.paySeqWay).findLast(([, key]) => key === way)?.[0] ?? '';

/** How an attempt ended, as far as anybody has said. */
interface Outcome {
  taken: boolean;
  answer?: ProviderAnswer;
}

export const mayStillComplete = (answer: ProviderAnswer | undefined) =>
  ['0', '2', '3'].includes(String(answer?.payStatus));

/** Null: the money was taken, and the journal has it. */
function learn(payment: OnlinePayment, { taken, answer }: Outcome): Refusal | null {
  const { stage } = payment;
  if (!taken || !answer) {
    const status = answer?.trxstatus;
    stage.uncertain = !status || status === '0000' || mayStillComplete(answer);
    if (!stage.uncertain) onlinePayJournal.remove(payment.document.salesNo);
    recordFailure(payment);
    return inLine(status ? answer.errmsg || '请检查网络或检查配置!' : '支付接口异常!');
  }
  const { reqsn, trxid, chnltrxid, ordertrxid } = answer;
  const transNo = chnltrxid || ordertrxid;
  if (!reqsn || !trxid || !transNo) {
    // Money was taken, but without its numbers nothing can be booked yet.
    stage.uncertain = true;
    console.error('支付成功但缺少交易单号：', JSON.stringify(answer));
    return inBox('交易失败,交易单号错误,请重新支付！', 'error', '');
  }
  // On the disk before the store is told: a till that dies now still knows of the money.
  onlinePayJournal.add({ salesNo: reqsn, trxId: trxid, transNo });
  Object.assign(stage, { uncertain: false, confirmed: { ...answer, reqsn, trxid } });
  return null;
}

/** For the store's records alone: what comes of it changes nothing for the cashier. */
function recordFailure({ document, type }: OnlinePayment): void {
  answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'updateSalesPayFailOperate', document.salesNo, type, false]);
}

function book({ stage, document, bookedWays, type }: OnlinePayment): Refusal | null {
  const { paySeqWay, salesNo } = document;
  const refusal = stage.confirmed
    ? bookOnlinePayment(stage.confirmed, { paySeqWay, bookedWays, type })
    : '付款尚未确认';
  stage.booked = refusal === null;
  return stage.booked
    ? null
    : inLine(`已收款，单据${salesNo}尚未入账：${refusal}。请再次确认，不会重复收款。`);
}
