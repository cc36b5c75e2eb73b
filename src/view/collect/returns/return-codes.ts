/** What the code dialog asks about pieces that come back. */
import { setting } from '@/core/settings';
import type { CodeScreen } from '@/view/codes/code-screen';
import { specialCodesFault } from '@/view/codes/sold-codes';
import { setPicked } from '@/view/returns/return-lines';
import { codedInCart, putRows, storedRows } from '../codes/sale-codes';
import { isOfSale, type Sale, type SecurityCodeRow } from '../sale-state';
import { mayChangeReturn } from './return-editing';

/** The codes with which these goods were sold. */
const soldCodes = ({ salesGoodsList }: Sale, goodsId: string): SecurityCodeRow[] =>
  salesGoodsList
    .filter((line) => line.goodsId === goodsId)
    .flatMap(({ goodsSalesDetailSecurityList }) => goodsSalesDetailSecurityList ?? []);

/** How the store is to look at a code: "1" for a sale, the others for goods that come back. */
export function checkTypeOf(sale: Sale, goodsId: string): string {
  if (sale.mode !== 'return') return '1';
  if (!isOfSale(sale)) return '2';
  if (soldCodes(sale, goodsId).length > 0) return '0';
  return sale.returned?.exchange ? '4' : '3';
}

export const splitOf = ({ mode, returned }: Sale): CodeScreen['split'] =>
  mode === 'return' && returned?.sale
    ? {
        salesId: returned.sale.salesNo,
        businessType: returned.exchange ? 'REFUND_EXCHANGE' : 'REFUND',
      }
    : null;

/** Where the shop counts them, no more special codes come back than were sold. */
export function soldRefusal(sale: Sale, goodsId: string, rows: readonly SecurityCodeRow[]): string | null {
  const sold = soldCodes(sale, goodsId);
  const isCounted = isOfSale(sale) && setting('refundNeedBottomCode') === 'strong' && sold.length > 0;
  return isCounted ? specialCodesFault(rows, sold) : null;
}

/** One unit less comes back for each of these rows. False: a whole return stays whole. */
export async function keepUnits(sale: Sale, rows: SecurityCodeRow[]): Promise<boolean> {
  if (sale.returned?.scale === 'FULL' || !mayChangeReturn(sale)) return false;
  const goodsId = rows[0]?.goodsId ?? '';
  let left = rows.length;
  for (const line of sale.salesGoodsList.filter((each) => each.goodsId === goodsId)) {
    const less = Math.min(left, line.salesReturnNo ?? 0);
    left -= less;
    if (less > 0) setPicked(line, (line.salesReturnNo ?? 0) - less);
  }
  putRows(
    sale,
    goodsId,
    storedRows(sale, goodsId).filter((row) => !rows.includes(row)),
  );
  return codedInCart(sale).has(goodsId);
}
