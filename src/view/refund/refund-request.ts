/** A confirmed refund as the store is told of it. It is a sale with its money below 0. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import type { ReturnHeader, ReturnLine } from '@/backend/contract/returns';
import type { SettlementResult } from '@/backend/contract/settlement';
import { asItCame, withSet } from '@/core/calls/as-it-came';
import { type Answer, answerTo, type Named } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { Money } from '@/services/money';
import { isMembersMoney } from '@/services/payments/pay-ways';
import type { PayWayKey } from '@/view/pay/payable';
import { type ReadyRefund, type RefundEntry, returnedLines, type SentRefund } from './refund';
import { isPaidBack, sumOf } from './refund-entries';

const isMembers = ({ way }: RefundEntry) => isMembersMoney(way);

/** A member's card or book. */
const memberPart = ({ way: key, part: id, name, money, own, gift }: RefundEntry) => ({
  id,
  key,
  name,
  useMoney: money,
  realBalance: own,
  giftRefundMoney: gift,
});

/** One way within another, such as one kind of voucher. */
const childPart = ({ part: key, name, money: useMoney, couponCode, paidBack: isShow }: RefundEntry) => ({
  key,
  name,
  useMoney,
  couponCode,
  isShow,
});

const byWay = (entries: RefundEntry[]): [PayWayKey, RefundEntry[]][] =>
  [...new Set(entries.map(({ way }) => way))].map((way) => [
    way,
    entries.filter((entry) => entry.way === way),
  ]);

/** What the cashier counts out. */
export const cashBack = ({ payment }: SentRefund): Money =>
  sumOf(payment.entries.filter(({ way }) => way === 'cash'));

/** Each way with its amount in units, or with what it is made of. */
export const refundWays = ({ entries }: ReadyRefund) =>
  Object.fromEntries(
    byWay(entries).map(([way, parts]) => {
      if (isMembers(parts[0]!)) return [way, parts.map(memberPart)];
      return [way, parts[0]!.part ? parts.map(childPart) : String(sumOf(parts))];
    }),
  );

/** The ways once more, as the store books an online refund beside them: a coupon that nobody gets back counts 0. */
export function bookedWays(ready: ReadyRefund): string {
  if (isOneWay(ready)) return singleWay(ready);
  const ofMember = ready.entries.filter(isMembers).map(memberPart);
  const ways = byWay(ready.entries).map(([way, parts]) => {
    if (isMembers(parts[0]!)) return [way, ofMember];
    const money = sumOf(parts.filter(isPaidBack));
    return [way, way === 'pointpay' ? String(money) : money];
  });
  return toJson(Object.fromEntries(ways));
}

/** A single book goes as a list all the same: the way alone wouldn't name it. */
export const isOneWay = ({ entered, entries }: ReadyRefund): boolean =>
  entered.isSingle && entries.every(({ part }) => part === '');

const singleWay = ({ entries, entered }: ReadyRefund): PayWayKey =>
  (entries[0] ?? entered.entries[0])?.way ?? 'cash';

/** The way that takes all, or the ways with their amounts as JSON text. */
export const refundWayText = (ready: ReadyRefund): string =>
  isOneWay(ready) ? singleWay(ready) : toJson(refundWays(ready));

/** What the record of every refund says of its money, with the coupons that paid: the store counts them too. */
export function refundedMoney(ready: ReadyRefund) {
  const { entries, entered, couponNotes, total, gainsLoss, paidOut, coupons } = ready;
  return {
    // The sale's record may still hold all the points that it was paid with.
    salesMemberPoint: entries.reduce((all, { points }) => all + points, 0),
    remarks: [couponNotes.join(''), entered.remarks].filter(Boolean).join('-'),
    receivedMoney: -(paidOut + coupons),
    realPay: -(total + coupons),
    gainsLoss: -gainsLoss,
  };
}

export function refundHeader(ready: ReadyRefund): ReturnHeader {
  const { refund, facts, entered } = ready;
  const { sale, context, member, guide, codes } = refund;
  const lines = returnedLines(refund);
  return withSet(sale ?? context ?? {}, {
    ...(member && !sale ? { memberId: member.id, memberNo: member.no } : {}),
    ...(member?.superMemberId ? { superMemberId: member.superMemberId } : { superInstanceId: null }),
    ...(guide ? { guideId: guide.id, guideName: null } : {}),
    ...refundedMoney(ready),
    duePay: -linesWorth(lines),
    discount: discountBack(lines),
    promotionAcctBookList: facts.promotionBooks.sent,
    exField3: entered.reason,
    goodsSalesDetailSecurityList: codes,
    currentRefundPointAmount: facts.points,
    // What the member's goods cards had paid for the sale isn't paid by them now.
    msAcctBookGoodsMoney: 0,
    msAcctBookList: undefined,
  });
}

const lineWorth = ({ dealPrice, salesReturnNo }: ReturnLine): Money => Math.round(dealPrice * salesReturnNo);

/** What goes back for all lines, each rounded for itself. */
export const linesWorth = (lines: ReturnLine[]): Money =>
  lines.reduce((total, line) => total + lineWorth(line), 0);

/** What the goods had cost less than their price, below 0 like all that a return says of money. */
export function discountBack(lines: ReturnLine[]): Money {
  const saved = lines.reduce((off, line) => off + (line.salesPrice - line.dealPrice) * line.salesReturnNo, 0);
  return -Math.abs(Math.round(saved));
}

/** The lines as the store files them, each with what goes back for it. */
export const sentLines = (lines: ReturnLine[]): ReturnLine[] =>
  lines.map((line) => withSet(line, { totalPrice: -lineWorth(line) }));

/** Saves goods that came back. The store takes two saves with one id for the same return. */
export function saveReturn({ requestId, payment }: SentRefund, named: Named): Answer<SettlementResult> {
  const { refund } = payment;
  const call = [GOODS, 'refundSettlementSales', requestId] as const;
  const returned = [asItCame(refundHeader(payment)), asItCame(sentLines(returnedLines(refund)))] as const;
  const ways = [!isOneWay(payment), refundWayText(payment)] as const;
  const scale = refund.sale ? refund.scale : 'NOSALES';
  return answerTo([...call, ...returned, ...ways, scale, setting('goodsRefundMode')], named);
}

/** Whether all that was paid over the provider goes back; the store knows what went back before. */
export function isWholeOnline({ refund }: ReadyRefund, { way, money, trade }: RefundEntry): boolean {
  if (!trade || trade.isPartOfPayment) return false;
  const answer = answerTo([
    GOODS,
    'calculateAllRefundGoods',
    trade.payLineId,
    refund.sale?.salesNo ?? '',
    way,
    toJson(money),
  ]);
  return answer.end === 'done' && String(answer.data?.isAllRefundGoods) === 'true';
}
