/** Goods that have moved: as the cashier reads them, and as the store's records are compared with what was sent. */
export interface MovedGoods {
  goodsId: string;
  goodsName: string;
  units: number;
}

function summed(goods: readonly MovedGoods[]): MovedGoods[] {
  const sums = new Map<string, MovedGoods>();
  for (const each of goods) {
    const { units = 0 } = sums.get(each.goodsId) ?? {};
    sums.set(each.goodsId, { ...each, units: units + each.units });
  }
  return [...sums.values()].filter(({ units }) => units !== 0);
}

export const movedText = (goods: readonly MovedGoods[]): string =>
  summed(goods)
    .map(({ goodsName, units }) => `${goodsName}×${units}`)
    .join('、');

/** The same goods in the same numbers, however they are spread over lines. */
export function isSameMove(one: readonly MovedGoods[], other: readonly MovedGoods[]): boolean {
  const [left, right] = [summed(one), summed(other)];
  return (
    left.length === right.length &&
    left.every(({ goodsId, units }) => right.some((each) => each.goodsId === goodsId && each.units === units))
  );
}
