/**
 * Each line names the scan-to-buy orders that brought its units. Those that the cart still holds can't be added again,
 * and are settled with its payment.
 */
import { type Sale, type SalesGoodsLine, sellsGoods } from '../sale-state';

type OrderMarks = Pick<SalesGoodsLine, 'smgInfoStr' | 'smgInfoNumber'>;

interface OrderUnits {
  salesId: string;
  salesNumber: number;
}

/** In the order in which they were added; each stands on the line as "id_units,". */
export const ordersOn = ({ smgInfoStr = '' }: OrderMarks): OrderUnits[] =>
  smgInfoStr
    .split(',')
    .filter(Boolean)
    .map((entry) => {
      const mark = entry.lastIndexOf('_');
      return { salesId: entry.slice(0, mark), salesNumber: Number(entry.slice(mark + 1)) };
    });

/** The marks of the line with one more order; one that is there already counts once. */
export function withOrder(line: OrderMarks, order: Partial<OrderUnits> | undefined): OrderMarks {
  const { smgInfoStr = '', smgInfoNumber = 0 } = line;
  const units = Math.trunc(Number(order?.salesNumber ?? 0));
  if (!order?.salesId || !(units > 0)) return { smgInfoStr, smgInfoNumber };
  const entry = `${order.salesId}_${units}`;
  if (smgInfoStr.split(',').includes(entry)) return { smgInfoStr, smgInfoNumber };
  return { smgInfoStr: `${smgInfoStr}${entry},`, smgInfoNumber: Number(smgInfoNumber) + units };
}

/** When units have left the line, those of the orders added last are taken to be there still. */
function ordersLeftOn(line: SalesGoodsLine): string[] {
  const orders = ordersOn(line);
  if (Number(line.smgInfoNumber ?? 0) <= line.salesNumber) return orders.map(({ salesId }) => salesId);
  let units = line.salesNumber;
  return orders.toReversed().flatMap(({ salesId, salesNumber }) => {
    const isThere = units > 0;
    units -= salesNumber;
    return isThere ? [salesId] : [];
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

/** A sale of services or gift cards settles no orders: the goods wait meanwhile. */
export const soldOrders = (sale: Sale): string =>
  sellsGoods(sale) ? returnGoodsSalesListMiddleSmgId(sale.salesGoodsList) : '';
