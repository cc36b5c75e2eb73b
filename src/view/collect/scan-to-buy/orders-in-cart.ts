/** Which scan-to-buy orders the cart still holds: they can't be added again, and are settled with its payment. */
import type { SalesGoodsLine } from '../sale-state';

interface OrderUnits {
  id: string;
  units: number;
}

/** A line names its orders as "id_units," in the order in which they were added. */
const ordersOn = ({ smgInfoStr = '' }: SalesGoodsLine): OrderUnits[] =>
  smgInfoStr
    .split(',')
    .filter(Boolean)
    .map((entry) => {
      const mark = entry.lastIndexOf('_');
      return { id: entry.slice(0, mark), units: Number(entry.slice(mark + 1)) };
    });

/** When units have left the line, those of the orders added last are taken to be there still. */
function ordersLeftOn(line: SalesGoodsLine): string[] {
  const orders = ordersOn(line);
  if (Number(line.smgInfoNumber ?? 0) <= line.salesNumber) return orders.map(({ id }) => id);
  let units = line.salesNumber;
  return orders.toReversed().flatMap((order) => {
    const isThere = units > 0;
    units -= order.units;
    return isThere ? [order.id] : [];
  });
}

export const ordersInCart = (lines: readonly SalesGoodsLine[]): string[] => [
  ...new Set(lines.flatMap(ordersLeftOn)),
];

/** As the store takes them: behind each id stands a comma. */
export const returnGoodsSalesListMiddleSmgId = (lines: readonly SalesGoodsLine[]): string =>
  ordersInCart(lines)
    .map((id) => `${id},`)
    .join('');
