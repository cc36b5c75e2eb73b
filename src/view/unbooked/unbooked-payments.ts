/**
 * Phone payments that the till has asked for and the store doesn't hold: the till or its page ended in between. Each
 * is named until its sale is finished, so that no customer pays twice.
 */

import { reactive } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { ownShopId } from '@/core/application';
import { answerLater, refusalIn, type Undone } from '@/core/calls/backend';
import { agreesTo } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { type Money, moneyText } from '@/services/money';
import { type DocumentKind, recordsName } from '@/services/payments/document-kinds';
import type { PaymentAttempt } from '@/services/payments/payment-attempts';
import { onlinePayJournal } from '@/services/payments/payment-journal';
import { forgetPayment, openAttempts, paymentTraces, tracesOf } from '@/services/payments/payment-traces';
import { billOf, mayOpenRecords } from '@/view/exchange/exchange-status';
import { takenMoney } from '@/view/pay/brought-money';
import { holdsItsCash, storedParts } from '@/view/pay/later/cash-beside-phone';
import {
  askAboutPayment,
  bookFoundPayment,
  onlineLine,
  paidTwice,
  payLinesOf,
  phoneInRecords,
} from '@/view/pay/later/unfinished-payment';
import { phonePart } from '@/view/pay/online/charge';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { heardAsPaid, type SentDocument } from '@/view/pay/sent-document';
import { openRecords } from '@/view/records/leads-to';
import { finishFoundSale } from '@/view/slips/found-sale';
import { settleOrders } from '@/view/stored-sales/scan-to-buy-orders';

declare module '@/core/screen/operations' {
  interface Operations {
    finishUnbookedSale(): void;
  }
}

export interface UnbookedPayment {
  readonly salesNo: string;
  /** As the store has it; missing while it can't be asked. */
  readonly line?: UnfinishedPayLine;
  /** What the phone has paid, where the store has no line of it, or what the customer has handed over. */
  readonly money?: Money;
  /** What the cashier has to know of it. */
  told: string;
  /** How often it was tried to finish the sale. */
  tries: number;
  busy: boolean;
  /** Nothing is left to do here: the next press takes it off the list. */
  over: boolean;
  /** The next press leads there: only these records can finish it. */
  inRecords?: RecordPlace;
  /** The document was paid by other money, as far as its pay lines say: the phone's has to go back. */
  isBeside?: true;
  /** No phone has paid it, so only the store can say whether it has the money. */
  isByHand?: true;
  /** A phone has paid, and the store hasn't booked that, or refuses to: the document may be gone from its records. */
  isUnsaved?: true;
}

interface RecordPlace {
  kind: DocumentKind;
  /** The number by which its records find it. */
  no: string;
}

/** Null: nobody says where it stands. */
async function placeOf(kind: DocumentKind, salesNo: string, isPaid = false): Promise<RecordPlace | null> {
  // New goods of an exchange are paid together with what came back for them.
  const no = kind === 'exchange' ? await billOf(salesNo, isPaid) : salesNo;
  return no === null ? null : { kind, no };
}

export const unbookedPayments = reactive<UnbookedPayment[]>([]);

/** Reads the journal against the store. */
export async function findUnbookedPayments(): Promise<void> {
  const asked = new Set(paymentTraces().map(({ salesNo }) => salesNo));
  keep(({ salesNo, busy, over }) => busy || over || asked.has(salesNo));
  for (const salesNo of asked) {
    const found = await unbooked(salesNo);
    const place = unbookedPayments.findIndex((payment) => payment.salesNo === salesNo);
    // The cashier may have finished it meanwhile.
    if (!found?.over && (!found || tracesOf(salesNo).length === 0))
      keep((payment) => payment.salesNo !== salesNo);
    else if (place < 0) unbookedPayments.push(found);
    else if (found.told && !unbookedPayments[place]!.busy)
      unbookedPayments.splice(place, 1, { ...found, tries: unbookedPayments[place]!.tries });
  }
}

function keep(stays: (payment: UnbookedPayment) => boolean): void {
  unbookedPayments.splice(0, unbookedPayments.length, ...unbookedPayments.filter(stays));
}

