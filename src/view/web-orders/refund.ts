/** Goods of an order come back, and its customer's money goes back by itself. Goods that were only put aside are for sale again. */

import { GOODS, MALL, PHONE_ORDERS } from '@/backend/contract/classes';
import type {
  O2oOrderDetail,
  O2oOrderLine,
  O2oRefund,
  O2oSalesOrder,
} from '@/backend/contract/outside-orders';
import type { PaidAmount } from '@/backend/contract/stored-sales';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerTo } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { goodsMoved, movedText, moveKey } from '@/services/goods/moved-goods';
import { type Money, moneyText } from '@/services/money';
import type { Seen, SentOnce } from '@/services/sent-once';
import { toPayOut } from '@/view/pay/tell-paid';
import { tillDocuments } from '@/view/stored-sales/till-documents';
import { MALL_SCREEN } from './hand-out';
import { isOnlyPutAside, unprepareText } from './order-actions';
import { PHONE_SCREEN } from './order-records';

export interface SentRefund {
  order: O2oSalesOrder;
  /** Each line with the units that come back now. */
  lines: O2oOrderLine[];
  guideId: string | null;
  /** The returns that an order by phone had before: a later one is this refund's own. */
  returnsBefore?: string[] | null;
  /** How the customer of an order by phone had paid; empty where the store didn't say. */
  pays?: PaidAmount[];
}

const STOCKED_UP = 'READY';

/** Where the answer is lost, the order's state before tells it. */
export const isStockUpCancelled = ({ order }: SentRefund, told: O2oRefund | null): boolean =>
  told ? told.salesFlag === STOCKED_UP : isOnlyPutAside(order);
export const refundText = (sent: SentRefund, told: O2oRefund | null): string =>
  isStockUpCancelled(sent, told) ? `${unprepareText}成功` : '退货成功';

const unitsNow = ({ salesReturnNo = 0 }: O2oOrderLine): number => salesReturnNo;

/** The store counts what has come back of each line. */
function lookAt({ order, lines }: SentRefund, answer: Answer<O2oOrderDetail>): Seen<O2oRefund> | null {
  if (answer.end !== 'done' || !answer.data) return null;
  const { goodssales, goodssalesDetail } = answer.data;
  const isForSale = isOnlyPutAside(order) && String(goodssales.salesStatus) === '0';
  if (isForSale) return { has: true, told: { salesFlag: STOCKED_UP } };
  const back = goodssalesDetail.map(({ returnToltalNum = 0 }) => returnToltalNum);
  const since = lines.map(({ returnToltalNum = 0 }, at) => (back[at] ?? 0) - returnToltalNum);
  const isBack = lines.every((line, at) => since[at] === unitsNow(line));
  return {
    has: isBack || (since.every((units) => units === 0) ? false : null),
    told: { salesFlag: '' },
    list: goodssalesDetail.map(({ goodsName }, at) => [goodsName, `已退 ${back[at]} 件`]),
  };
}

type Refunding = Pick<SentOnce<SentRefund, O2oRefund>, 'kind' | 'screen' | 'send' | 'toDo'> & {
  read(order: O2oSalesOrder): Answer<O2oOrderDetail>;
};

const refundOnce = ({ read, ...own }: Refunding): SentOnce<SentRefund, O2oRefund> => ({
  ...own,
  keyOf: ({ order }) => order.salesNo,
  nameOf: ({ order, lines }) =>
    `${isOnlyPutAside(order) ? unprepareText : '退货'} ${order.salesNo} ${movedText(goodsMoved(lines, unitsNow))}`,
  thingOf: ({ lines }) => moveKey(goodsMoved(lines, unitsNow)),
  hasRequestId: true,
  isWhole: (told) => typeof told?.salesFlag === 'string',
  look: (sent) => lookAt(sent, read(sent.order)),
  finish() {},
  doneText: refundText,
});

export const mallRefundOnce = refundOnce({
  kind: 'mallRefund',
  screen: MALL_SCREEN,
  send: ({ order, lines, guideId }, named) =>
    answerTo([MALL, 'refundO2oSales', named.submission, asItCame(order), asItCame(lines), guideId], named),
  read: ({ externalSaleNo, salesdepartId }) =>
    answerTo([MALL, 'queryGoodsSalesDetailByExSalesNO', externalSaleNo, salesdepartId]),
});

export const phoneRefundOnce = refundOnce({
  kind: 'phoneRefund',
  screen: PHONE_SCREEN,
  send: ({ order, lines }, named) =>
    answerTo([PHONE_ORDERS, 'refundO2oSales', named.submission, asItCame(order), asItCame(lines)], named),
  read: ({ salesNo, salesdepartId }) =>
    answerTo([PHONE_ORDERS, 'queryGoodsSalesDetailByPhoneSalesNO', salesNo, salesdepartId]),
  toDo(sent) {
    const cash = cashBack(sent);
    return cash === null ? maybeCash(sent) : toPayOut(cash);
  },
});

/** Today's returns of its sale. Null: the store doesn't say. */
function returnsOf({ externalSaleNo }: O2oSalesOrder): string[] | null {
  const found = answerTo(tillDocuments(today(), today()));
  if (found.end !== 'done') return null;
  const documents = found.data?.goodssales ?? [];
  return documents.filter(({ oriSalesNo }) => oriSalesNo === externalSaleNo).map(({ salesNo }) => salesNo);
}

export const newPhoneRefund = (
  { goodssales: order, goodssalesDetail: lines }: O2oOrderDetail,
  pays: PaidAmount[],
): SentRefund => ({
  order,
  lines,
  guideId: null,
  returnsBefore: returnsOf(order),
  pays,
});

const cashIn = (pays: Pick<PaidAmount, 'payWay' | 'payMoney'>[]): Money =>
  pays.reduce((sum, { payWay, payMoney }) => (payWay === 'cash' ? sum + Math.abs(payMoney) : sum), 0);

/**
 * What has to be counted out for units of an order by phone: the store's answer doesn't say it, but the return that it
 * has made does. Null: nobody knows, and the customer may have paid in cash.
 */
export function cashBack({ order, returnsBefore, pays = [] }: SentRefund): Money | null {
  const made = returnsBefore && returnsOf(order)?.find((no) => !returnsBefore.includes(no));
  const answer = made ? answerTo([GOODS, 'queryAllGoodsSalesPay', made]) : null;
  if (answer?.end === 'done' && answer.data?.length) return cashIn(answer.data);
  return pays.length > 0 && cashIn(pays) === 0 ? 0 : null;
}

/** What the cashier reads where nobody knows. */
export function maybeCash({ pays = [] }: SentRefund): string {
  const paid = pays.length > 0 ? `顾客付过现金${moneyText(cashIn(pays))}元` : '顾客可能付过现金';
  return `没有读到退款明细，${paid}，请在销售记录中核对应退的现金并付给顾客。`;
}
