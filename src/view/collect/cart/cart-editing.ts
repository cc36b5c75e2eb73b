/** Quantities change, lines go, the cart is emptied: by key and by touch, under the operator's rights. */
import { app } from '@/core/application';
import { warn } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setPicked } from '@/view/returns/return-lines';
import { wholeDepositRefusal } from '../deposits/deposits';
import { clearReturned, mayChangeReturn } from '../returns/return-editing';
import { endSale } from '../sale-endings';
import {
  checkedLine,
  getBaseList,
  isClickSendGoods,
  isOfSale,
  isPreSale,
  newHandOver,
  type Sale,
  type SalesGoodsLine,
  sellsGoods,
} from '../sale-state';
import { mayStillChange } from '../saving/as-sent';
import { choose } from './add-to-cart';
import { chosenAfterRemoval, cleanQuantity, countRefusal, editRefusal, steppedQuantity } from './cart-lines';
import { couponRelease, packageRemoval, promotionRelease, release, releaseFor } from './releases';
import { checkSalesNumber, mayStay } from './stock-check';

/** Opens the typing of the chosen line's quantity, or closes it as it stands. */
export async function showinput(sale: Sale, given = checkedLine(sale)): Promise<void> {
  if (!given || !sellsGoods(sale)) return;
  if (sale.mode === 'return') {
    runIfOffered('editSingleReturn', given);
    return;
  }
  if (given.showinput) {
    closeInput(given);
    return;
  }
  const refusal = countRefusal(given);
  if (refusal) {
    warn(refusal);
    return;
  }
  const reasons = { promotion: '修改参与促销商品数量', coupon: '修改参与用券商品数量' };
  const line = (await releaseFor(sale, given, reasons))?.lineFor(given);
  if (!line) return;
  choose(sale, line);
  line.salesNumber = cleanQuantity(line.salesNumber);
  line.showinput = true;
}

function closeInput(line: SalesGoodsLine): void {
  line.showinput = false;
  line.salesNumber = cleanQuantity(line.salesNumber);
}

/** Enter in the quantity field: stock decides whether the quantity stands. */
export async function hideinput(sale: Sale, line: SalesGoodsLine): Promise<void> {
  closeInput(line);
  await checkSalesNumber(sale, line, { offerDeposit: true });
}

/** One unit more or less on every selected line of the list that is sold. */
export async function eidtTr(
  sale: Sale,
  direction: 'left' | 'right',
  step: (sale: Sale, line: SalesGoodsLine, by: 1 | -1) => unknown = stepLine,
): Promise<void> {
  const chosen = (getBaseList(sale) as SalesGoodsLine[]).filter(({ checked }) => checked);
  for (const line of chosen) await step(sale, line, direction === 'right' ? 1 : -1);
}

export async function stepLine(sale: Sale, given: SalesGoodsLine, step: 1 | -1): Promise<void> {
  const returnMode = sale.mode === 'return';
  if (returnMode && !mayChangeReturn(sale)) return;
  const refusal = editRefusal(given, sale);
  if (refusal) {
    warn(refusal);
    return;
  }
  const reasons = { promotion: '变更数量', coupon: '变更数量' };
  const line = returnMode ? given : (await releaseFor(sale, given, reasons))?.lineFor(given);
  const quantity = line && steppedQuantity(line, step, sale);
  if (!line || quantity === undefined) return;
  if (returnMode) {
    setPicked(line, quantity);
    return;
  }
  line.salesNumber = quantity;
  if (step > 0) await checkSalesNumber(sale, line);
}

/** Removes the chosen line, with everything that hangs on it. Who may do so is asked before. */
export async function delTr(sale: Sale): Promise<void> {
  if (!app.canSales || !sellsGoods(sale)) return;
  if (isOfSale(sale)) {
    clearReturned(sale);
    return;
  }
  if (!mayChangeReturn(sale)) return;
  const line = checkedLine(sale);
  if (!line) return;
  // These leave with the package, the promotions or the coupons that brought them.
  if (line.goodsPackageId)
    await release(sale, packageRemoval(sale, line.goodsPackageId), { reason: '删除包商品商品' });
  else if (line.ispromotion === '1' && !isClickSendGoods(line))
    await release(sale, promotionRelease, { reason: '删除赠送商品' });
  else if (line.ticketFlag) await release(sale, couponRelease, { reason: '删除优惠券' });
  else {
    const reasons = { promotion: '删除带促销的商品', coupon: '删除参与用券的商品' };
    const { salesNumber } = line;
    takeOut(sale, (await releaseFor(sale, line, reasons))?.lineFor(line), salesNumber);
  }
}

/** Without its promotion the line may have joined another one, whose goods stay. */
function takeOut(sale: Sale, line: SalesGoodsLine | undefined, units: number): void {
  if (line && line.salesNumber > units) line.salesNumber -= units;
  else removeLine(sale, line);
}

function removeLine(sale: Sale, line: SalesGoodsLine | undefined): void {
  const place = line ? sale.salesGoodsList.indexOf(line) : -1;
  if (place < 0) return;
  sale.salesGoodsList.splice(place, 1);
  choose(sale, chosenAfterRemoval(sale.salesGoodsList, place));
}

/** Empties the cart at once. */
export function clearTr(sale: Sale): void {
  if (!app.canSales || !sellsGoods(sale) || sale.mode === 'return') return;
  endSale(sale, 'clear', { isCleared: sale.tmpSalesId !== '' });
}

/** The whole order stays in the shop, or is taken along again. */
export function viewGoodsDeposit(sale: Sale, on: boolean): void {
  if (!app.canSales || !mayStillChange(sale)) return;
  const refusal = on ? wholeDepositRefusal(sale) : null;
  if (refusal) {
    warn(refusal);
    return;
  }
  if (on && !isPreSale(sale) && !sale.salesGoodsList.every((line) => mayStay(line))) return;
  Object.assign(sale.handOver, { isDeposit: on, isSalesPick: false });
}

/** The customer takes everything along now, though it was ordered for later; what stays in the shop doesn't go with him. */
export function takeGoodsAlong(sale: Sale, on: boolean): void {
  if (!app.canSales || !mayStillChange(sale)) return;
  sale.handOver = on ? { ...newHandOver(), isSalesPick: true } : newHandOver();
}

/** Marks the sale as an exchange of goods, or takes the mark off again. */
export function changeExchangeGoods(sale: Sale, isMarked: boolean): void {
  if (app.canSales && mayStillChange(sale)) sale.exchangeGoodsTag = !isMarked;
}
