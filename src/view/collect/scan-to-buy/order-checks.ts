/** Whether an order can be paid at this till, as the store has answered it. */

import type { ScanToBuyOrderLine } from '@/backend/contract/goods-base-utils';
import { dayOf } from '@/core/dates';
import type { BoxOptions } from '@/core/screen/message-boxes';

interface OrderContext {
  shopId: string;
  /** "yyyy-MM-dd". */
  today: string;
  /** Orders that the cart holds. */
  inCart: readonly string[];
}

/** What the first line says holds for the whole order. */
export const isFromElsewhere = ([first]: readonly ScanToBuyOrderLine[], shopId: string): boolean =>
  first !== undefined && first.salesdepartId !== shopId;

export const orderAdded: BoxOptions = { title: '操作提示', text: '该扫码购订单已添加', kind: 'warning' };

/** Null: the order may be added. A promised price holds on its day and in its shop. */
export function orderRefusal(
  lines: readonly ScanToBuyOrderLine[],
  { shopId, today, inCart }: OrderContext,
): BoxOptions | null {
  const [first] = lines;
  if (!first) return { title: '操作提示', text: '该扫码购订单已结算', kind: 'warning' };
  if (lines.some(({ salesId }) => inCart.includes(salesId))) return orderAdded;
  if (!lines.some(({ disPrice, dealPrice }) => disPrice && dealPrice !== undefined)) return null;
  const refused = { title: '操作提示', kind: 'error' } as const;
  if (isFromElsewhere(lines, shopId)) return { ...refused, text: '有议价商品，不允许跨门店结算' };
  if (dayOf(first.salesDate) !== today) return { ...refused, text: '有议价商品，订单已过期，请重新下单' };
  return null;
}
