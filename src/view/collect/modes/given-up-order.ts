import { agreesTo } from '@/core/screen/message-boxes';
import type { Cashier } from '../cashier';
import { orderGoes, partWithCustomer } from '../held-sales/replace-cart';
import { listsOf, replaceSale, type Sale } from '../sale-state';
import { mayBecomeAnother } from '../saving/as-sent';

/** The customer doesn't fetch his order now, and his advance stays with it. False: the order stays in the cart. */
export async function outPreGoodsSales({ sale }: Cashier): Promise<boolean> {
  if (!sale.preSalesOrder) return true;
  const question = {
    title: '操作提示',
    text: orderGoes(sale.preSalesOrder),
    kind: 'warning',
    confirm: '取消出单',
    cancel: '返回',
    cancelFirst: true,
  } as const;
  if (!sale.stage && !(await agreesTo(question))) return false;
  return endOrder(sale);
}

/** False: the sale was sent, and goes on. */
function endOrder(sale: Sale): boolean {
  if (!mayBecomeAnother(sale)) return false;
  partWithOrder(sale);
  return true;
}

/** The order leaves the cart, with its goods, its customer and what he has paid ahead. */
export function partWithOrder(sale: Sale): void {
  partWithCustomer(sale, true);
  replaceSale(sale, { guide: sale.guide, ...listsOf(sale) });
}

/**
 * All goods of an order that was fetched have left the cart, or those of a held sale at once. Where the last of these was
 * deleted by itself, the cashier only corrects the sale.
 */
export const isEmptied = ({ preSalesOrder, tmpSalesId, isCleared, salesGoodsList }: Sale): boolean =>
  (preSalesOrder !== null || (tmpSalesId !== '' && isCleared)) && salesGoodsList.length === 0;

/**
 * Goods for an emptied cart may be the next customer's, who must neither pay with the order's advance nor use up what
 * is held for somebody else. False: they can't join the cart.
 */
export async function mayAddGoods({ sale }: Cashier): Promise<boolean> {
  if (!isEmptied(sale)) return true;
  const question = { title: '操作提示', kind: 'warning', confirm: '属于该单', cancelFirst: true } as const;
  if (sale.preSalesOrder) {
    const text = `预售单${sale.preSalesOrder.id}的商品已清空。新录入的商品属于该预售单吗？`;
    return (await agreesTo({ ...question, text, cancel: '不属于，取消出单' })) || endOrder(sale);
  }
  const text = '取出的挂单商品已清空。新录入的商品属于该挂单吗？';
  // Who says so knows whose sale it is.
  if (await agreesTo({ ...question, text, cancel: '不属于，保留挂单' })) sale.isMemberKnown = true;
  else {
    partWithCustomer(sale);
    sale.tmpSalesId = '';
  }
  sale.isCleared = false;
  return true;
}
