/** An order becomes a sale, or its goods change hands: as the store is told, and how its records prove it. */

import { toJson } from '@/backend/contract';
import { GOODS, PRE_SALES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type {
  HandedOutLine,
  PickedGoods,
  PreActivityIssueResult,
  PreSalesOrder,
  PreSalesOrderDetail,
} from '@/backend/contract/pre-sales-order';
import type { PreSalesActivityType } from '@/backend/contract/pre-sales-order-utils';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerLater, answerTo } from '@/core/calls/backend';
import { dayOf } from '@/core/dates';
import { behind } from '@/core/screen/busy-overlay';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { fileProof } from '@/global/member-proof/proofs';
import { goodsMoved, movedText, moveKey } from '@/services/goods/moved-goods';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import type { Seen, SentOnce, Trail } from '@/services/sent-once';
import { stateNames, stateOf } from './order-actions';
import { isGoods, pickedNow } from './order-figures';
import { newPickFilter, orderNow, pickConditionOf } from './order-records';
import { printHandedOver, printPickUp } from './order-slips';

export interface SentHandOut extends Slips {
  /** What the cashier calls it: "出单". */
  name: string;
  /** "batch": one of many, which stays in the shop as its customer has ordered. */
  kind: 'issue' | 'stay' | 'batch' | 'pickUp';
  activityType: PreSalesActivityType;
  /** The order, with how and where goods that stay are handed out. */
  order: PreSalesOrder;
  lines: HandedOutLine[];
  guideId: string | null;
  takesAll: boolean;
  leavesRest: boolean;
  /** What the cashier reads meanwhile; a batch has a list of its own. */
  busy?: string;
}

/** The receipt or the slip of the pick-up, and that of what stays. */
export interface Slips {
  isEnterPrinter: boolean;
  printNum: number;
  isEnterPrinterDeposit: boolean;
  printNumDeposit: number;
}

/** The sale that the order has become, or the number of the pick-up. */
export type HandedOut = Partial<PreActivityIssueResult> & { prePickId?: string; pickId?: string };

const pickIdOf = (told: HandedOut | null): string | undefined => told?.prePickId ?? told?.pickId;

function send(sent: SentHandOut, named: { submission: string }): Promise<Answer<HandedOut>> {
  const { kind, activityType, order, lines, guideId, takesAll, leavesRest } = sent;
  const { submission: requestId } = named;
  const { id } = order;
  const whole = [asItCame(order), asItCame(lines)] as const;
  if (kind === 'issue') return answerLater([PRE_SALES, 'preActivitySettlementSales', requestId, id], named);
  if (kind === 'batch')
    return answerLater([PRE_SALES, 'preActivityBatchSalesOrDeposit', requestId, id], named);
  if (kind === 'stay')
    return answerLater([PRE_SALES, 'preActivitySalesOrDeposit', requestId, ...whole], named);
  if (activityType === 'pre_activity') {
    const how = [guideId, takesAll, leavesRest] as const;
    return answerLater([PRE_SALES, 'submitPreSalesDepositPick', requestId, ...whole, ...how], named);
  }
  const picked = asItCame(lines.filter((line) => isGoods(line) && line.pickingNumber > 0));
  return answerLater([PRE_SALES, 'submitPreSalesOrderPick', requestId, id, guideId ?? '', picked], named);
}

/** The store's word for a network of its own that has failed. */
export const noNetwork = '20231120194526';

const unitsLeft = ({ preSalesOrderDetail }: PreSalesOrderDetail): number[] =>
  preSalesOrderDetail.map(({ depositNumber }) => depositNumber ?? 0);

/** An order becomes a sale only once, and the sale tells when that was. */
function lookForSale({ kind, order, lines }: SentHandOut, { since }: Trail): Seen<HandedOut> | null {
  const now = orderNow(order);
  if (!now) return null;
  const state = stateOf(now.preSalesOrder);
  const { orderSalesId: salesNo, salesdepartId = '' } = now.preSalesOrder;
  const list: [string, string][] = [[`${order.id} ${stateNames[state]}`, salesNo ?? '']];
  // An order that was given up without a sale never became one.
  if (state === 'ordered' || (state === 'givenUp' && !salesNo)) return { has: false, list };
  if (!salesNo) return { has: null, list };
  const sold = answerTo([GOODS, 'queryGoodsSalesDetailBySalesNo', false, salesNo, salesdepartId, '']);
  if (sold.end !== 'done' || !sold.data) return { has: null, list };
  const { goodssales: salesInfo, goodssalesDetail: salesGoodsList } = sold.data;
  const { salesDate } = salesInfo;
  const left = unitsLeft(now);
  const staysAsSent = lines.every(({ depositingNumber }, at) => left[at] === depositingNumber);
  const isOurs = salesDate >= since && (kind !== 'stay' || staysAsSent);
  const depositDetailList = now.preSalesOrderDetail.flatMap(({ barcode: barCode, depositNumber, ...line }) =>
    depositNumber ? [{ ...line, barCode, depositNumber }] : [],
  );
  return {
    has: isOurs || null,
    told: { salesNo, salesDate, salesInfo, salesGoodsList, depositDetailList },
    list: [[list[0]![0], `${salesNo} ${salesDate}`]],
  };
}

