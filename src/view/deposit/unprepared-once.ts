import { DEPOSITS, MALL } from '@/backend/contract/classes';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import type { SentOnce } from '@/services/sent-once';
import type { OrderPick } from './order-records';

type Prepared = Pick<OrderPick, 'order' | 'lines'>;

/** Goods that were put aside for an online order are for sale again, once: then none of them wait any more. */
export const unpreparedOnce: SentOnce<Prepared> = {
  kind: 'unprepared',
  screen: '/deposit/list',
  keyOf: ({ order }) => order.salesNo,
  nameOf: ({ order }) => `取消备货 ${order.msName ?? ''} ${order.salesNo}`,
  send: ({ order, lines }, named) =>
    answerTo([MALL, 'refundO2oSales', asItCame(order), asItCame(lines)], named),
  look({ order }) {
    const answer = answerTo([DEPOSITS, 'queryDepositSalesDetailBySalesNO', order.salesNo]);
    if (answer.end !== 'done' || !answer.data) return null;
    const lines = answer.data.goodssalesDetail;
    return {
      has: lines.length === 0,
      list: lines.map(({ goodsName, salesNumber }) => [goodsName, `${salesNumber} 件仍在备货`]),
    };
  },
  finish() {},
};
