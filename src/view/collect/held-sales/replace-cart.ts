import { app } from '@/core/application';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { setMsMember } from '@/services/people/current-member';
import { endSale } from '../sale-endings';
import { newGuide, type PreSalesOrder, type Sale } from '../sale-state';
import { paymentBegun } from './held-sale';

/** A fetched order can't be held. What was paid for it stays with it. */
export const orderGoes = ({ id }: PreSalesOrder): string =>
  `预售单${id}的商品将从购物车清除，以后可以重新出单。`;

/**
 * Another sale wants the place of the one at hand. The text says what becomes of its goods; false: they stay. An order
 * that was fetched never goes unseen, also when its goods have gone: its customer would pay his advance again.
 */
export async function mayReplaceCart(
  { salesGoodsList, preSalesOrder, stage }: Sale,
  text: string,
): Promise<boolean> {
  if (salesGoodsList.length === 0 && !preSalesOrder) return true;
  if (stage) {
    showBox({ text: paymentBegun, kind: 'warning' });
    return false;
  }
  const told = preSalesOrder ? orderGoes(preSalesOrder) : text;
  return agreesTo({
    title: '操作提示',
    text: told,
    kind: 'warning',
    confirm: '继续',
    cancel: '取消',
    cancelFirst: true,
  });
}

/**
 * Member and guide leave with the goods that they came with. Whoever was chosen since is there for the next ones. With
 * `keepsPrices` the goods are about to go, and nobody has to price them anew.
 */
export function partWithCustomer(sale: Sale, keepsPrices = false): void {
  const { cameWith, guide } = sale;
  if (!cameWith) return;
  sale.cameWith = null;
  if (guide.salesmanId === cameWith.guideId) sale.guide = newGuide();
  if (app.msMember?.id === cameWith.memberId) setMsMember(null, { keepsPrices });
}

/** The cart becomes `next`. */
export function replaceCart(sale: Sale, next: Partial<Sale> = {}): void {
  partWithCustomer(sale, true);
  endSale(sale, 'recall', next);
}
