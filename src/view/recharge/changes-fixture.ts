/** What a cashier does for an account, without its screen: for tests of what becomes of it. */
import { MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { type Money, yuan } from '@/services/money';
import { queryMsMemberById } from '@/services/people/current-member';
import { payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { type Repayment, repaymentPayable, repaymentPayScreen } from '@/view/credit/repayment';
import { newPayment } from '@/view/pay/new-payment';
import type { PayScreen } from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { type Account, holderOf, isLocked } from '@/view/pay/sent-document';
import { newRunState } from '@/view/pay/settle-run';
import { loadBookRefund, payOutBooks, type RefundKind } from './book-refund';
import { cardPayable, cardPayScreen, newCardTopUp } from './card-top-up';
import { changeDone, finishChange, forgetUnmoved } from './finish-change';
import { settleBookRefund } from './refund-checks';
import { newTopUpForm } from './top-up-form';
import { topUpPayable, topUpPayScreen } from './top-up-pay-screen';

const MEMBER = 'm80000002';
const CARD = '70000001';
export const MONEY = 1234500;

/**
 * `pay` settles by cash or wxpay alone, so the lists for top-ups and repayments must keep both;
 * the one for refunds names cash only.
 */
export const accountParameters = {
  rechargeMemberCardType: 'member',
  refundMemberCardType: 'member',
  posRepeatTimes: '1',
  rechangeMemberPayType: 'cash,wxpay',
  posRechargeRefundPayType: 'cash',
  creditRepaymentPayType: 'cash,wxpay',
};

export function openAccounts(): void {
  setParameters(accountParameters);
  app.netOnline = true;
}

/**
 * `press` looks up what is held by `account` and calls `begin` only when nothing there has to go
 * on first. Two roads with an equal `account` therefore share one holder.
 */
export interface AccountRoad {
  account: Account;
  /** As the store logs it. */
  operType: string;
  /** `code` is on the customer's phone; empty for cash. True: it is done, and told so. */
  begin(code: string): Promise<boolean>;
}

/**
 * Resolves to true only if the payment has called `paid` by the time `payBy` settles; a payment
 * that ends any other way leaves it false.
 */
async function pay(screen: PayScreen, payable: Payable, code: string, received: Money | null = null) {
  let isDone = false;
  // Reads `payment`, which is assigned below, so it must not be called before `newPayment` has
  // returned. `changeDone` drops the attempt, tells of the change and empties the holder, so the
  // next press begins anew.
  function paid() {
    isDone = true;
    changeDone(payment.holder);
  }
  const payment = newPayment(screen, payable, { paid })!;
  payment.state.receivedMoney = received;
  // An empty code is falsy and so means cash.
  await (code ? payBy(payment, 'wxpay', code) : payBy(payment, 'cash'));
  return isDone;
}

export const topUpOf = (money: Money): AccountRoad => ({
  account: { kind: 'recharge', id: MEMBER },
  operType: '7',
  async begin(code) {
    const member = queryMsMemberById(MEMBER);
    if (!member) return false;
    // One form goes to both the screen and the payable, so they can't differ over the amount.
    const form = { ...newTopUpForm(member, []), typed: money };
    return pay(topUpPayScreen(form), topUpPayable(form), code);
  },
});
export const topUp = topUpOf(MONEY);

export const cardTopUpOf = (money: Money): AccountRoad => ({
  account: { kind: 'cardRecharge', id: CARD },
  operType: '50',
  begin(code) {
    const form = { ...newCardTopUp(CARD, 1000000), money };
    return pay(cardPayScreen(form), cardPayable(form), code);
  },
});
export const cardTopUp = cardTopUpOf(MONEY);

/** A part of what is owed for a sale. */
export const REPAID = yuan;
const ORDER = 'KD0001-1';

export const repaymentOf = (money: Money): AccountRoad => ({
  account: { kind: 'creditRepayment', id: ORDER },
  operType: '7',
  async begin(code) {
    const [member, book] = ['m80000023', 'book-12'];
    const found = answerTo([MEMBERS, 'getMsMemberHaveCreditAcct', member, null]);
    const orders = answerTo([MEMBERS, 'getMsMemberCreditAcctOrder', book]);
    // From here on `!` checks nothing at run time: the backend's data must hold book-12 for this
    // member, and KD0001-1 among that book's orders.
    if (found.end !== 'done' || orders.end !== 'done') return false;
    const acct = found.data!.creditAcctList!.find(({ id }) => id === book)!;
    const order = orders.data!.creditAcctOrderList!.find(({ id }) => id === ORDER)!;
    const owed = { book: { ...acct, id: book, member: found.data!.msMember! }, order };
    const form: Repayment = { ...owed, guide: null, change: null };
    // The form has no field for the amount, so it goes in as the money received; top-ups leave
    // that null and carry theirs in the form.
    return pay(repaymentPayScreen(form), repaymentPayable(form), code, money);
  },
});
export const repayment = repaymentOf(REPAID);

/** The last top-up goes back as it came. */
export const refundOf = (id: string, kind: RefundKind = '1'): AccountRoad => ({
  account: { kind: 'recharge', id },
  operType: 'A',
  // No code and no `pay` here: the member's first book to pay out is opened and settled directly.
  // An unknown member, or a book that can't be loaded, gives false.
  async begin() {
    const member = queryMsMemberById(id);
    const open = member && loadBookRefund(member, payOutBooks(member, [])[0]!.books[0]!, kind);
    if (!open) return false;
    open.state.remarks = '顾客要求';
    return settleBookRefund(open);
  },
});
/**
 * Has the same account as `topUp`: pressed while that top-up is locked, it finishes the top-up and
 * refunds nothing.
 */
export const refund = refundOf(MEMBER);

/** What is unfinished comes first. */
export function press(
  { account, begin }: AccountRoad,
  code: string,
  goOn: (...begun: Parameters<typeof finishChange>) => Promise<unknown> = finishChange,
): Promise<unknown> {
  const holder = holderOf(account);
  // Must come before the lock is read: a change that was refused, or has neither a charge attempt
  // nor a posting, leaves the holder here and can't be gone on with.
  forgetUnmoved(holder);
  // A locked account ignores the road's amount and code. With a top-up of 1234500 held, pressing
  // `topUpOf(500)` goes on with the 1234500.
  return isLocked(holder) ? goOn(holder, newRunState()) : begin(code);
}
