/** Finishes a change that was begun for an account. Wherever it is found, it only goes on and is never begun anew. */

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
import { takenText } from '@/view/pay/brought-money';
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
import { changeKinds, changeName, changeRoad, isPosted, lookForChange, postedPayments } from './change-kinds';
import { dividedRefund } from './divided-refund';

/**
 * The phone has paid. A customer who comes back later may have got back the cash that was to come in beside it, or kept
 * it.
 */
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
  let elsewhere: Refusal | null = null;
  const done = await settleRun(state, {
    confirm: () => true,
    checks: [
      () => {
        elsewhere = endedElsewhere(holder);
        return elsewhere;
      },
      () => renewBalances(sent),
    ],
    send: () => goOn(holder, changeRoad(changeOf(sent).kind, parts ? [cashIsThere(parts)] : [])),
  });
  if (elsewhere) return true;
  if (!done) return false;
  changeDone(holder);
  const divided = dividedRefund(sent);
  if (divided) showBox({ title: '退款成功', text: `请付给顾客${divided.byHand}`, kind: 'warning' });
  else tellCash(sent);
  return true;
}

/**
 * The change is dropped before its slips print: if the till dies over them, the account's next change isn't taken for
 * it.
 */
export function changeDone(holder: DocumentHolder): void {
  const sent = holder.sent!;
  dropAttempt(sent);
  tellChange(sent);
  holder.sent = null;
}

/** Shows the cash to pay out where no box has named it: a cashier who reads it twice pays it twice. */
export const tellCash = (sent: SentDocument): void =>
  showCash(sent.paysBack ? broughtBy('cash', sent.payment) : givenChange(sent));

/** Only for a repayment may the customer hand over more than is due. */
const givenChange = (sent: SentDocument): Money =>
  (changeOf(sent).posted as MsMemberRecharge).changeMoney ?? 0;

/**
 * Another till may have finished it since, for customers go where they are served: it is dropped, and the customer has his
 * slip and his cash from there. Null: nobody has.
 */
export function endedElsewhere(holder: DocumentHolder): Refusal | null {
  const sent = holder.sent!;
  const no = openedChange(sent)?.salesNo ?? '';
  if (sent.posting || !isPosted(changeOf(sent), no)) return null;
  postedPayments.add(no);
  forgetPayment(no);
  holder.sent = null;
  return inBox(`“${changeName(sent)}”已经办理成功`, 'info');
}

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

/** Whether the money of a change has gone where it was to go. The provider is only asked about it. */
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

/** Only cash changes hands: such a change can be given up where the store hasn't got it. */
export const isCash = ({ online }: SentDocument): boolean => online.attempts === 0 && !online.confirmed;

/** It waits in the list of failed ones, and its member's next change has an account of its own. */
const isAside = ({ account, payment }: SentDocument): boolean =>
  account?.kind === 'recharge' && account.id !== changeOf({ payment }).member?.id;

/** What a member's phone has paid, or is to get, can wait, unless the next press may end it. */
export const mayWait = (sent: SentDocument): boolean => {
  const { online, posting } = sent;
  const isOpen = online.uncertain || !posting || posting.isRepeated === true;
  const isMembers = ['topUp', 'bookRefund'].includes(changeOf(sent).kind);
  return isMembers && !isCash(sent) && isOpen && (!isAside(sent) || onlyCustomerKnows(sent));
};

/**
 * While a refund of his waits, a member gets no other one: that would pay him twice. Where only he knows whether he has
 * the money, the cashier looks at his phone.
 */
export const waitingRefund = (memberId: string): DocumentHolder | null =>
  unfinishedChanges('recharge').find(({ sent }) => {
    const isHis = sent!.paysBack && changeOf(sent!).member?.id === memberId;
    return isHis && isAside(sent!) && !onlyCustomerKnows(sent!);
  }) ?? null;

/** Only a gift card's top-up can be forgotten: it stands in no list in which it could wait. */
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

/** Tells the cashier to give back the cash that came in beside a phone that hasn't paid. Empty where none did. */
export const cashToReturn = (
  { paysBack, payment }: SentDocument,
  { cash }: PhoneAndCash = sentParts(payment),
): string => (paysBack ? '' : returnCashText(cash));

/** The provider can't say whether money has moved, but the customer has said that it hasn't. */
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
 * 'done': the store has the change all the same, and its customer gets his slip. Null: it stays, and the cashier knows
 * why. Nothing is sent.
 */
export function giveUpChange(holder: DocumentHolder, state: RunState): Promise<'done' | 'givenUp' | null> {
  const sent = holder.sent!;
  const { paysBack } = sent;
  return giveUp(state, {
    name: changeName(sent),
    paysBack,
    taken: paysBack ? '' : takenText(sent.payment),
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

/** The change waits in the list of failed ones, and the account is free for another. */
export function setAside(holder: DocumentHolder): void {
  const sent = holder.sent!;
  if (isAside(sent)) return;
  const { kind, id } = sent.account!;
  const account: Account = { kind, id: `${id} ${sent.requestId}` };
  if (begin(holderOf(account), { ...sent, account })) holder.sent = null;
}

/** The changes of a kind that this till has begun and not finished, also those that wait. */
export function unfinishedChanges(kind: DocumentKind): DocumentHolder[] {
  // A top-up that the phone clearly hasn't paid is off the disk, but still held for its account.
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
