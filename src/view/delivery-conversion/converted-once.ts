/** Finished sales become a delivery that costs nothing, once: the store makes a bill at every call. */

import { SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { dayOf, slipTime, today } from '@/core/dates';
import { isSameMove, type MovedGoods, movedText, moveKey, movesToRead } from '@/services/goods/moved-goods';
import { type SentOnce, unansweredOf } from '@/services/sent-once';
import { freightForFree } from '@/view/slips/take-out-slip';
import { type ConversionSlips, printConversion, sentLines } from './conversion-slips';
import { type BillHeader, convertedSales } from './freight-sales-info';

export interface SentConversion extends ConversionSlips {
  header: BillHeader;
  member: Member | null;
}

const salesIn = ({ header }: SentConversion): string[] => header.sales.map(({ id }) => id);

/** What leaves the shop, by the lines of the sales. */
const goodsIn = ({ header }: SentConversion): MovedGoods[] =>
  sentLines(header).map((line) => ({ ...line, goodsId: line.id, units: line.salesNumber }));

/** The bills of the member's deliveries since then, each with its goods. */
function billsSince({ member }: SentConversion, since: string) {
  const days = [dayOf(since), today()] as const;
  const answer = answerTo([SEND_HOME, 'queryTakeOutList', ownShopId(), '', null, '', '', ...days, 0, 100]);
  if (answer.end !== 'done') return null;
  return (answer.data?.goodsTakeOutList ?? [])
    .filter(({ memberId, createDate }) => memberId === (member?.id ?? '') && createDate >= since)
    .map((bill) => ({ bill, goods: goodsOn(bill) }));
}

function goodsOn({ id }: GoodsTakeOut): MovedGoods[] {
  const answer = answerTo([SEND_HOME, 'queryTakeOutDetailRelsList', id]);
  const lines = (answer.end === 'done' && answer.data?.goodsSalesDetail) || [];
  return lines.map((line) => ({ ...line, goodsId: line.id, units: line.salesNumber }));
}

/** Whether more of the sales can still be delivered than these goods would have left. */
function isLeft({ header }: SentConversion): boolean {
  const { sales, lines, search } = header;
  const answer = answerTo([
    SEND_HOME,
    'queryGoodsSalesSendHomeDetailInfo',
    ownShopId(),
    asItCame(sales),
    search.from,
  ]);
  const now = (answer.end === 'done' && answer.data?.goodsSalesDetail) || [];
  return sentLines(header).some(({ id, salesNumber: sent }) => {
    const before = lines.find((line) => line.id === id)?.salesNumber ?? 0;
    return (now.find((line) => line.id === id)?.salesNumber ?? 0) > before - sent;
  });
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
  look(sent, { since, others }) {
    const bills = billsSince(sent, since);
    if (!bills) return null;
    const own = bills.find(
      ({ bill, goods }) => !others.includes(bill.id) && isSameMove(goods, goodsIn(sent)),
    );
    if (own) return { has: true, record: own.bill.id, told: { salesNo: own.bill.id } };
    const made = bills.map(({ bill, goods }) => ({ no: bill.id, date: bill.createDate, goods }));
    return { has: isLeft(sent) ? false : null, list: movesToRead('提取单', made, others) };
  },
  /** Without a number its slips are printed from the list of bills. */
  finish(sent, made) {
    const { header, member } = sent;
    if (made?.salesNo)
      printConversion({ salesNo: made.salesNo, date: slipTime(), member }, header, freightForFree, sent);
  },
};

/** Those that have gone out for a delivery without an answer. */
export function unansweredAmongSales(sales: GoodsSales[]): GoodsSales[] {
  const waiting = unansweredOf(convertedOnce).flatMap(({ sent }) => salesIn(sent));
  return sales.filter(({ id }) => waiting.includes(id));
}
