import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { setMsMember } from '@/services/people/current-member';
import type { Cashier } from '../cashier';
import { paymentBegun } from '../held-sales/held-sale';
import { orderGoes } from '../held-sales/replace-cart';
import { listsOf, replaceSale, type Sale } from '../sale-state';

/** The order isn't fetched now. What was paid for it stays with it. False: the cashier goes on with it. */
export async function outPreGoodsSales({ sale }: Cashier): Promise<boolean> {
  if (!sale.preSalesOrder) return true;
  const question = { title: '操作提示', text: orderGoes(sale.preSalesOrder), kind: 'warning' } as const;
  if (!sale.stage && !(await agreesTo({ ...question, confirm: '取消出单', cancel: '返回' }))) return false;
  return endOrder(sale);
}

/** False: it was sent, and goes on. */
function endOrder(sale: Sale): boolean {
  if (sale.stage) {
    showBox({ text: paymentBegun, kind: 'warning' });
    return false;
  }
  replaceSale(sale, listsOf(sale));
  setMsMember(null);
  return true;
}

export const isEmptiedOrder = ({ preSalesOrder, salesGoodsList }: Sale): boolean =>
  preSalesOrder !== null && salesGoodsList.length === 0;

/**
 * New goods may be the next customer's, who must not pay with what the order's has paid before. False: they can't join
 * the cart.
 */
export async function mayAddGoods({ sale }: Cashier): Promise<boolean> {
  if (!isEmptiedOrder(sale)) return true;
  const text = `预售单${sale.preSalesOrder?.id}的商品已清空。新录入的商品属于该预售单吗？`;
  const question = { title: '操作提示', text, kind: 'warning', cancelFirst: true } as const;
  return (await agreesTo({ ...question, confirm: '属于该单', cancel: '不属于，取消出单' })) || endOrder(sale);
}
