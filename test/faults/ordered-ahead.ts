/** Four packs of tissues for 7.96 yuan that were ordered ahead, as the till's list has them. */

import { toJson } from '@/backend/contract';
import { PRE_SALES } from '@/backend/contract/classes';
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { lineOf, saleOf, told } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { type PreSaleModel, preSaleModels } from '@/services/goods/pre-sale-models';
import { openOrder } from '@/view/pre-sales/open-order';
import { loadOrder, type StoredOrder } from '@/view/pre-sales/order-records';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { fromOutside } from './steps';

export const TISSUES = '6999020100019';
export const ORDERED = 4;
/**
 * For one pack: 4 × 19900 = 79600 stands for 7.96 yuan, so 10000 make one yuan.
 */
const PRICE = 19900;

export const earlyAccess = preSaleModels.pre_activity;

/** Gives the order's number. Where a phone is to pay, nobody has asked it yet. */
export function orderAhead(payWay = 'cash', id = 'r1'): string {
  const type = 'pre_activity';
  const activities = answerTo([PRE_SALES, 'queryPreActivityList', '会员周', type, '1', '10']);
  const [activity] = told(activities).preActivityList;
  // The arguments of an ordinary sale are borrowed: the first three entries are dropped and the
  // next nine taken by their place. A change in the order of what `saleOf` gives would shift them
  // all without an error here.
  const [, , ...order] = saleOf({
    requestId: id,
    info: { memberId: 'm80000001' },
    lines: [lineOf(TISSUES, ORDERED, PRICE)],
    payWay,
  });
  const [requestId, info, lines, promotions, coupons, way, isMixed, held, toCard] = order;
  return told(
    answerTo([
      PRE_SALES,
      'settlementPreSales',
      requestId,
      info,
      lines,
      promotions,
      coupons,
      way,
      isMixed,
      held,
      toCard,
      toJson({ ...activity, activityType: type }),
    ]),
  ).salesNo;
}

/**
 * Only the id is filled in, which the cast hides; whatever else `loadOrder` might read from the
 * listed order is undefined.
 */
export const orderInList = (id: string): StoredOrder =>
  fromOutside(() => loadOrder({ id } as PreSalesOrder, true)) as StoredOrder;

/**
 * The order is read inside the callback, so opening it uses what the store holds at that moment.
 * `done` is called whether the order is ended or given up.
 */
export const unpaidOrderAhead = (id: string, done = () => {}, model: PreSaleModel = earlyAccess) =>
  unpaidOperations(() => openOrder(model, orderInList(id), { ended: done, givenUp: done }), '');
