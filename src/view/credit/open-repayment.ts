/** Repayments of a book that nobody has finished: what a phone has paid is booked and posted, and what it hasn't is given up. */

import { toJson } from '@/backend/contract';
import type { MsMemberRecharge } from '@/backend/contract/account-changes';
import { MEMBERS } from '@/backend/contract/classes';
import type { CreditRepaymentFail } from '@/backend/contract/credit-orders';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { answerTo } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import type { PrintedWays } from '@/printing/content/print-data';
import type { Money } from '@/services/money';
import { sentParts } from '@/view/pay/later/cash-beside-phone';
import { payLinesOf } from '@/view/pay/later/unfinished-payment';
import { keysOf } from '@/view/pay/payable';
import { type DocumentHolder, isLocked, type SentDocument } from '@/view/pay/sent-document';
import { newRunState } from '@/view/pay/settle-run';
import { type BookChange, changeOf, openedChange, withBalances } from '@/view/recharge/book-change';
import { tellChange } from '@/view/recharge/book-slip';
import { changeKinds, isPosted, postedPayments, posts } from '@/view/recharge/change-kinds';
import { cashToReturn, finishChange, tellCash, unfinishedChanges } from '@/view/recharge/finish-change';
import { askStore } from '@/view/records/ask-store';
import type { RecordFilter, RecordScreen } from '@/view/records/record-list';
import {
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
} from '@/view/stored-sales/open-document';
import type { CreditBook } from './credit-books';
import { postedRepayment, repaymentHolder } from './repayment';
import { repaymentSlip, shopOnSlip } from './repayment-slip';

export interface LeftRepayment {
  id: string;
  date: string;
  money: Money;
  ways: string[];
  /** The sale that is repaid. */
  salesId: string;
  /** Null: only this till knows of it. */
  fail: CreditRepaymentFail | null;
  /** What this till has begun itself. */
  own: DocumentHolder | null;
}

interface LeftRepaymentDetail extends LeftRepayment {
  lines: UnfinishedPayLine[];
}

export const postedOf = ({ sent }: DocumentHolder): MsMemberRecharge =>
  changeOf(sent!).posted as MsMemberRecharge;

/** Whatever this till has begun for the book and not finished. */
export const ownRepayments = (bookId?: string): DocumentHolder[] =>
  unfinishedChanges('creditRepayment').filter(
    (holder) => isLocked(holder) && (!bookId || postedOf(holder).acctBookDefId === bookId),
  );

/**
 * Finishes a repayment that this till has begun. True: it is done. Otherwise the cashier knows why, and what the
 * customer gets back.
 */
export async function finishRepayment(holder: DocumentHolder): Promise<boolean> {
  const state = newRunState();
  const sent = holder.sent!;
  if (await finishChange(holder, state, sentParts(sent.payment))) return true;
  const cash = sent.refused ? cashToReturn(sent) : '';
  if (state.paymentMessage)
    await warn([state.paymentMessage, cash].filter(Boolean).join('\n'), { title: '' });
  return false;
}

const ownRow = (holder: DocumentHolder): LeftRepayment => {
  const sent = holder.sent!;
  const posted = postedOf(holder);
  return {
    id: sent.requestId,
    date: sent.payment.date,
    money: posted.rechargeAmount,
    ways: keysOf(sent.payment.paytype),
    salesId: posted.acctRepaymentBillId ?? '',
    fail: null,
    own: holder,
  };
};

export const leftRepayments = ({
  id: bookId,
}: CreditBook): RecordScreen<LeftRepayment, LeftRepaymentDetail, RecordFilter> => ({
  query: () =>
    askStore(null, [MEMBERS, 'getCreditOrderRepaymentFailList', bookId], (data) => {
      const own = ownRepayments(bookId);
      const fails = (data?.creditOrderRepaymentFailList ?? []).filter(
        ({ payId }) => !postedPayments.has(payId),
      );
      const rows = fails.map((fail): LeftRepayment => {
        const isIt = ({ sent }: DocumentHolder) => openedChange(sent!)?.salesNo === fail.payId;
        const { repaymentId: id, createDate: date, balance: money, payWay, creditOrderBillId } = fail;
        const row = { id, date, money, ways: payWay.split(','), salesId: creditOrderBillId };
        return { ...row, fail, own: own.find(isIt) ?? null };
      });
      return [...own.filter((holder) => rows.every((row) => row.own !== holder)).map(ownRow), ...rows];
    }),
  idOf: ({ id }) => id,
  async detail(row) {
    const lines = row.fail ? await payLinesOf(row.fail.repaymentId) : [];
    return lines && { ...row, lines };
  },
});

