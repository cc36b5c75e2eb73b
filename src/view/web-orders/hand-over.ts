/** An order by phone that was paid before is only handed to its customer. */
import { PHONE_ORDERS } from '@/backend/contract/classes';
import type { O2oSalesOrder } from '@/backend/contract/outside-orders';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import type { SentOnce } from '@/services/sent-once';
import { phoneStates } from './order-actions';
import { PHONE_SCREEN } from './order-records';

const orderNow = ({ salesNo, salesdepartId }: O2oSalesOrder): O2oSalesOrder | null => {
  const answer = answerTo([PHONE_ORDERS, 'queryGoodsSalesDetailByPhoneSalesNO', salesNo, salesdepartId]);
  return (answer.end === 'done' && answer.data?.goodssales) || null;
};

const isFetched = (order: O2oSalesOrder | null): boolean => String(order?.salesStatus) === '1';

export const handOverOnce: SentOnce<{ order: O2oSalesOrder }, boolean> = {
  kind: 'phoneHandOver',
  screen: PHONE_SCREEN,
  keyOf: ({ order }) => order.salesNo,
  nameOf: ({ order }) => `取货 ${order.salesNo} ${order.msName ?? ''}`,
  send: ({ order }, named) =>
    answerTo([PHONE_ORDERS, 'pickUpGoods', ownShopId(), order.externalSaleNo], named),
  // The store doesn't tell when it was: somebody else may have done it since the list was read.
  before: ({ order }) => (isFetched(orderNow(order)) ? [order.salesNo] : []),
  look({ order }, { others }) {
    const now = orderNow(order);
    if (!now?.salesStatus) return null;
    const has = isFetched(now) && !others.includes(order.salesNo);
    return { has, record: order.salesNo, list: [['取货状态', phoneStates[now.salesStatus] ?? '—']] };
  },
  finish() {},
};
