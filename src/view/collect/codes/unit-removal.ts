/** Units leave the cart by their code rows: these rows go with them, and no others. */
import { toRaw } from 'vue';
import { has } from '@/core/rights';
import { functionOf } from '@/core/screen/shortcuts';
import { runWithRight } from '@/global/authorisation';
import { rowsFor } from '@/view/codes/code-rows';
import { choose } from '../cart/add-to-cart';
import { delTr } from '../cart/cart-editing';
import { releaseFor } from '../cart/releases';
import { isClickSendGoods, type Sale, type SalesGoodsLine, type SecurityCodeRow } from '../sale-state';
import { codedInCart, putRows, storedRows } from './sale-codes';

interface Loss {
  line: SalesGoodsLine;
  units: number;
}

/** The chosen line loses its units first, then the other lines of these goods. */
function lossesOf(lines: readonly SalesGoodsLine[], goodsId: string, count: number): Loss[] {
  const ofGoods = lines.filter((line) => line.goodsId === goodsId);
  const inTurn = [...ofGoods.filter((line) => line.checked), ...ofGoods.filter((line) => !line.checked)];
  let left = count;
  return inTurn.flatMap((line) => {
    const units = Math.min(line.salesNumber, left);
    left -= units;
    return units > 0 ? [{ line, units }] : [];
  });
}

/** Packages and gifts are there whole or not at all. */
const goesWhole = ({ line, units }: Loss): boolean =>
  units === line.salesNumber ||
  Boolean(line.goodsPackageId) ||
  (line.ispromotion === '1' && !isClickSendGoods(line));

/**
 * Asks first. True when exactly these rows have gone with their units; else the dialog is closed where it no longer
 * shows what is in the cart.
 */
export async function removeUnits(sale: Sale, rows: SecurityCodeRow[], close: () => void): Promise<boolean> {
  const goodsId = rows[0]?.goodsId ?? '';
  const losses = lossesOf(sale.salesGoodsList, goodsId, rows.length);
  const bound = losses.find((loss) => !goesWhole(loss) && (loss.line.inPromotion || loss.line.inTicketFlag));
  if (bound) {
    // The unit stays: without its promotion the cashier may see things differently.
    if (await releaseFor(sale, bound.line, { promotion: '变更数量', coupon: '变更数量' })) close();
    return false;
  }
  const { name } = functionOf('delTr').entry;
  if (!losses.some(goesWhole) || has(name)) {
    const gone = await takeAway(sale, goodsId, losses, rows);
    if (gone > 0 && gone !== rows.length) close();
    return gone === rows.length;
  }
  runWithRight(name, async () => {
    if ((await takeAway(sale, goodsId, losses, rows)) > 0) close();
  });
  return false;
}

/** How many units have gone: none when the cashier keeps them after all. */
async function takeAway(
  sale: Sale,
  goodsId: string,
  losses: Loss[],
  named: SecurityCodeRow[],
): Promise<number> {
  const unitsNow = () => codedInCart(sale).get(goodsId)?.all ?? 0;
  const before = { units: unitsNow(), rows: storedRows(sale, goodsId) };
  for (const loss of losses) {
    if (goesWhole(loss)) {
      choose(sale, loss.line);
      await delTr(sale);
    } else loss.line.salesNumber -= loss.units;
  }
  const gone = before.units - unitsNow();
  const line = codedInCart(sale).get(goodsId)?.line;
  if (line && gone > 0) {
    const leaving = new Set(named.slice(0, gone).map((row) => toRaw(row)));
    const left = before.rows.filter((row) => !leaving.has(toRaw(row)));
    putRows(sale, goodsId, rowsFor(line, unitsNow(), left));
  }
  return gone;
}
