/**
 * Deposited goods leave the shop once. A member fetches them by the slip of one deposit or over all that he has left, and
 * both may mean the same units: as long as one has no answer, the other waits for it.
 */

import { toJson } from '@/backend/contract';
import { DEPOSITS } from '@/backend/contract/classes';
import type {
  DepositOrderPick,
  DepositPickUp,
  SentGoodsRow,
  SentPickLine,
  SentPickUp,
} from '@/backend/contract/deposit';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { dayOf, daysAgo, shortMomentOf, today } from '@/core/dates';
import { isSameMove, type MovedGoods, movedText, moveKey } from '@/services/goods/moved-goods';
import type { Seen, SentOnce, Trail } from '@/services/sent-once';
import type { CodesByGoods } from '@/view/codes/moving-codes';
import { wholeDays } from '@/view/records/record-list';
import { printOrderPick, printPickRecord } from './pick-slips';
import { fileProofFor } from './run-steps';

/**
 * Lines may stand here with no units to fetch. Their pickNumber is what had been fetched before
 * this pick-up, and lookAtOrder counts on that.
 */
export interface SentByOrder {
  by: 'order';
  order: SentPickUp;
  lines: SentPickLine[];
  wholeFlag: '0' | '1';
  guideNo: string;
}

/**
 * The goods come from sentRow, so their banlanceNum is already what should be left after the
 * pick-up. The owner is copied without his password.
 */
interface SentByGoods {
  by: 'goods';
  owner: { id: string; name: string; mobile: string };
  goods: SentGoodsRow[];
  codes: CodesByGoods;
  guideNo: string;
}

export type SentFetching = SentByOrder | SentByGoods;

/** A pick-up by order is called `salesNo`, one by goods `takeOutId`. */
export type MadeFetching = Partial<DepositPickUp & { salesNo: string; salesDate: string }>;

/**
 * Brings both kinds to one shape, so that naming, comparing and the key of the goods work alike
 * for them.
 */
const taken = (sent: SentFetching): MovedGoods[] =>
  (sent.by === 'order' ? sent.lines : sent.goods).map((line) => ({ ...line, units: line.pickInNumber }));

/**
 * Null when the store doesn't answer or refuses; before then names no records, and lookAtOrder
 * tells nothing.
 */
function orderNow({ order }: SentByOrder) {
  const answer = answerTo([DEPOSITS, 'queryDepositSalesDetailBySalesNO', order.salesNo]);
  return answer.end === 'done' ? answer.data : null;
}

/**
 * A record is known by its line and time together. before gives out these names and lookAtOrder
 * seeks them in others, so both must go on using the same form.
 */
const nameOfPick = ({ salesDetailId, createDate }: DepositOrderPick) => `${salesDetailId} ${createDate}`;

/** The order's records name the line, its units and the time. */
function lookAtOrder(sent: SentByOrder, { since, others }: Trail): Seen<MadeFetching> | null {
  const now = orderNow(sent);
  if (!now) return null;
  const { goodssalesDetail: lines, goodssalesPick: picks } = now;
  // Lines without units are left out, or the count of matching records below could never be
  // reached.
  const going = sent.lines.filter(({ pickInNumber }) => pickInNumber > 0);
  const fresh = picks.filter((pick) => pick.createDate >= since && !others.includes(nameOfPick(pick)));
  // A line without a fitting record adds nothing. If three lines were going and two records are
  // found, own has two entries and the pick-up isn't taken as made.
  const own = going.flatMap(
    ({ id, pickInNumber }) =>
      fresh.find((pick) => pick.salesDetailId === id && pick.pickNumber === pickInNumber) ?? [],
  );
  // The first entry is asked for as well, since with no lines going 0 would equal 0 and pass as
  // made.
  if (own[0] && own.length === going.length) return { has: true, told: { salesDate: own[0].createDate } };
  // With 2 fetched before and 3 now, the store must count at least 5 for the line. A count of 4
  // means that this pick-up isn't in it; a line that the store no longer lists counts as 0.
  const lacksUnits = going.some(({ id, pickNumber, pickInNumber }) => {
    const { pickNumber: fetched = 0 } = lines.find((line) => line.id === id) ?? {};
    return fetched < pickNumber + pickInNumber;
  });
  const nameOf = (lineId: string) => lines.find(({ id }) => id === lineId)?.goodsName ?? '';
  // Enough units without fitting records prove nothing, as somebody else may have fetched them;
  // that stays null, and the fresh records are listed to be read.
  return {
    has: lacksUnits ? false : null,
    list: fresh.map((pick) => [
      `${shortMomentOf(pick.createDate)} ${nameOf(pick.salesDetailId)}`,
      `${pick.pickNumber} 件`,
    ]),
  };
}

/**
 * Asks for whole days, so the log may reach back before the moment wanted; lookAtGoods cuts it to
 * that moment itself. Without a start it begins yesterday. Null means no answer, unlike an empty
 * log.
 */
