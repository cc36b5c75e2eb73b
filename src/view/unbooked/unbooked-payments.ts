/**
 * Phone payments that the till has asked for and the store doesn't hold: the till or its page ended in between. Each
 * is named until its sale is finished, so that no customer pays twice.
 */

import { reactive } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import { ownShopId } from '@/core/application';
import { answerLater, refusalIn, type Undone } from '@/core/calls/backend';
import { agreesTo, type BoxOptions } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { type Money, moneyText } from '@/services/money';
import { type DocumentKind, documentKinds, recordsName } from '@/services/payments/document-kinds';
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
  /** 'silent': no phone has paid it, so only the store can say whether it has the money. */
  group: 'unbooked' | 'silent';
  /** What was to be paid; empty where its group says enough. */
  name: string;
  /** As the store has it; empty while it can't be asked. */
  date: string;
  /** What the phone has paid, or what the customer has handed over. */
  money: Money | undefined;
  /** What the cashier has to know of it. */
  told: string;
  /** The text of its key. */
  act: string;
  press(payment: UnbookedPayment): unknown;
  /** How often it was tried to finish the sale. */
  tries: number;
  busy: boolean;
  /** Nothing is left to do here: the next press takes it off the list. */
  over: boolean;
}

type Key = Pick<UnbookedPayment, 'act' | 'press'>;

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
    if (!found?.over && (!found || tracesOf(salesNo).length === 0)) takeOff(salesNo);
    else if (place < 0) unbookedPayments.push(found);
    else if (found.told && !unbookedPayments[place]!.busy)
      unbookedPayments.splice(place, 1, { ...found, tries: unbookedPayments[place]!.tries });
  }
}

function keep(stays: (payment: UnbookedPayment) => boolean): void {
  unbookedPayments.splice(0, unbookedPayments.length, ...unbookedPayments.filter(stays));
}

const takeOff = (salesNo: string): void => keep((payment) => payment.salesNo !== salesNo);

async function unbooked(salesNo: string): Promise<UnbookedPayment | null> {
  const payment: UnbookedPayment = {
    salesNo,
    group: 'unbooked',
    name: '',
    date: '',
    money: undefined,
    told: '',
    ...finishedHere(),
    tries: 0,
    busy: false,
    over: false,
  };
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
    const place = await placeOf(attempt.kind, salesNo);
    if (!place) return { ...payment, told: `${known}，${notNow.told}` };
    const told = `${known}，请到${recordsName(attempt.kind)}中继续收款`;
    const money = byPhone(document);
    // The change of an account is given up in its own records.
    const question = isSaved && end === 'paid' && phoneDoneElsewhere(salesNo, money);
    return { ...payment, told, money, ...finishedIn(place, question) };
  }
  if (found) return paidBeside(payment, found);
  const lines = (await payLinesOf(salesNo)) ?? [];
  const line = onlineLine(lines);
  if (!line) return { ...payment, ...notNow };
  const named = { ...payment, date: line.createDate, money: line.payMoney };
  if (onlinePayJournal.lastTrxId(salesNo)) return named;
  // Nobody has heard whether this customer has paid.
  const verdict = await askAboutPayment({ no: salesNo }, lines);
  if (verdict.end === 'unpaid') return nobodyPaid(salesNo, trace);
  return { ...named, told: verdict.end === 'open' ? verdict.text : '' };
}

/** A payment without a phone that nobody has answered: only the document's own records send the same again. */
async function paidByHand({ kind, salesNo, document }: PaymentAttempt) {
  const money = takenMoney((document as SentDocument).payment) || undefined;
  const question = doneElsewhere(`${salesNo}的收款${amountOf(money)}没有收到保存结果`, money);
  const place = await placeOf(kind, salesNo);
  if (!place) return { group: 'silent', money, ...notNow, ...finishedHere(question) } as const;
  const told = `请到${recordsName(kind)}中继续收款，不会重复收款`;
  return { ...byHand(kind), money, told, ...finishedIn(place, question) };
}

const byHand = (kind: DocumentKind) => ({ group: 'silent', name: documentKinds[kind].name }) as const;

/** The charge stays written down until somebody has seen to the customer's money. */
function paidBeside(
  payment: UnbookedPayment,
  found: 'missing' | 'noLines',
  document: unknown = {},
): UnbookedPayment {
  const told = found === 'missing' ? paidTwice : '已经付清，请核对这笔手机收款是否入账，没有入账的请退还顾客';
  return { ...payment, told, money: byPhone(document), ...givingBack };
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
  const place = attempt && (await placeOf(attempt.kind, salesNo, true));
  if (attempt && currentPayDialog()) return null;
  if (attempt) heardAsPaid(salesNo);
  else forgetPayment(salesNo);
  if (!place) return null;
  const group = attempt.payId === '' && byHand(attempt.kind);
  return { ...payment, ...group, told: '已经入账，小票还没有打印', over: true, ...finishedIn(place) };
}

const traceOf = (salesNo: string): string => JSON.stringify(tracesOf(salesNo));

/** A slow answer may be an old one. What has been charged since then, or is being charged now, keeps its trace. */
function nobodyPaid(salesNo: string, askedAbout: string): null {
  if (!currentPayDialog() && traceOf(salesNo) === askedAbout) forgetPayment(salesNo);
  return null;
}

