/** The slip 赊账还款凭证 as it prints at the repayment and later. */
import { GOODS } from '@/backend/contract/classes';
import type { CreditRepaymentLog } from '@/backend/contract/credit-orders';
import type { GuideRecord } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { momentOf } from '@/core/dates';
import { setting } from '@/core/settings';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import { printerPos } from '@/printing/print-entry';
import { type Money, moneyText } from '@/services/money';
import type { CreditBook } from './credit-books';

/**
 * Both printing paths fill this: `repaymentChange` with the guide and shop already put into slip
 * form, `reprintRepayment` with the names kept in the log.
 */
interface Repaid {
  no: string;
  /**
   * Positive, and without the change: 130 yuan handed over for a debt of 100 counts as 100 here.
   */
  money: Money;
  /** Still owed on the book. */
  owed: Money;
  salesId: string;
  remarks: string;
  guide?: string | null;
  shop?: string | null;
}

/**
 * Amounts go in as text through `moneyText`, except `receivedPrice`, which stays a plain number.
 * `balance` carries the book's credit limit, while what is still owed stands in `remainingMoney`.
 * A null guide or shop becomes undefined.
 */
export function repaymentSlip(
  { member, name, creditLimit = 0 }: CreditBook,
  { no, money, owed, salesId, remarks, guide, shop }: Repaid,
): PrintData {
  return {
    title: setting('printSalesTitle'),
    printName: '赊账还款凭证',
    paySeq: no,
    creditName: name,
    memberNo: member?.no,
    memberName: member?.name,
    shopPayWays: app.shopPayWays,
    voucherPrice: moneyText(money),
    repaymentMoney: moneyText(money),
    receivedPrice: money,
    remainingMoney: moneyText(owed),
    balance: moneyText(creditLimit),
    repaymentBillId: salesId,
    repaymentRemarks: remarks,
    repaymentGuideName: guide ?? undefined,
    repaymentShopName: shop ?? undefined,
  };
}

/**
 * No guide gives null, which `repaymentSlip` then turns into undefined.
 */
export const guideOnSlip = (guide: Pick<GuideRecord, 'no' | 'name'> | null): string | null =>
  guide && `【${guide.no}】${guide.name}`;

export const shopOnSlip = (): string =>
  `[${app.currentUser?.shopCode ?? ''}]${app.currentUser?.shopName ?? ''}`;

/** Where the pay lines can't be read, the slip names no ways. */
export function reprintRepayment(book: CreditBook, repayment: CreditRepaymentLog): void {
  const { billId, money, salesId, remarks, guideName, shopName, operDate } = repayment;
  const answer = answerTo([GOODS, 'queryAllGoodsSalesPay', billId]);
  // A refused or empty answer leaves no lines, so `paytype` stays empty and the slip still prints.
  const lines = answer.end === 'done' ? (answer.data ?? []) : [];
  const paytype: Record<string, Money> = {};
  // Several lines may share a way, so they are summed: cash 30 and cash 20 become one entry of 50.
  for (const { payWay, payMoney } of lines) paytype[payWay] = (paytype[payWay] ?? 0) + payMoney;
  // The log's amount has the opposite sign to the slip's, so -500000 prints as 50.00. What is owed
  // comes from the book handed in.
  const repaid = { no: billId, money: -money, owed: book.usedCredit ?? 0, salesId, remarks: remarks ?? '' };
  const data: PrintData = {
    ...repaymentSlip(book, { ...repaid, guide: guideName, shop: shopName }),
    date: momentOf(operDate),
    isReprint: true,
    paytype: paytype as PrintedWays,
  };
  printerPos(data, 'credit');
}
