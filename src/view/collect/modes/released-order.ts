/** Goods that were ordered ahead are fetched: the order comes into the cart whole, with what was paid for it before. */
import { PRE_SALES } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { endedInRecords } from '@/view/pay/sent-document';
import type { Cashier } from '../cashier';
import { mayReplaceCart } from '../held-sales/replace-cart';
import { putInPlace, releaseWhatNoLongerHolds, type StoredCart } from '../stored-cart';
import { enterMode } from './enter-mode';

/** Until the store has handed it out, the cart is as it was, and the order can be fetched again. */
export async function releaseOrder(cashier: Cashier, orderId: string): Promise<void> {
  const { sale } = cashier;
  if (!(await enterMode(cashier, 'goods'))) return;
  const text = '预售单出单后，购物车中现有的商品将被清除，需要保留时请先挂单。';
  if (!(await mayReplaceCart(sale, text))) return;
  const answer = answerTo([PRE_SALES, 'queryGoodsPreSalesOrderInfo', orderId]);
  if (answer.end !== 'done' || !answer.data) {
    const reason = refusalIn(answer) ?? ((answer.end === 'done' && answer.info) || '没有查找到数据');
    showBox({ text: `${reason}：预售单${orderId}`, kind: 'error' });
    return;
  }
  const { goodssales: header, promotionshowList } = answer.data;
  const stored: StoredCart = {
    held: answer.data,
    memberId: header.memberId,
    name: '商品预售出单',
    promotions: promotionshowList,
    beside: { preSalesOrder: { ...header, payMoney: Number(header.payMoney) } },
  };
  if (!(await putInPlace(sale, stored))) return;
  // That its advance was paid among the records doesn't end the sale that begins now.
  endedInRecords.delete(orderId);
  await releaseWhatNoLongerHolds(sale, stored);
}
