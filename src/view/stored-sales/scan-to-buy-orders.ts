/**
 * Scan-to-buy orders whose goods were sold. They are settled when the sale is paid, at once or later in the records. The
 * records don't name the orders, so until then the till keeps them by the sale's number.
 */
import { GOODS } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { warn } from '@/core/screen/message-boxes';

const keyOf = (salesNo: string) => `smgOrders_${salesNo}`;

/** `ids` as the store takes them: behind each stands a comma. */
export function keepOrders(salesNo: string, ids: string): void {
  if (ids) localStorageH2.setItem(keyOf(salesNo), ids);
}

/** Asked once: an order that the store leaves open could be paid once more, so the cashier is told. */
export function settleOrders(salesNo: string, ids = localStorageH2.getItem0(keyOf(salesNo))): void {
  if (!ids) return;
  localStorageH2.removeItem(keyOf(salesNo));
  const answer = answerTo([GOODS, 'updateSmgGoodStatusIn3', ids]);
  if (answer.end === 'done') return;
  const orders = ids.split(',').filter(Boolean).join('、');
  const text = `扫码购订单${orders}已经收款，但门店系统未登记：${refusalIn(answer)}。请勿再次结算。`;
  warn(text);
}