/** A repayment of the store's list as if it was made now, with no change given. */
function foundChange(book: CreditBook, fail: CreditRepaymentFail, lines: UnfinishedPayLine[]): BookChange {
  const { balance: money, creditOrderId: orderId, creditOrderBillId: salesId, payWay, guideId } = fail;
  const { usedCredit = 0, creditLimit = 0, availableCredit = creditLimit - usedCredit } = book;
  const paid = new Map<string, Money>();
  for (const line of lines) paid.set(line.payWay, (paid.get(line.payWay) ?? 0) + line.payMoney);
  const several = Object.fromEntries([...paid].map(([key, each]) => [key, String(each)]));
  const isSingle = lines.length < 2;
  const way = lines[0]?.payWay ?? payWay;
  const remarks = fail.remarks ?? '';
  return {
    kind: 'repayment',
    book: book.name,
    member: book.member,
    posted: {
      ...postedRepayment(book, { money, orderId, salesId, availableCredit }),
      payType: isSingle ? way : toJson(several),
      combinationPay: !isSingle,
      guideId: guideId ?? null,
      remarks: remarks || null,
      onlinePayId: fail.onlinePayId,
    },
    voucher: {
      ...repaymentSlip(book, {
        no: orderId,
        money,
        owed: usedCredit - money,
        salesId,
        remarks,
        shop: shopOnSlip(),
      }),
      paytype: (isSingle ? way : several) as PrintedWays,
    },
    creditLimit,
  };
}

/**
 * A repayment that this till has begun keeps its ways and its change. Its number is the list's, and its balances are
 * those of the book by now.
 */
function ownChange(sent: SentDocument, { posted }: BookChange): BookChange {
  const { beforeBalance: before, afterBalance: after, onlinePayId } = posted as MsMemberRecharge;
  const change = withBalances(changeOf(sent), { before, after });
  return { ...change, posted: { ...change.posted, onlinePayId }, copies: 1 };
}

/** `fail`: the store's row of the repayment. One that only this till knows of is left to `finishRepayment`. */
export function openRepayment(
  book: CreditBook,
  { lines, own }: LeftRepaymentDetail,
  fail: CreditRepaymentFail,
  changed: Changed,
): OpenDocument {
  const { repaymentId: no, payId, onlinePayId, balance: money, oriTrxid, createDate: date } = fail;
  const change = foundChange(book, fail, lines);
  const [only, ...more] = lines;
  return {
    kind: 'creditRepayment',
    no,
    asked: {
      no: payId,
      payId,
      money,
      trade: { no: oriTrxid ?? '', date },
      payWay: only && more.length === 0 ? only.payWay : fail.payWay,
    },
    payLines: async () => lines,
    booking({ settlementAmount }) {
      const head = {
        type: 'creditRechargeRetry',
        purpose: 'recharge',
        documentNo: onlinePayId,
        ways: change.posted.payType,
        parameters: settlementAmount === undefined ? {} : { settlementAmount },
      };
      if (!own?.sent || lines.length > 0) return head;
      // Where the store doesn't tell its pay lines, this till was told them when it began.
      const { paySeqWay } = openedChange(own.sent)!;
      return { ...head, ways: changeOf(own.sent).posted.payType, paySeqWay };
    },
    memberId: book.member?.id ?? '',
    holder: own ?? repaymentHolder(`${fail.creditOrderId} ${payId}`),
    header: own?.sent ? ownChange(own.sent, change) : change,
    mayAsk: () =>
      firstRefusal(
        noRoomOnDisk,
        () => (book.member ? null : '查无此会员'),
        () => {
          // What this till has posted itself still brings its slip.
          if (own?.sent?.posting || !isPosted(change, payId)) return null;
          postedPayments.add(payId);
          return '该还款已经办理成功，请勿重复办理';
        },
      ),
    asksCashier: false,
    booksAtOnce: true,
    firstMustBeOver: false,
    payAnew: null,
    post: posts(changeKinds.repayment),
    notFound: '系统未查询到支付成功信息,请稍后再试',
    cancel: {
      question: '请确认是否取消该还款单？',
      buttons: { confirm: '确认', cancel: '取消' },
      run: () => answerTo([MEMBERS, 'cancelMemberCreditRechargeFail', no]),
      done: '还款单取消成功！',
    },
    paid(sent) {
      tellChange(sent);
      tellCash(sent);
    },
    changed,
  };
}