function pickLog({ owner }: SentByGoods, from = daysAgo(1)) {
  const days = wholeDays({ begin: dayOf(from), end: today() });
  const answer = answerTo([DEPOSITS, 'findDepositPickLog', owner.mobile, '', '', ...days]);
  return answer.end === 'done' ? (answer.data ?? []) : null;
}

/** Whether just these goods have left together. */
function holds({ takeOutId, pickDate }: DepositPickUp, sent: SentByGoods): boolean {
  // The log doesn't serve to compare goods, so each record's lines are fetched with a call of
  // their own. If that fails, the record is compared as one without goods.
  const answer = answerTo([DEPOSITS, 'findDepositPickLogPrintDetail', takeOutId, pickDate]);
  const lines = (answer.end === 'done' && answer.data?.billGoodsList) || [];
  return isSameMove(
    lines.map((line) => ({ ...line, units: line.pickNumber })),
    taken(sent),
  );
}

/**
 * Each pick-up has its own record. Where none fits, and more of the goods is left than there would be, nothing was
 * fetched.
 */
function lookAtGoods(sent: SentByGoods, { since, others }: Trail): Seen<MadeFetching> | null {
  const log = pickLog(sent, since);
  const answer = answerTo([DEPOSITS, 'queryDepositGoodsInfo', sent.owner.mobile, '', null, '']);
  // Both the log and the goods still left are needed; with one of them missing, nothing is told.
  if (!log || answer.end !== 'done' || !answer.data) return null;
  const fresh = log.filter(({ takeOutId, pickDate }) => pickDate >= since && !others.includes(takeOutId));
  // The records are tried one after the other, and the calls stop at the first that fits.
  const made = fresh.find((each) => holds(each, sent));
  if (made) return { has: true, told: made };
  const { goodsList } = answer.data;
  // Of 10 units 3 were to be fetched, so 7 was sent as banlanceNum. If the store still shows 10,
  // nothing has left and the answer is no; at 7 it stays undecided. Goods no longer listed count
  // as 0.
  const isLeft = sent.goods.some(({ goodsId, banlanceNum }) => {
    const now = goodsList.find((row) => row.goodsId === goodsId);
    return (now?.banlanceNum ?? 0) > banlanceNum;
  });
  return {
    has: isLeft ? false : null,
    list: fresh.map(({ takeOutId, pickDate, pickNumber }) => [
      `${shortMomentOf(pickDate)} 取货单 ${takeOutId}`,
      `${pickNumber ?? ''} 件`,
    ]),
  };
}

/**
 * Serves both ways of fetching; the mark `by` decides at each step which store method, records and
 * slip belong to it.
 */
export const fetchedOnce: SentOnce<SentFetching, MadeFetching> = {
  kind: 'depositPickUp',
  screen: '/deposit/list',
  // Both ways use the member's id, which is what lets one wait for the other. Only an order
  // without a member falls back on its own number.
  keyOf: (sent) => (sent.by === 'order' ? sent.order.memberId || sent.order.salesNo : sent.owner.id),
  nameOf: (sent) =>
    `取货 ${movedText(taken(sent))} ${sent.by === 'order' ? `${sent.order.msName ?? ''} ${sent.order.salesNo}` : sent.owner.name}`,
  thingOf: (sent) => moveKey(taken(sent)),
  send(sent, named) {
    if (sent.by === 'order') {
      const order = asItCame({ ...sent.order, verifyBottonCodeFlag: false });
      return answerTo([DEPOSITS, 'Deposit2PickUp', order, asItCame(sent.lines), sent.wholeFlag], named);
    }
    const { goods, codes, owner, guideNo } = sent;
    const shopCode = app.currentUser?.shopCode ?? '';
    return answerTo(
      [
        DEPOSITS,
        'depositPickingUp',
        toJson({ goodsSalesDetailSecurityList: codes }),
        asItCame(goods),
        owner.mobile,
        shopCode,
        guideNo,
      ],
      named,
    );
  },
  isWhole: (made) => Boolean(made?.salesNo || made?.takeOutId),
  lacksData: ({ by }) => (by === 'goods' ? '没有查找到数据' : undefined),
  // Names the records that exist already, in the form that look compares with others: line and
  // time for an order, takeOutId for goods. A failed query gives an empty list and doesn't stop
  // the pick-up.
  before: (sent) =>
    sent.by === 'order'
      ? (orderNow(sent)?.goodssalesPick.map(nameOfPick) ?? [])
      : (pickLog(sent)?.map(({ takeOutId }) => takeOutId) ?? []),
  look: (sent, trail) => (sent.by === 'order' ? lookAtOrder(sent, trail) : lookAtGoods(sent, trail)),
  // The slip of an order is printed from the lines sent, needing only the date from the answer.
  // That of goods is printed by its takeOutId, so without one nothing is printed. Proof is filed
  // here for orders only.
  finish(sent, made) {
    if (sent.by === 'order') {
      const { order, lines, guideNo } = sent;
      printOrderPick(order, lines, { date: made?.salesDate, guideNo, isReprint: false });
      fileProofFor('pick', order, made);
    } else if (made?.takeOutId) printPickRecord(made.takeOutId, made.pickDate ?? '', false);
  },
};
