/** A credit order is repaid, whole or in part: what the pay dialog has to know of it, and what is posted. */
import { toJson } from '@/backend/contract';
import type { CreditAcctOrder } from '@/backend/contract/credit-orders';
import type { GuideRecord } from '@/backend/contract/login-control';
import { setting } from '@/core/settings';
import { type Money, toFen, yuan } from '@/services/money';
import { payMap } from '@/view/pay/pay-map';
import type { PayDialog, PayScreen, SettleCheck } from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { receivedMoney, receivedRefusal, surplus } from '@/view/pay/received-money';
import { type DocumentHolder, holderOf } from '@/view/pay/sent-document';
import { plainWays } from '@/view/pay/ways/pay-way-choice';
import type { BookChange } from '@/view/recharge/book-change';
import { changeRoad } from '@/view/recharge/change-kinds';
import { agreed, refused, waysComplete } from '@/view/recharge/money-in-checks';
import type { CreditBook } from './credit-books';
import { guideOnSlip, repaymentSlip, shopOnSlip } from './repayment-slip';

export interface Repayment {
  book: CreditBook;
  order: CreditAcctOrder;
  guide: GuideRecord | null;
  /** As the cashier was asked about it. */
  change: BookChange | null;
}

/** One unfinished repayment for each order: the others go on. */
export const repaymentHolder = (orderId: string): DocumentHolder =>
  holderOf({ kind: 'creditRepayment', id: orderId });

/**
 * Only the order's remainder is due, brought to whole fen: 1000040, or 100.004 yuan, is taken as
 * 100.00.
 */
export const repaymentPayable = (form: Repayment): Payable => ({
  due: () => ({
    exact: toFen(form.order.remainderMoney),
    gainsLoss: 0,
    freight: 0,
    freightDiscount: 0,
    credit: 0,
  }),
  member: () => form.book.member,
  lines: () => [],
  documentNo: () => '',
  // Filled by the last settle check of `repaymentPayScreen`, so it may be read only after the
  // checks have passed.
  header: () => form.change!,
});

/**
 * Change must stay below this: 99.99 yuan passes, 100 is refused.
 */
const mostChange = 100 * yuan;

/**
 * Null cash means that no cash is among the ways, so any change is refused. Otherwise change may
 * not exceed the cash itself: 5 in cash and 110 by card against 100 would need 15 back, and only 5
 * is there.
 */
function tooMuch(change: Money, cash: Money | null): string | null {
  if (change <= 0) return null;
  if (cash === null) return '仅允许现金支付找零';
  if (change > cash) return '找零金额不能大于现金支付金额';
  return change >= mostChange ? '找零金额不能大于等于100' : null;
}

/**
 * A typed zero is caught first to get its own text. With several ways the single amount isn't what
 * is paid, so only `receivedRefusal` judges there.
 */
const amountFits: SettleCheck = (pay) => {
  const { combinationPay, receivedMoney: typed } = pay.state;
  if (!combinationPay && typed === 0) return refused('还款金额不能为0');
  const refusal = receivedRefusal(pay);
  return refusal === null ? null : refused(refusal);
};

export const repaymentPayScreen = (form: Repayment): PayScreen => ({
  ways: {
    // `able` is a text, so it is compared with 'true'; the text 'false' would count as true by
    // itself.
    allowed: () => plainWays(setting('creditRepaymentPayType')).filter(({ able }) => able === 'true'),
    noneAllowed: null,
    atOpening: setting('posPayTypeDefault'),
    byCode: true,
    tooMuch: '支付金额大于需还款金额',
  },
  takesLess: {
    rest: '仍欠',
    nothing: '请输入还款金额',
    tooFine: '还款金额错误，请输入整数或两位以内小数',
    tooMuch,
  },
  asksForCode: '请扫描支付码',
  tooSoon: '还款中，请勿重复操作',
  settle: {
    // Agrees at once, because the question to the cashier is put by the last check below.
    confirm: async () => true,
    checks: [
      amountFits,
      waysComplete,
      (pay) => {
        // Runs after the amount and the ways have passed, and before the cashier is asked, so that
        // `header` later hands on the very change he agreed to. Each new run of the checks
        // replaces it.
        form.change = repaymentChange(form, pay);
        return agreed(undefined, { title: '是否确认还款！' });
      },
    ],
  },
  changesAccount: true,
  road: changeRoad('repayment'),
  holder: repaymentHolder(form.order.id),
});

/**
 * Turns the dialog's state into one record holding what is posted, the slip and the number of
 * copies. It only reads the form and the dialog; keeping the result is left to the caller.
 */
export function repaymentChange({ book, order, guide }: Repayment, pay: PayDialog): BookChange {
  const { state } = pay;
  // A part payment has no surplus above zero, so its change is 0 and all of it is repaid: 30.5
  // leaves 169.5 of 200. With 130 for 100 the change is 30 and the money 100.
  const change = Math.max(0, surplus(pay));
  const money = receivedMoney(pay) - change;
  const paytype = payMap(pay);
  // The book's own free credit wins; the difference is used only where that field is undefined.
  const { usedCredit = 0, creditLimit = 0, availableCredit = creditLimit - usedCredit } = book;
  // Without printing there are 0 copies; with printing, an empty or zero `printNum` still gives
  // one.
  const { isEnterPrinter, printNum, combinationPay, remarks } = state;
  return {
    kind: 'repayment',
    book: book.name,
    member: book.member,
    posted: {
      ...postedRepayment(book, { money, orderId: order.id, salesId: order.salesId, availableCredit }),
      realPayMoney: Math.round(receivedMoney(pay)),
      changeMoney: Math.round(change),
      payType: typeof paytype === 'string' ? paytype : toJson(paytype),
      guideId: guide?.id ?? null,
      remarks: remarks || null,
      combinationPay,
    },
    voucher: {
      ...repaymentSlip(book, {
        no: order.id,
        money,
        owed: usedCredit - money,
        salesId: order.salesId,
        remarks,
        guide: guideOnSlip(guide),
        shop: shopOnSlip(),
      }),
      paytype,
    },
    creditLimit,
    copies: isEnterPrinter ? printNum || 1 : 0,
  };
}

interface PostedMoney {
  /**
   * What goes towards the debt, with the change already taken off.
   */
  money: Money;
  orderId: string;
  salesId: string;
  availableCredit: Money;
}

/** What is posted, whether the order is repaid now or was found paid: then nothing was handed over beyond it. */
export function postedRepayment(
  { id, member, acctConfigId }: CreditBook,
  { money, orderId, salesId, availableCredit }: PostedMoney,
) {
  // Both amounts are rounded before they are added, so `afterBalance` less `beforeBalance` is
  // exactly `rechargeAmount`. `repaymentChange` then overrides the `realPayMoney` and
  // `changeMoney` given below, as there the customer may hand over more than is repaid.
  const before = Math.round(availableCredit);
  const repaid = Math.round(money);
  return {
    id,
    memberId: member?.id ?? '',
    memberNo: member?.no ?? '',
    operType: '7',
    beforeBalance: before,
    afterBalance: before + repaid,
    rechargeAmount: repaid,
    realPayMoney: repaid,
    changeMoney: 0,
    paySeq: null,
    onlinePayId: null,
    acctBookId: String(acctConfigId ?? ''),
    acctBookDefId: id,
    acctRepaymentBillId: salesId,
    acctRepaymentOrderId: orderId,
    rfCardNo: null,
    rfCardSeq: null,
    ticketInfoList: toJson([]),
    receivePaymentDefList: [],
  };
}
