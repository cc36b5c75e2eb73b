/** Goods stay in the shop once. A deposit has its own number; its sale only counts the units that have stayed. */

import { DEPOSITS } from '@/backend/contract/classes';
import type { DepositOrder, LineForDeposit, MadeDeposit, SentDeposit } from '@/backend/contract/deposit';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { dayOf, today } from '@/core/dates';
import { isSameMove, type MovedGoods, movedText, moveKey, movesToRead } from '@/services/goods/moved-goods';
import type { SentOnce } from '@/services/sent-once';
import { MOST_ORDERS } from './order-records';
import { printDeposit, staying } from './pick-slips';
import { sum } from './quantities';
import { fileProofFor } from './run-steps';

/**
 * The lines keep hasDepositNum as it stood before sending. lacksUnits measures the store's later
 * count against it, so it must not be refreshed in between.
 */
export interface SentGoods {
  sale: SentDeposit;
  lines: LineForDeposit[];
}

const stayingNow = ({ lines }: SentGoods): MovedGoods[] =>
  staying(lines).map((line) => ({ ...line, units: line.depositNumber }));

/**
 * An order of the store with its goods in the shape that isSameMove compares with what was sent.
 */
interface Left {
  order: DepositOrder;
  goods: MovedGoods[];
}

/** What the sale's member has left since then, fetched here or in other shops. */
function leftSince({ sale }: SentGoods, since: string): Left[] {
  // The store is asked once for each value of fetchedIn and the answers are joined. A query that
  // fails adds no orders, which can only leave look undecided, since its "no" rests on the sale's
  // own counts.
  const found = (['0', '1'] as const).flatMap((fetchedIn) => {
    const answer = answerTo([
      DEPOSITS,
      'queryDepositSalesInfo',
      '',
      '',
      ownShopId(),
      '0',
      fetchedIn,
      since,
      `${today()} 23:59:59`,
      0,
      MOST_ORDERS,
      false,
    ]);
    return (answer.end === 'done' && answer.data?.goodssales) || [];
  });
  // Other members' orders are dropped first, because each order that remains costs a further call
  // for its lines.
  return found
    .filter(({ memberId }) => memberId === sale.memberId)
    .map((order) => {
      const answer = answerTo([DEPOSITS, 'queryDepositSalesDetailBySalesNO', order.salesNo]);
      const lines = (answer.end === 'done' && answer.data?.goodssalesDetail) || [];
      return { order, goods: lines.map((line) => ({ ...line, units: line.salesNumber })) };
    });
}

/** Where the same goods stand on several lines, the store may count the units on another one. */
const stayed = (lines: LineForDeposit[], goodsId: string): number =>
  sum(lines.map((line) => (line.goodsId === goodsId ? (line.hasDepositNum ?? 0) : 0)));

/** Whether the sale counts fewer units in the shop than there must be once these have stayed. */
const lacksUnits = (now: LineForDeposit[], sent: LineForDeposit[]): boolean =>
  staying(sent).some(({ goodsId }) => {
    // Units are summed over all lines of the same goods. With 2 and 1 staying and 1 counted
    // before, the sale must now count at least 1 + 3 = 4; a count of 3 means that units are
    // lacking.
    const units = sum(staying(sent).map((line) => (line.goodsId === goodsId ? line.depositNumber : 0)));
    return stayed(now, goodsId) < stayed(sent, goodsId) + units;
  });

/**
 * After a deposit without a clear answer, look reads the store and tells one of three things:
 * made, with the data that finish prints from; not made; or undecided, with a list to read. Null
 * means that the sale itself couldn't be read.
 */
export const depositedOnce: SentOnce<SentGoods, MadeDeposit> = {
  kind: 'deposit',
  screen: '/deposit/form',
  keyOf: ({ sale }) => sale.salesNo,
  nameOf: (sent) => `寄存 ${movedText(stayingNow(sent))} ${sent.sale.msName ?? ''} ${sent.sale.salesNo}`,
  thingOf: (sent) => moveKey(stayingNow(sent)),
  send: ({ sale, lines }, named) =>
    answerTo([DEPOSITS, 'goodsSalesDeposit', asItCame(sale), asItCame(lines)], named),
  isWhole: (made) => Boolean(made?.salesNo),
  recordIn: ({ salesNo }) => salesNo,
  look(sent, { since, others }) {
    const { salesNo, salesdepartId = '' } = sent.sale;
    const answer = answerTo([DEPOSITS, 'queryGoodsDepositDetailBySalesNo', salesNo, salesdepartId]);
    if (answer.end !== 'done' || !answer.data) return null;
    const left = leftSince(sent, since);
    const made = left.map(({ order, goods }) => ({ no: order.salesNo, date: order.salesDate, goods }));
    const list = movesToRead('寄存单', made, others);
    // The sale's counts come before the search for a deposit: as long as they lack units, even an
    // order with the same goods isn't taken for this one.
    if (lacksUnits(answer.data.goodssalesDetail, sent.lines)) return { has: false, list };
    // Orders named in others are passed over, as the same goods may have been left more than once.
    const own = left.find(
      ({ order, goods }) => !others.includes(order.salesNo) && isSameMove(goods, stayingNow(sent)),
    )?.order;
    // The units are counted, but no single order fits them, so neither yes nor no can be told.
    if (!own) return { has: null, list };
    // Built from the order found and the lines sent, in the shape of the store's own answer, so
    // that the slip can be printed from it.
    const told = {
      salesNo: own.salesNo,
      salesDate: own.salesDate,
      printPickDate: dayOf(own.exField9),
      salesDepositDetailList: staying(sent.lines),
    };
    return { has: true, record: own.salesNo, told };
  },
  finish({ sale, lines }, made) {
    printDeposit(sale, lines, made);
    fileProofFor('deposit', sale, made);
  },
};