async function unbooked(salesNo: string): Promise<UnbookedPayment | null> {
  const payment = { salesNo, told: '', tries: 0, busy: false, over: false };
  const trace = traceOf(salesNo);
  const attempt = openAttempts().find((begun) => begun.salesNo === salesNo);
  // The change of an account is over only when its own screen has posted it.
  const isSaved = attempt === undefined || attempt.key === salesNo;
  const paid = isSaved && (await answerLater([GOODS, 'checkGoodsSalesPaySuccess', salesNo]));
  const found = paid && paid.end === 'done' ? await phoneInRecords(salesNo) : null;
  // An ordinary sale has been saved before its phone was charged.
  if (found === 'there' || (found === 'noLines' && !attempt)) return booked(payment);
  if (found === 'unread') return { ...payment, ...notNow };
  if (attempt?.payId === '') return { ...payment, ...(await paidByHand(attempt)) };
  if (attempt) {
    const { payId, payWay, time, document } = attempt;
    const asked = { id: payId, payWay, info2: '', createDate: time };
    const isTaken = attempt.isTaken || onlinePayJournal.lastTrxId(salesNo) !== '';
    const { end } = isTaken ? { end: 'paid' } : await askAboutPayment({ no: salesNo }, [asked]);
    if (end === 'unpaid') return nobodyPaid(salesNo, trace);
    // The store doesn't have the payment yet, so only the document's own screen can finish it.
    const known = end === 'paid' ? '顾客已付款' : '顾客可能已付款';
    if (found) return end === 'paid' ? paidBeside(payment, found, document) : { ...payment, ...notNow };
    const inRecords = await placeOf(attempt.kind, salesNo);
    if (!inRecords) return { ...payment, told: `${known}，${notNow.told}` };
    const told = `${known}，请到${recordsName(attempt.kind)}中继续收款`;
    // The change of an account is given up in its own records.
    const isUnsaved = (isSaved && end === 'paid') || undefined;
    return { ...payment, told, money: byPhone(document), inRecords, isUnsaved };
  }
  if (found) return paidBeside(payment, found);
  const lines = (await payLinesOf(salesNo)) ?? [];
  const line = onlineLine(lines);
  if (!line) return { ...payment, ...notNow };
  if (onlinePayJournal.lastTrxId(salesNo)) return { ...payment, line };
  // Nobody has heard whether this customer has paid.
  const verdict = await askAboutPayment({ no: salesNo }, lines);
  if (verdict.end === 'unpaid') return nobodyPaid(salesNo, trace);
  return { ...payment, line, told: verdict.end === 'open' ? verdict.text : '' };
}

/** A payment without a phone that nobody has answered: only the document's own records send the same again. */
async function paidByHand({ kind, salesNo, document }: PaymentAttempt) {
  const money = takenMoney((document as SentDocument).payment) || undefined;
  const inRecords = (await placeOf(kind, salesNo)) ?? undefined;
  const told = inRecords ? `请到${recordsName(kind)}中继续收款，不会重复收款` : notNow.told;
  return { money, isByHand: true, inRecords, told } as const;
}

/** The charge stays written down until somebody has seen to the customer's money. */
function paidBeside(
  payment: UnbookedPayment,
  found: 'missing' | 'noLines',
  document: unknown = {},
): UnbookedPayment {
  const told = found === 'missing' ? paidTwice : '已经付清，请核对这笔手机收款是否入账，没有入账的请退还顾客';
  return { ...payment, told, money: byPhone(document), isBeside: true };
}

function byPhone(document: unknown): Money | undefined {
  const { payment } = document as Partial<SentDocument>;
  return payment && phonePart(payment)?.money;
}

/**
 * The document is booked. If it was paid from its records and the last answer was lost, its slip is still missing; any
 * other document leaves the list quietly.
 */
async function booked(payment: UnbookedPayment): Promise<UnbookedPayment | null> {
  const { salesNo } = payment;
  const attempt = openAttempts().find((begun) => begun.salesNo === salesNo);
  const inRecords = attempt && (await placeOf(attempt.kind, salesNo, true));
  if (attempt && currentPayDialog()) return null;
  if (attempt) heardAsPaid(salesNo);
  else forgetPayment(salesNo);
  if (!inRecords) return null;
  const isByHand = attempt?.payId === '' || undefined;
  return { ...payment, told: '已经入账，小票还没有打印', over: true, inRecords, isByHand };
}

const traceOf = (salesNo: string): string => JSON.stringify(tracesOf(salesNo));

/** A slow answer may be an old one. What has been charged since then, or is being charged now, keeps its trace. */
function nobodyPaid(salesNo: string, askedAbout: string): null {
  if (!currentPayDialog() && traceOf(salesNo) === askedAbout) forgetPayment(salesNo);
  return null;
}

/** Why a sale isn't finished. */
type Trouble = Pick<UnbookedPayment, 'told'> &
  Partial<Pick<UnbookedPayment, 'over' | 'inRecords' | 'money' | 'isBeside' | 'isByHand' | 'isUnsaved'>>;

/** Asks the provider, books what he has taken and prints the receipt. Nothing is charged. */
export async function finishSale(payment: UnbookedPayment): Promise<void> {
  const { salesNo, busy, over, tries, inRecords, isBeside, isByHand, isUnsaved } = payment;
  if (inRecords?.kind === 'exchange' && !mayOpenRecords()) {
    Object.assign(payment, { tries: tries + 1, told: '请由有退换货记录权限的人员处理' });
    return;
  }
  // The records can't finish a document that was paid or cancelled elsewhere.
  if ((isByHand || isUnsaved) && !over && tries > 0 && (await isSeenTo(payment))) {
    forgetSeenTo(salesNo);
    return;
  }
  if (inRecords) {
    payment.tries++;
    if (over) keep((each) => each.salesNo !== salesNo);
    openRecords(inRecords.kind, inRecords.no);
    return;
  }
  if (busy) return;
  if (isBeside) {
    if (await isSeenTo(payment)) forgetSeenTo(salesNo);
    return;
  }
  if (!over) Object.assign(payment, { busy: true, tries: tries + 1, told: '正在查询支付结果…' });
  const trouble = over ? null : await troubleWith(payment);
  if (trouble) Object.assign(payment, { busy: false, ...trouble });
  else keep((each) => each.salesNo !== salesNo);
}