/** Only these records can finish it. */
const finishedIn = ({ kind, no }: RecordPlace, question?: Question | false): Key => ({
  act: '去处理',
  async press(payment) {
    const { salesNo, tries, over } = payment;
    if (kind === 'exchange' && !mayOpenRecords()) {
      Object.assign(payment, { tries: tries + 1, told: '请由有退换货记录权限的人员处理' });
      return;
    }
    if (tries > 0 && question && (await isSeenTo(salesNo, question))) return;
    payment.tries++;
    if (over) takeOff(salesNo);
    openRecords(kind, no);
  },
});

/** Asks the provider, books what he has taken and prints the receipt. Nothing is charged. */
const finishedHere = (question?: Question | false): Key => ({
  act: '完成该单',
  async press(payment) {
    const { salesNo } = payment;
    if (payment.tries > 0 && question && (await isSeenTo(salesNo, question))) return;
    if (payment.busy) return;
    const tries = payment.tries + 1;
    Object.assign(payment, { busy: true, tries, told: '正在查询支付结果…' });
    const trouble = await troubleWith(salesNo);
    if (trouble) Object.assign(payment, trouble, { busy: false, tries });
    else takeOff(salesNo);
  },
});

/** The document was paid by other money, as far as its pay lines say: the phone's has to go back. */
const givingBack: Key = {
  act: '确认处理',
  press({ salesNo, money }) {
    const tradeNo = onlinePayJournal.lastTrxId(salesNo);
    const payment = `${salesNo}的手机收款${amountOf(money)}${tradeNo && `（交易号${tradeNo}）`}`;
    return isSeenTo(salesNo, {
      title: '这笔手机收款已经处理？',
      text: `${payment}不在该单的付款记录中。\n已经退还顾客，或者查明已经入账`,
      cancel: '还没有',
    });
  },
};

/** The text ends with what has to be true for a yes. */
type Question = Required<Pick<BoxOptions, 'title' | 'text' | 'cancel'>>;

/** Whoever says so doesn't read of the payment any more. */
async function isSeenTo(salesNo: string, { text, ...question }: Question): Promise<boolean> {
  const isSure = await agreesTo({
    ...question,
    text: `${text}，才能确认。确认后不再提示。`,
    kind: 'warning',
    confirm: '已经处理',
    cancelFirst: true,
  });
  if (isSure) {
    heardAsPaid(salesNo);
    takeOff(salesNo);
  }
  return isSure;
}

/** Asked from the second press on: the records can't finish a document that was paid or cancelled elsewhere. */
const doneElsewhere = (payment: string, money: Money | undefined): Question => ({
  title: '这笔收款已经处理？',
  text: `${payment}。\n该单已在别处付清或取消${money ? '，并且这笔款已退还顾客' : ''}`,
  cancel: '去处理',
});

/** A phone has paid, and the store hasn't booked that, or refuses to. */
const phoneDoneElsewhere = (salesNo: string, money?: Money) =>
  doneElsewhere(`${salesNo}的手机收款${amountOf(money)}还没有入账`, money);

const amountOf = (money: Money | undefined): string => (money ? `${moneyText(money)}元` : '');

/** Why a sale isn't finished. */
type Trouble = Pick<UnbookedPayment, 'told'> & Partial<UnbookedPayment>;

const notNow: Trouble = { told: '暂时无法核对，请稍后再试' };

async function troubleWith(salesNo: string): Promise<Trouble | null> {
  // Only its own records can finish it, and nobody has said yet where it stands there.
  if (openAttempts().some((begun) => begun.salesNo === salesNo)) return unbooked(salesNo);
  const kind = onlinePayJournal.entries().find((entry) => entry.salesNo === salesNo)?.kind ?? 'sale';
  if (kind !== 'sale') {
    const place = await placeOf(kind, salesNo);
    return place ? { told: `请到${recordsName(kind)}中完成该单`, ...finishedIn(place) } : notNow;
  }
  const shopId = ownShopId();
  const sale = await answerLater([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, shopId, '']);
  if (sale.end === 'refused') {
    const isPaid = onlinePayJournal.lastTrxId(salesNo) !== '';
    return { told: `商品销售记录：${sale.info}`, ...finishedHere(isPaid && phoneDoneElsewhere(salesNo)) };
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
    const told = `顾客没有付款：${verdict.text}`;
    return { told, over: true, act: '知道了', press: () => takeOff(salesNo) };
  }
  if (verdict.end !== 'paid') return { told: verdict.text };
  // A cashier who had read before that the phone has paid has kept the cash beside it.
  const wasKnown = onlinePayJournal.lastTrxId(salesNo) !== '';
  if (!wasKnown && !(await holdsItsCash(storedParts(lines)))) return { told: '请先向顾客收取现金部分' };
  const booked = await bookFoundPayment({ payment: verdict.payment, lines }, 'sale');
  if (booked.end === 'done') return null;
  const isRefused = booked.end === 'refused';
  return { told: notBooked(booked), ...finishedHere(isRefused && phoneDoneElsewhere(salesNo)) };
}

const notBooked = (answer: Undone) =>
  answer.end === 'refused' ? refusalIn(answer) : `已收款，${refusalIn(answer)}，请稍后再试`;
