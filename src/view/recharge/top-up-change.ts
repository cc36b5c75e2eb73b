/** The top-up as it is asked about, posted and printed. Form and payment in, records out. */
import { toJson } from '@/backend/contract';
import type { ChildPayEntry } from '@/backend/contract/pay-parts';
import { app } from '@/core/application';
import { fen, inYuan, type Money, moneyText } from '@/services/money';
import { payMap } from '@/view/pay/pay-map';
import type { PayDialog, PayMap } from '@/view/pay/pay-screen';
import { sentReceipts } from '@/view/pay/ways/pay-parts';
import type { BookChange } from './book-change';
import { servedBy } from './book-slip';
import { type Gifts, moneyOf } from './top-up-amounts';
import type { TopUpForm } from './top-up-form';

/** Nothing comes onto a book for credit that is only opened. */
export const moneyOn = (form: TopUpForm): Money => (form.book?.credit ? 0 : Number(moneyOf(form)));

/**
 * A payment over a single way can come as a plain string, which carries no coupon entries. That
 * case and a map without coupons both give an empty list, so the posted field is there either way.
 */
const couponsIn = (paytype: string | PayMap): ChildPayEntry[] =>
  typeof paytype === 'object' ? ((paytype.in_ticket_pay ?? []) as ChildPayEntry[]) : [];

/**
 * Builds posting, voucher and notice from the same figures, so that what is printed and announced
 * agrees with what is posted. askAbout keeps the result in `form.change`, where the payable's
 * header reads it.
 */
export function topUpChange(form: TopUpForm, pay: PayDialog, gifts: Gifts): BookChange {
  const { member, guide, card } = form;
  // A book must be chosen by now; bookRefusal stands earlier among the checks for that.
  const book = form.book!;
  const { state } = pay;
  const paytype = payMap(pay);
  const money = moneyOn(form);
  const isCard = book.group === 'member';
  // A book that is yet to be opened starts from 0. The member group is the exception: its balance
  // counts even without an id.
  const before = book.id || isCard ? book.balance : 0;
  // With 100 before, 100 paid and 10 given, 210 is posted as the balance after. A credit book
  // stays at 0, since opening it brings no money.
  const after = book.credit ? 0 : before + money + gifts.money;
  const remarks = state.remarks || null;
  // Card number and sequence are posted only when this top-up opens the book; for an existing one
  // both go out as null, even if a card was read.
  const opensWithCard = book.id ? null : card;
  // Gift coupons are posted as id and count, each pair closed by a semicolon: two of q1 and one of
  // q2 become "q1,2;q2,1;".
  return {
    kind: 'topUp',
    book: book.name,
    member,
    posted: {
      memberId: member.id,
      memberNo: member.no ?? '',
      operType: '7',
      beforeBalance: before,
      afterBalance: after,
      rechargeAmount: money,
      giftAmount: gifts.money,
      payType: typeof paytype === 'string' ? paytype : toJson(paytype),
      paySeq: null,
      onlinePayId: null,
      guideId: guide?.id ?? null,
      remarks,
      acctBookId: book.configId,
      id: book.id,
      giftTicketId: gifts.coupons.map(({ id, count }) => `${id},${count};`).join(''),
      rfCardNo: opensWithCard?.cardNo ?? null,
      rfCardSeq: opensWithCard?.cardSeq ?? null,
      combinationPay: state.combinationPay,
      ticketInfoList: toJson(couponsIn(paytype)),
      receivePaymentDefList: sentReceipts(state),
    },
    voucher: {
      ...servedBy(member, guide, state.remarks),
      ...(book.credit
        ? {
            title: '信用卡开卡凭证',
            operType: '信用额度',
            acctOperType: 'open',
            voucherPrice: moneyText(book.credit.limit),
            receivedPrice: book.credit.limit,
          }
        : { title: '会员充值凭证', operType: '充值', voucherPrice: moneyText(money), receivedPrice: money }),
      balance: moneyText(after),
      paytype,
      serverName: isCard ? '会员充值' : book.name,
    },
    notice: book.credit ? undefined : noticeOf(book.name, money, gifts, after),
  };
}

/**
 * The gift counts in `orderMoney` but not in `pointTransactionAmount`: 100 paid with 10 given
 * reads 110 and 100. The ticket number adds up the pieces of all coupons, not their kinds.
 */
const noticeOf = (acctName: string, money: Money, gifts: Gifts, after: Money): BookChange['notice'] => ({
  code: 'msChangeBalance',
  parameters: {
    acctName,
    memberBalance: `${inYuan(after)}元`,
    pointTransactionAmount: `${inYuan(money)}元`,
    transactionType: '充值',
    transactionNo: '',
    orderMoney: `${inYuan(money + gifts.money)}元`,
    discountMoney: `${moneyText(gifts.money)}元`,
    sendTicketNumber: `${gifts.coupons.reduce((sum, { count }) => sum + count, 0)}张`,
  },
});

/** What the cashier and his customer look at before it is done. */
export function topUpFacts(form: TopUpForm, gifts: Gifts, change: BookChange): [string, string][] {
  const { member, guide } = form;
  const book = form.book!;
  const money = (name: string, amount: Money): [string, string] => [name, moneyText(amount)];
  // Rows that don't apply are left out rather than shown empty: a credit book has no amount,
  // balance or way of payment, and a gift below one fen isn't listed. The balance is taken from
  // the change itself, so the cashier agrees to the very figure that is posted. Only the first
  // coupon row has a title; the others read as its continuation.
  return [
    ['会员名', member.name || '无'],
    ['会员号', member.no ?? ''],
    ['手机号', member.mobile ?? ''],
    ...(book.credit ? [] : [money('充值金额', moneyOn(form))]),
    ...(gifts.money >= fen ? [money('赠送金额', gifts.money)] : []),
    ...(book.credit ? [] : [money('充值后金额', change.posted.afterBalance)]),
    ['会员卡', book.name],
    ...(book.credit ? [] : [['支付方式', waysText(change)] as [string, string]]),
    ...gifts.coupons.map(({ name, count }, place): [string, string] => [
      place === 0 ? '赠送优惠券' : '',
      `${name}[${count}张]`,
    ]),
    ...(guide ? [['操作导购', `${guide.name}(${guide.no})`] as [string, string]] : []),
  ];
}

/**
 * A way that the shop's list doesn't have is shown as cash.
 */
const nameOf = (key: string): string => app.shopPayWays.find(({ type }) => type === key)?.name ?? '现金';

function waysText({ voucher: { paytype } }: BookChange): string {
  if (typeof paytype !== 'object') return nameOf(paytype ?? 'cash');
  // A way paid in parts lists each part under its own name and money; a way with one amount takes
  // its name from the shop. A way with an empty list adds nothing to the text.
  return Object.entries(paytype)
    .flatMap(([key, paid]) =>
      Array.isArray(paid)
        ? paid.map(({ name, useMoney }) => `${name}:${moneyText(useMoney)}`)
        : `${nameOf(key)}:${moneyText(paid as Money)}`,
    )
    .join(',');
}
