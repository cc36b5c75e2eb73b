/** Goods of a pre-sale order that its customer has got before the rest of it was paid. */
import { PRE_SALES } from '@/backend/contract/classes';
import type { PickedGoods } from '@/backend/contract/pre-sales-order';
import { answerTo } from '@/core/calls/backend';

export const fetchedText = (goods: Pick<PickedGoods, 'goodsName' | 'pickingNumber'>[]): string =>
  goods.map(({ goodsName, pickingNumber }) => `${goodsName} ${pickingNumber} 件`).join('、');

/** Under a receipt by which all goods of an order are handed out: what was fetched before. Else empty. */
export function fetchedBefore(order?: { id?: string } | null): string {
  if (!order?.id) return '';
  const answer = answerTo([PRE_SALES, 'queryPreSalesOrderPickSumList', order.id]);
  if (answer.end !== 'done') return `预售单${order.id}，交货前请核对已提取的商品`;
  const fetched = fetchedText(answer.data?.pickGoodsList ?? []);
  return `预售单${order.id}${fetched && `，此前已提取：${fetched}`}`;
}
