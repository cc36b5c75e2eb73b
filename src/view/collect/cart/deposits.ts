/** Single goods of the sale that stay in the shop. */
import type { DepositDetail, Sale, SalesGoodsLine } from '../sale-state';

/** Units of the goods that the customer has already picked up of the pre-sale order now completed. */
export const pickedUnits = ({ preSalesOrder }: Sale, goodsId: string): number =>
  preSalesOrder?.goodsPickedList?.find((goods) => goods.goodsId === goodsId)?.pickNumber ?? 0;

export const unitsInCart = (lines: readonly SalesGoodsLine[], goodsId: string): number =>
  lines.reduce((units, line) => units + (line.goodsId === goodsId ? line.salesNumber : 0), 0);

/** The deposits brought in step with the cart: none without its goods, none beyond the units to hand over. */
export function depositsForCart(sale: Sale): DepositDetail[] {
  return sale.handOver.depositList.flatMap((deposit) => {
    const salesNumber = unitsInCart(sale.salesGoodsList, deposit.goodsId);
    if (salesNumber === 0) return [];
    const pickNumber = pickedUnits(sale, deposit.goodsId);
    const depositNumber = Math.max(Math.min(deposit.depositNumber, salesNumber - pickNumber), 0);
    return [{ ...deposit, salesNumber, pickNumber, depositNumber }];
  });
}

/** The deposits with so many units of the goods left in the shop. */
export function withDeposit(
  deposits: readonly DepositDetail[],
  goods: SalesGoodsLine,
  salesNumber: number,
  depositNumber: number,
): DepositDetail[] {
  const others = deposits.filter((deposit) => deposit.goodsId !== goods.goodsId);
  if (depositNumber <= 0) return others;
  const { goodsId, barCode, goodsName, kindCode, quantity, manageMode = 1 } = goods;
  return [
    ...others,
    { goodsId, barCode, goodsName, kindCode, quantity, manageMode, salesNumber, depositNumber },
  ];
}
