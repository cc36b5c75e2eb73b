/** Single goods of the sale that stay in the shop. */
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { isShort, isStockFree, unitsShort } from '../cart/stock-rules';
import type { DepositDetail, Sale, SalesGoodsLine } from '../sale-state';

/** Goods of which the shop has too few can wait here for a member. */
export const mayDeposit = (): boolean =>
  setting('depositFuncOpenFlag').includes('3') && app.msMember !== null;

/** What is sold can wait too, where the shop has deposits on offer. */
export const offersDeposit = (): boolean => app.memuDeposit === 'true' && mayDeposit();

/** Units of the goods that the customer has already picked up of the pre-sale order now completed. */
export const pickedUnits = ({ preSalesOrder }: Sale, goodsId: string): number =>
  preSalesOrder?.goodsPickedList?.find((goods) => goods.goodsId === goodsId)?.pickNumber ?? 0;

/** Of an order that was fetched in part only single goods can stay. Null: all of it may. */
export const wholeDepositRefusal = ({ preSalesOrder }: Sale): string | null =>
  (preSalesOrder?.pickNumberSum ?? 0) > 0 ? '部分商品已经提货，无法进行整单寄存，请选择单品寄存。' : null;

export const unitsInCart = (lines: readonly SalesGoodsLine[], goodsId: string): number =>
  lines.reduce((units, line) => units + (line.goodsId === goodsId ? line.salesNumber : 0), 0);

/** All units that the customer doesn't have yet may stay. */
export const mostToLeave = ({
  salesNumber,
  pickNumber = 0,
}: Pick<DepositDetail, 'salesNumber' | 'pickNumber'>): number => Math.max(salesNumber - pickNumber, 0);

/** What the shop can't hand over has to stay. */
const leastToLeave = (deposit: DepositDetail): number => {
  const { quantity = 0 } = deposit;
  const most = mostToLeave(deposit);
  return isShort({ ...deposit, quantity }, most) ? unitsShort(most, quantity) : 0;
};

/** The deposits brought in step with the cart: none without its goods, none beyond the units to hand over. */
export function depositsForCart(sale: Sale): DepositDetail[] {
  return sale.handOver.depositList.flatMap((deposit) => {
    const salesNumber = unitsInCart(sale.salesGoodsList, deposit.goodsId);
    const pickNumber = pickedUnits(sale, deposit.goodsId);
    const depositNumber = Math.min(deposit.depositNumber, mostToLeave({ salesNumber, pickNumber }));
    return depositNumber > 0 ? [{ ...deposit, salesNumber, pickNumber, depositNumber }] : [];
  });
}

/** The stock that goods without stock control are shown with. */
const UNCOUNTED = 99;

/** The goods of the line with what the cart holds of them, and the units that stay by now. */
export function depositOf(sale: Sale, line: SalesGoodsLine): DepositDetail {
  const { goodsId, barCode, goodsName, kindCode, kindId, dealPrice, manageMode = 1 } = line;
  const salesNumber = unitsInCart(sale.salesGoodsList, goodsId);
  const pickNumber = pickedUnits(sale, goodsId);
  const known = sale.handOver.depositList.find((deposit) => deposit.goodsId === goodsId);
  return {
    goodsId,
    barCode,
    barcode: barCode,
    goodsName,
    kindCode,
    kindId,
    dealPrice,
    manageMode,
    quantity: isStockFree(line) ? UNCOUNTED : line.quantity,
    salesNumber,
    pickNumber,
    depositNumber: Math.min(known?.depositNumber ?? 0, mostToLeave({ salesNumber, pickNumber })),
  };
}

/** The list with this deposit, in the place that its goods had. Without units nothing of them stays. */
export function withDeposit(deposits: readonly DepositDetail[], deposit: DepositDetail): DepositDetail[] {
  const place = deposits.findIndex(({ goodsId }) => goodsId === deposit.goodsId);
  const list = place < 0 ? [...deposits, deposit] : deposits.with(place, deposit);
  return list.filter(({ depositNumber }) => depositNumber > 0);
}

/** All that stays, as the cart and the stock are now. */
export const currentDeposits = (sale: Sale): DepositDetail[] =>
  sale.handOver.depositList.flatMap(({ goodsId }) => {
    const line = sale.salesGoodsList.findLast((each) => each.goodsId === goodsId);
    return line ? [depositOf(sale, line)] : [];
  });

/** The first row of which more has to stay, and why. */
export function depositFaultAt(deposits: readonly DepositDetail[]): { row: number; text: string } | null {
  const row = deposits.findIndex((deposit) => deposit.depositNumber < leastToLeave(deposit));
  return row < 0 ? null : { row, text: `第${row + 1}行商品不满足寄存数量小于销售数量-库存数量` };
}