function forgetSeenTo(salesNo: string): void {
  heardAsPaid(salesNo);
  keep((each) => each.salesNo !== salesNo);
}

function isSeenTo({ salesNo, money, isByHand, isUnsaved }: UnbookedPayment): Promise<boolean> {
  const amount = money ? `${moneyText(money)}元` : '';
  if (isByHand || isUnsaved)
    return agreesTo({
      title: '这笔收款已经处理？',
      text: [
        isByHand
          ? `${salesNo}的收款${amount}没有收到保存结果。`
          : `${salesNo}的手机收款${amount}还没有入账。`,
        `该单已在别处付清或取消${amount && '，并且这笔款已退还顾客'}，才能确认。确认后不再提示。`,
      ].join('\n'),
      kind: 'warning',
      confirm: '已经处理',
      cancel: '去处理',
      cancelFirst: true,
    });
  const tradeNo = onlinePayJournal.lastTrxId(salesNo);
  return agreesTo({
    title: '这笔手机收款已经处理？',
    text: [
      `${salesNo}的手机收款${amount}${tradeNo && `（交易号${tradeNo}）`}不在该单的付款记录中。`,
      '已经退还顾客，或者查明已经入账，才能确认。确认后不再提示。',
    ].join('\n'),
    kind: 'warning',
    confirm: '已经处理',
    cancel: '还没有',
    cancelFirst: true,
  });
}

const notNow: Trouble = { told: '暂时无法核对，请稍后再试' };

async function troubleWith({ salesNo }: UnbookedPayment): Promise<Trouble | null> {
  // Only its own records can finish it, and nobody has said yet where it stands there.
  if (openAttempts().some((begun) => begun.salesNo === salesNo)) {
    const found = await unbooked(salesNo);
    if (!found) return null;
    const { told, over, inRecords, money, isBeside, isByHand, isUnsaved } = found;
    return { told, over, inRecords, money, isBeside, isByHand, isUnsaved };
  }
  const kind = onlinePayJournal.entries().find((entry) => entry.salesNo === salesNo)?.kind ?? 'sale';
  if (kind !== 'sale') {
    const inRecords = await placeOf(kind, salesNo);
    return inRecords ? { told: `请到${recordsName(kind)}中完成该单`, inRecords } : notNow;
  }
  const shopId = ownShopId();
  const sale = await answerLater([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, shopId, '']);
  if (sale.end === 'refused') {
    const isUnsaved = onlinePayJournal.lastTrxId(salesNo) !== '' || undefined;
    return { told: `商品销售记录：${sale.info}`, isUnsaved };
  }
  if (sale.end !== 'done' || !sale.data) return notNow;

  const trouble = await bookMoney(salesNo);
  if (trouble) return trouble;
  const complete = await answerLater([GOODS, 'checkGoodsSalesPaySuccess', salesNo]);
  if (complete.end !== 'done') return { told: notBooked(complete) };
  tellInPassing(`销售单${salesNo}已入账`);
  settleOrders(salesNo);
  finishFoundSale(sale.data);
  return null;
}

/** Null: the provider has the customer's money, and the store knows of it. */
async function bookMoney(salesNo: string): Promise<Trouble | null> {
  const trace = traceOf(salesNo);
  const lines = (await payLinesOf(salesNo)) ?? [];
  const verdict = await askAboutPayment({ no: salesNo }, lines);
  if (verdict.end === 'none') return notNow;
  if (verdict.end === 'unpaid') {
    nobodyPaid(salesNo, trace);
    return { told: `顾客没有付款：${verdict.text}`, over: true };
  }
  if (verdict.end !== 'paid') return { told: verdict.text };
  // A cashier who had read before that the phone has paid has kept the cash beside it.
  const wasKnown = onlinePayJournal.lastTrxId(salesNo) !== '';
  if (!wasKnown && !(await holdsItsCash(storedParts(lines)))) return { told: '请先向顾客收取现金部分' };
  const booked = await bookFoundPayment({ payment: verdict.payment, lines }, 'sale');
  if (booked.end === 'done') return null;
  return { told: notBooked(booked), isUnsaved: booked.end === 'refused' || undefined };
}

const notBooked = (answer: Undone) =>
  answer.end === 'refused' ? refusalIn(answer) : `已收款，${refusalIn(answer)}，请稍后再试`;
