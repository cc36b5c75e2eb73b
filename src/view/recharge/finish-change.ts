/** What was begun for an account and not finished: it only goes on, wherever it is found. */

import type { MsCardRecharge, MsMemberRecharge } from '@/backend/contract/account-changes';
import { CARDS, MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { host } from '@/core/host';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import type { Money } from '@/services/money';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { forgetPayment } from '@/services/payments/payment-traces';
import { giveUp } from '@/view/pay/give-up';
import {
  holdsItsCash,
  type PhoneAndCash,
  returnCashText,
  sentParts,
} from '@/view/pay/later/cash-beside-phone';
import { broughtBy } from '@/view/pay/online/charge';
import { onlyCustomerKnows } from '@/view/pay/online/online-payment';
import { inBox, type PayStep, type Refusal } from '@/view/pay/pay-screen';
import {
  type Account,
  type DocumentHolder,
  dropAttempt,
  holderOf,
  type SentDocument,
  sentDocuments,
} from '@/view/pay/sent-document';
import { begin, goOn } from '@/view/pay/settle-payment';
import { givenUp, type RunState, settleRun, takeSteps } from '@/view/pay/settle-run';
import { showCash, toPayOut } from '@/view/pay/tell-paid';
import { type Balances, balancesOf } from './balances';
import { type BookBalances, changeOf, openedChange, withBalances } from './book-change';
import { tellChange } from './book-slip';
import { changeKinds, changeName, changeRoad, lookForChange } from './change-kinds';
import { dividedRefund } from './divided-refund';

/** The phone has paid. Whoever comes back to it may have got the cash back that was to come in beside it, or kept it. */
const cashIsThere = (parts: PhoneAndCash): PayStep => ({
  run: async ({ paysBack, online }) =>
    paysBack || online.booked || (await holdsItsCash(parts)) ? null : givenUp,
});

/**
 * True: it is posted, and the customer has his slip. Nobody is charged anew, and nobody gets his money twice. `parts`: what
 * was to come in, where the customer has been away since.
 */
export async function finishChange(
  holder: DocumentHolder,
  state: RunState,
  parts?: PhoneAndCash,
): Promise<boolean> {
  const sent = holder.sent!;
  // The customer's phone shows each code only once.
  sent.payment.entered.authcode = '';
  const done = await settleRun(state, {
    confirm: () => true,
    checks: [() => renewBalances(sent)],
    send: () => goOn(holder, changeRoad(changeOf(sent).kind, parts ? [cashIsThere(parts)] : [])),
  });
  if (!done) return false;
  changeDone(holder);
  const divided = dividedRefund(sent);
  if (divided) showBox({ title: '退款成功', text: `请付给顾客${divided.byHand}`, kind: 'warning' });
  else tellCash(sent);
  return true;
}

/** Before the slips: a till that dies over them doesn't take the account's next change for this one. */
export function changeDone(holder: DocumentHolder): void {
  const sent = holder.sent!;
  dropAttempt(sent);
  tellChange(sent);
  holder.sent = null;
}

/** Where no box names it: whoever reads twice that a customer gets money pays him twice. */
export const tellCash = (sent: SentDocument): void =>
  showCash(sent.paysBack ? broughtBy('cash', sent.payment) : givenChange(sent));

/** Only whoever repays may hand over more. */
const givenChange = (sent: SentDocument): Money =>
  (changeOf(sent).posted as MsMemberRecharge).changeMoney ?? 0;

/** The account may hold something else by now. Once the posting has gone out it goes on as it was. */
function renewBalances(sent: SentDocument): Refusal | null {
  const change = changeOf(sent);
  if (sent.posting) return null;
  const known = 'cardNo' in change.posted ? cardNow(change.posted) : bookNow(change.posted);
  if ('text' in known) return known;
  if (sent.paysBack && known.after < 0) return inBox('卡余额小于上一笔充值金额，无法进行退款', 'error', '');
  sent.payment.header = withBalances(change, known);
  return null;
}

function cardNow({ cardNo, rechargeAmount }: MsCardRecharge): Balances | Refusal {
  const answer = answerTo([CARDS, 'readMsCardByNo', cardNo]);
  if (answer.end !== 'done' || !answer.data) return inBox(refusalIn(answer) ?? '没有查找到数据', 'error');
  const { balance: before } = answer.data;
  return { before, after: before + rechargeAmount };
}

function bookNow(posted: MsMemberRecharge): BookBalances | Refusal {
  const { memberId, acctBookId, id, rechargeAmount: own, giftAmount: gift = 0 } = posted;
  const asked = [memberId, acctBookId, id] as const;
  const answer = answerTo([MEMBERS, 'queryMsMemberAndAcctBookDefByCondition', ...asked]);
  if (answer.end === 'unknown') return inBox(refusalIn(answer), 'error');
  const { msMember, msAcctBook } = answer.end === 'done' && answer.data ? answer.data : {};
  if (!msMember) return inBox('会员信息有误！', 'error', '');
  // For his card some stores give a record without a book in it.
  const book = (acctBookId || id) && msAcctBook?.id ? msAcctBook : null;
  // A book that this change opens isn't there yet.
  if (acctBookId && !id && !book) return { before: 0, after: own + gift };
  const balances = balancesOf(msMember, book, { own, gift });
  return book ? { ...balances, id: String(book.id) } : balances;
}

/** Whether its money has gone where it was to go. The provider is only asked. */
export async function hasMoved(sent: SentDocument): Promise<boolean> {
  sent.payment.entered.authcode = '';
  if (sent.online.uncertain) await takeSteps([changeKinds[changeOf(sent).kind].move], sent);
  return sent.online.confirmed !== null;
}

/** Neither money nor posting has gone out: whatever the customer wants now is entered anew. */
export function forgetUnmoved(holder: DocumentHolder): void {
  const { sent } = holder;
  if (sent && (sent.refused || (sent.online.attempts === 0 && !sent.posting))) holder.sent = null;
}

/** Only cash changes hands: where the store hasn't got it, it can be given up. */
export const isCash = ({ online }: SentDocument): boolean => online.attempts === 0 && !online.confirmed;

/**
 * What a phone was to pay can wait, unless the next press may end it. What it was to get waits only where its customer
 * alone knows whether he has it: another refund would pay him twice.
 */
export const mayWait = (sent: SentDocument): boolean => {
  const { online, posting } = sent;
  const { kind } = changeOf(sent);
  const isOpen = online.uncertain || !posting || posting.isRepeated === true;
  return kind === 'topUp' ? !isCash(sent) && isOpen : kind === 'bookRefund' && onlyCustomerKnows(sent);
};

/** No list keeps what was begun for a gift card. */
export const mayBeForgotten = (sent: SentDocument): boolean =>
  changeOf(sent).kind === 'cardTopUp' && onlyCustomerKnows(sent);

/** True: its customer hasn't paid, as far as the cashier knows. */
export async function forgetUnpaid(holder: DocumentHolder): Promise<boolean> {
  const sent = holder.sent!;
  const isUnpaid = await agreesTo({
    title: '顾客没有付款？',
    text: `${changeName(sent)}\n支付平台没有说明结果，请查看顾客手机的付款记录。已付款的请勿取消，否则这笔钱不会到账。`,
    kind: 'warning',
    confirm: '没有付款，取消充值',
    cancel: '返回',
    cancelFirst: true,
  });
  if (!isUnpaid) return false;
  forgetOnWord(holder, sent);
  const cash = cashToReturn(sent);
  if (cash) await warn(cash, { title: '充值已取消' });
  return true;
}

/** What came in beside a phone that hasn't paid. Empty where nothing did. */
export const cashToReturn = (
  { paysBack, payment }: SentDocument,
  { cash }: PhoneAndCash = sentParts(payment),
): string => (paysBack ? '' : returnCashText(cash));

/** The provider can't say it, but its customer has. */
export function forgetOnWord(holder: DocumentHolder, sent: SentDocument): void {
  const { salesNo = '' } = openedChange(sent) ?? {};
  const { no, name } = app.currentUser ?? {};
  host().note(
    `${no} ${name}: ${sent.paysBack ? '顾客没有收到退款' : '顾客没有付款'} ${changeName(sent)} (${salesNo})`,
  );
  forgetPayment(salesNo);
  holder.sent = null;
}

/**
 * 'done': the store has it all the same, and its customer gets his slip. Null: it stays, and the cashier knows why.
 * Nothing is sent.
 */
export function giveUpChange(holder: DocumentHolder, state: RunState): Promise<'done' | 'givenUp' | null> {
  const sent = holder.sent!;
  const { paysBack } = sent;
  return giveUp(state, {
    name: changeName(sent),
    paysBack,
    look: () => lookForChange(sent),
    has(told) {
      sent.posting!.answer = told;
      changeDone(holder);
      return paysBack ? '请把退款付给顾客。' : toPayOut(givenChange(sent));
    },
    forget() {
      holder.sent = null;
    },
  });
}

/** It waits in the list of failed ones, and the account can change again. */
export function setAside(holder: DocumentHolder): void {
  const sent = holder.sent!;
  const { kind, id } = sent.account!;
  const account: Account = { kind, id: `${id} ${sent.requestId}` };
  if (begin(holderOf(account), { ...sent, account })) holder.sent = null;
}

/** All that this till has begun and not finished of a kind, those that wait among them. */
export function unfinishedChanges(kind: DocumentKind): DocumentHolder[] {
  // What a phone clearly hasn't paid is off the disk, and its account still waits for whoever began it.
  const begun = [
    ...paymentAttempts.entries().map(({ document }) => document as SentDocument),
    ...sentDocuments.values(),
  ];
  const ids = new Set(begun.flatMap(({ account }) => (account?.kind === kind ? [account.id] : [])));
  return [...ids]
    .map((id) => holderOf({ kind, id }))
    .filter((holder) => {
      forgetUnmoved(holder);
      return holder.sent !== null;
    });
}