/** The same units of the same lines, with as many fetched before. */
const isSamePick = (lines: HandedOutLine[], picked: PickedGoods[]): boolean =>
  lines.length === picked.length &&
  lines.every((line) =>
    picked.some(
      ({ goodsName, pickingNumber, pickedNumber }) =>
        goodsName === line.goodsName &&
        pickingNumber === line.pickingNumber &&
        pickedNumber === (line.pickNumber ?? 0),
    ),
  );

function lookForPickUp(
  { activityType, order, lines }: SentHandOut,
  { since, others }: Trail,
): Seen<HandedOut> | null {
  const fetched = lines.filter(({ pickingNumber }) => pickingNumber > 0);
  if (fetched.length === 0) {
    const now = orderNow(order);
    const left = now && unitsLeft(now).map((units, at) => units - (lines[at]?.depositNumber ?? 0));
    if (!left) return null;
    const isLeft = lines.every(({ depositingNumber }, at) => left[at] === depositingNumber);
    return { has: isLeft || (left.every((units) => units === 0) ? false : null) };
  }
  const filter = { ...newPickFilter(), begin: dayOf(since), thisTill: false };
  const condition = { ...pickConditionOf(preSaleModels[activityType], filter), preSalesNo: order.id };
  const answer = answerTo([PRE_SALES, 'queryPreSalesOrderPickList', toJson(condition)]);
  if (answer.end !== 'done') return null;
  const picks = (answer.data?.preSalesOrderPickList ?? [])
    .filter(({ id, preSalesId }) => preSalesId === order.id && !others.includes(id))
    .filter(({ createDate }) => createDate === '' || createDate >= since)
    .map(({ id, createDate }) => {
      const goods = answerTo([PRE_SALES, 'queryPreSalesOrderPickInfo', id]);
      const isRead = goods.end === 'done' && createDate !== '';
      return { id, createDate, goods: isRead ? goods.data?.pickGoodsList : undefined };
    });
  const made = picks.find(({ goods }) => goods && isSamePick(fetched, goods));
  const isRead = picks.every(({ goods }) => goods);
  return {
    has: made ? true : isRead ? false : null,
    ...(made && { record: made.id, told: { prePickId: made.id } }),
    list: picks.map(({ createDate, goods = [] }) => [
      createDate,
      movedText(goodsMoved(goods, (line) => line.pickingNumber)),
    ]),
  };
}

/** Files how the member has proved himself. Where he only left goods in the shop, an earlier proof counts. */
function fileProofOf({ activityType, order }: SentHandOut, businessNo: string): void {
  if (setting('memberPrePickChecks').length === 0) return;
  const { memberId: id, msMobile: mobile } = order;
  const member: Member = { id, mobile };
  const { picked: businessType } = preSaleModels[activityType].proofs;
  if (mobile) fileProof(member, { businessType, businessNo });
  else showBox({ title: '提示', text: '保存鉴权日志失败，获取会员手机号码失败。', kind: 'error' });
}

/** What its customer takes along, and what stays for him. */
const movesOn = (lines: HandedOutLine[]) => [
  goodsMoved(lines, ({ pickingNumber }) => pickingNumber),
  goodsMoved(lines, ({ depositingNumber }) => depositingNumber),
];

/** One at a time for each order. */
const onceOn = (screen: string): SentOnce<SentHandOut, HandedOut> => ({
  kind: `preSale ${screen}`,
  screen,
  keyOf: ({ order }) => order.id,
  nameOf({ name, order, lines }) {
    const [fetched, stays] = movesOn(lines).map(movedText);
    return [name, order.id, order.msName, fetched, stays && `寄存 ${stays}`].filter(Boolean).join(' ');
  },
  thingOf: ({ lines }) => movesOn(lines).map(moveKey).join(' '),
  hasRequestId: true,
  saysNothing: (refusal) => refusal === noNetwork,
  send: (sent, named) => (sent.busy ? behind(sent.busy, send(sent, named)) : send(sent, named)),
  recordIn: pickIdOf,
  isWhole: (told) => Boolean(told?.salesNo ?? pickIdOf(told)),
  look: (sent, trail) => (sent.kind === 'pickUp' ? lookForPickUp(sent, trail) : lookForSale(sent, trail)),
  finish(sent, told) {
    if (sent.kind !== 'pickUp') {
      if (told?.salesNo) printHandedOver(sent, told as PreActivityIssueResult);
      return;
    }
    const pickId = pickIdOf(told) ?? '';
    if (pickId && sent.isEnterPrinter && pickedNow(sent.lines) > 0) printPickUp(sent, pickId);
    fileProofOf(sent, pickId);
  },
});

export const handOutOnce = {
  pre_activity: onceOn('/pre/activity-order'),
  pre_goods: onceOn('/pre/goods-order'),
};
