/**
 * Finished sales become a delivery once: the store makes a bill at every call. One whose freight is paid goes out from its
 * pay dialog, and is cleared up like the others when that was left without an answer.
 */

import { SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { DeliveredLine } from '@/backend/contract/send-home';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { dayOf, slipTime, today } from '@/core/dates';
import { isSameMove, type MovedGoods, movedText, moveKey, movesToRead } from '@/services/goods/moved-goods';
import {
  belongs,
  forget,
  forgetAside,
  keepAside,
  leaveOpen,
  othersNow,
  type SentOnce,
  type Submitted,
  unansweredOf,
} from '@/services/sent-once';
import { takenText } from '@/view/pay/brought-money';
import { phonePart } from '@/view/pay/online/charge';
import type { PayStep, ReadyPayment } from '@/view/pay/pay-screen';
import { mayBeStored, type SentDocument } from '@/view/pay/sent-document';
import { freightForFree, freightPaidBy } from '@/view/slips/take-out-slip';
import { type ConversionSlips, printConversion, sentLines } from './conversion-slips';
import { type BillHeader, convertedSales } from './freight-sales-info';

export interface SentConversion extends ConversionSlips {
  header: BillHeader;
  member: Member | null;
  /** Of its freight; none for a delivery that costs nothing. */
  payment?: ReadyPayment;
}

const salesIn = ({ header }: SentConversion): string[] => header.sales.map(({ id }) => id);

/** What leaves the shop, by the lines of the sales. */
const goodsIn = ({ header }: SentConversion): MovedGoods[] => movedLines(sentLines(header));

const movedLines = (lines: DeliveredLine[]): MovedGoods[] =>
  lines.map((line) => ({ ...line, goodsId: line.id || line.goodsId, units: line.salesNumber }));

/** The bills of the member's deliveries since then. */
function billsSince({ member }: SentConversion, since: string): GoodsTakeOut[] | null {
  const days = [dayOf(since), today()] as const;
  const answer = answerTo([SEND_HOME, 'queryTakeOutList', ownShopId(), '', null, '', '', ...days, 0, 100]);
  if (answer.end !== 'done') return null;
  return (answer.data?.goodsTakeOutList ?? []).filter(
    ({ memberId, createDate }) => (memberId || '') === (member?.id ?? '') && createDate >= since,
  );
}

function goodsOn({ id }: GoodsTakeOut): MovedGoods[] {
  const answer = answerTo([SEND_HOME, 'queryTakeOutDetailRelsList', id]);
  return movedLines((answer.end === 'done' && answer.data?.goodsSalesDetail) || []);
}

/**
 * Whether more of the sales can still be delivered than these goods would have left. Only a line with an id can say so.
 * Null: nobody answers.
 */
function isLeft({ header }: SentConversion): boolean | null {
  const { sales, lines, search } = header;
  const answer = answerTo([
    SEND_HOME,
    'queryGoodsSalesSendHomeDetailInfo',
    ownShopId(),
    asItCame(sales),
    search.from,
  ]);
  if (answer.end === 'unknown') return null;
  const now = (answer.end === 'done' && answer.data?.goodsSalesDetail) || [];
  return sentLines(header).some(({ id, salesNumber: sent }) => {
    if (!id) return false;
    const before = lines.find((line) => line.id === id)?.salesNumber ?? 0;
    return (now.find((line) => line.id === id)?.salesNumber ?? 0) > before - sent;
  });
}

const isStanding = ({ status }: GoodsTakeOut): boolean => status !== 'cancel';

/** Without ids the same goods of another sale look alike. */
const haveIds = ({ header }: SentConversion): boolean => sentLines(header).every(({ id }) => id);

/** The store has its bill, and the phone was still to be charged. */
const waitsForPhone = ({ payment }: SentConversion): boolean => Boolean(payment && phonePart(payment));

/** A cashier who cancels a paid bill pays its freight back. */
function cancelledText({ header, payment }: SentConversion, salesNo: string): string {
  const taken = payment && takenText(payment);
  const toDo = taken ? `还没有退还“${taken}”的，请退还顾客。` : '';
  return `销售单${header.sales[0]?.id}的提取单${salesNo}已经取消，不再送货。${toDo}`;
}

export const convertedOnce: SentOnce<SentConversion, { salesNo: string }> = {
  kind: 'deliveryConversion',
  screen: '/pay/goodssale-sendhome',
  /** Whatever waits for an answer with one of these sales comes first. */
  keyOf(sent) {
    const sales = salesIn(sent);
    const waiting = unansweredOf(convertedOnce).find((left) =>
      salesIn(left.sent).some((no) => sales.includes(no)),
    );
    return (waiting ? salesIn(waiting.sent) : sales)[0] ?? '';
  },
  nameOf: (sent) => `送货上门 ${movedText(goodsIn(sent))} ${sent.member?.name ?? ''} ${salesIn(sent)[0]}`,
  thingOf: (sent) => moveKey(goodsIn(sent)),
  send: ({ header, member }, named) =>
    answerTo(
      [SEND_HOME, 'newTurnSendHomeBill', asItCame(convertedSales(member, header)), asItCame(header.lines)],
      named,
    ),
  isWhole: (made) => Boolean(made?.salesNo),
  recordIn: ({ salesNo }) => salesNo,
  /** Other tills may have delivered as much of the same sale. */
  before: (sent) => (billsSince(sent, today()) ?? []).map(({ id }) => id),
  look(sent, { since, others }) {
    const bills = billsSince(sent, since);
    const left = isLeft(sent);
    if (!bills || left === null) return null;
    const alike = bills.filter(
      (bill) => haveIds(sent) && !others.includes(bill.id) && isSameMove(goodsOn(bill), goodsIn(sent)),
    );
    const own = alike.find(isStanding) ?? alike[0];
    const isCancelled = own !== undefined && !isStanding(own);
    // While as much of the sales is left as before, a bill that stands may be another till's.
    if (own && (isCancelled || !left)) {
      const { id: salesNo } = own;
      const undone = isCancelled ? cancelledText(sent, salesNo) : undefined;
      return { has: true, record: salesNo, told: { salesNo }, undone };
    }
    if (left && !own) return { has: false };
    const made = bills
      .filter(isStanding)
      .map((bill) => ({ no: bill.id, date: bill.createDate, goods: goodsOn(bill) }));
    return { has: null, list: movesToRead('提取单', made, others) };
  },
  /** Without a number its slips are printed from the list of bills. */
  finish(sent, made) {
    const { header, member, payment } = sent;
    if (!made?.salesNo || waitsForPhone(sent)) return;
    const paid = payment ? freightPaidBy(payment) : freightForFree;
    printConversion({ salesNo: made.salesNo, date: slipTime(payment?.date), member }, header, paid, sent);
  },
  toDo: (sent) => (waitsForPhone(sent) ? '运费尚未支付，请在提取单中处理。' : ''),
  taken: ({ payment }) => (payment ? takenText(payment) : ''),
};

function freightSent(
  sent: SentDocument,
  slips: ConversionSlips,
): Submitted<SentConversion> & { told?: string } {
  const { payment, requestId: submission, posting } = sent;
  const { isEnterPrinter, printNum, isEnterSendPrinter, printSendNum } = slips;
  const { member, date } = payment;
  const header = payment.header as BillHeader;
  const conversion = { isEnterPrinter, printNum, isEnterSendPrinter, printSendNum, header, member, payment };
  const taken = takenText(payment);
  return {
    name: convertedOnce.nameOf(conversion),
    date,
    submission,
    sent: conversion,
    others: othersNow(),
    silentSince: posting?.silentSince ?? payment.date,
    told: taken && `收了“${taken}”，没有收到答复`,
  };
}

/** A bill that was found proves no other delivery that is still looked for. */
function noteEnd(begun: Submitted<SentConversion>, sent: SentDocument): void {
  const { saved } = sent;
  if (saved || !mayBeStored(sent)) forgetAside(convertedOnce, begun.sent);
  if (saved) belongs(saved.salesNo);
}

/** Keeps the bill on the disk before the store is told of it, until that has said whether it has it. */
export const keepUntilKnown = (save: PayStep, slips: ConversionSlips): PayStep => ({
  async run(sent) {
    if (sent.saved) return save.run(sent);
    const begun = freightSent(sent, slips);
    // An earlier try with these sales was looked for in vain.
    for (const earlier of unansweredOf(convertedOnce))
      if (salesIn(earlier.sent).some((no) => salesIn(begun.sent).includes(no))) forget(earlier);
    keepAside(convertedOnce, begun);
    const refusal = await save.run(sent);
    noteEnd(begun, sent);
    return refusal;
  },
});

/** The dialog of the freight is gone for good. Where nobody knows whether the store has the bill, it stays named. */
export function leaveFreight(sent: SentDocument, slips: ConversionSlips): void {
  if (!sent.saved && mayBeStored(sent)) leaveOpen(convertedOnce, freightSent(sent, slips));
}

/** The sales that have gone out for a delivery without an answer. */
export function unansweredAmongSales(sales: GoodsSales[]): GoodsSales[] {
  const waiting = unansweredOf(convertedOnce).flatMap(({ sent }) => salesIn(sent));
  return sales.filter(({ id }) => waiting.includes(id));
}
