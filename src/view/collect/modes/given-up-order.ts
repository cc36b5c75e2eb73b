import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { setMsMember } from '@/services/people/current-member';
import type { Cashier } from '../cashier';
import { paymentBegun } from '../held-sales/held-sale';
import { orderGoes } from '../held-sales/replace-cart';
import { listsOf, replaceSale } from '../sale-state';

/** The order isn't fetched now. What was paid for it stays with it. False: the cashier goes on with it. */
export async function outPreGoodsSales({ sale }: Cashier): Promise<boolean> {
  if (!sale.preSalesOrder) return true;
  if (sale.stage) {
    showBox({ text: paymentBegun, kind: 'warning' });
    return false;
  }
  const question = { title: '操作提示', text: orderGoes(sale.preSalesOrder), kind: 'warning' } as const;
  if (!(await agreesTo({ ...question, confirm: '取消出单', cancel: '返回' }))) return false;
  replaceSale(sale, listsOf(sale));
  setMsMember(null);
  return true;
}
