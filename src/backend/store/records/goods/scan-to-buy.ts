/** Baskets that customers scanned themselves: open until a till reports them as paid. */
import dayjs from 'dayjs';
import type { ScanToBuyOrder, ScanToBuyOrderLine } from '@/backend/contract/goods-base-utils';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { SHOP, SHOPS } from '../../example-shop/address';

/**
 * The age of a basket is stored in days, not as a date; dateOf turns it into one.
 */
interface OrderRow {
  id: string;
  memberId: string;
  shopId: string;
  daysAgo: number;
  settled: number;
}

/**
 * Counted back from now, so a basket with daysAgo 2 is two days old whenever it is read, at the
 * present time of day.
 */
const dateOf = ({ daysAgo }: Pick<OrderRow, 'daysAgo'>) =>
  dayjs().subtract(daysAgo, 'day').format('YYYY-MM-DD HH:mm:ss');

/**
 * An unknown order is refused, while a settled one gives no lines, so that its goods don't get
 * into a cart again.
 */
export function orderLines(db: Db, orderId: string): ScanToBuyOrderLine[] {
  const order = first<OrderRow>(db, 'select * from scanToBuyOrder where id = ?', orderId);
  if (!order) throw new Refusal('没有该扫码购订单');
  if (order.settled) return [];
  const { id: salesId, memberId, shopId: salesdepartId } = order;
  const ofOrder = { salesId, memberId, salesdepartId, salesDate: dateOf(order) };
  // The left join keeps lines without a guide, whose number and name become empty texts. A null
  // dealPrice means the goods have no special price: disPrice and dealPrice are then undefined. A
  // dealPrice of 0 is a price and sets disPrice to true.
  return all<ScanToBuyOrderLine & { dealPrice: number | null }>(
    db,
    `select goodsId, barCode as goodsBarCode, units as salesNumber, dealPrice, guideId,
       coalesce(operator.no, '') as guideNo, coalesce(operator.name, '') as guideName
     from scanToBuyGoods join goods on goods.id = goodsId left join operator on operator.id = guideId
     where orderId = ? order by scanToBuyGoods.rowid`,
    orderId,
  ).map(({ dealPrice, ...line }) => ({
    ...line,
    ...ofOrder,
    disPrice: dealPrice !== null || undefined,
    dealPrice: dealPrice ?? undefined,
  }));
}

/** The newest first. */
export const openOrders = (db: Db, memberId: string, ofOtherShops: boolean): ScanToBuyOrder[] =>
  all<ScanToBuyOrder & Pick<OrderRow, 'shopId' | 'daysAgo'>>(
    db,
    `select scanToBuyOrder.id, shopId, daysAgo, sum(units) as totalNumber,
       sum(units * coalesce(dealPrice, salesPrice)) as realPay
     from scanToBuyOrder
     join scanToBuyGoods on orderId = scanToBuyOrder.id
     join goods on goods.id = goodsId
     where memberId = ? and settled = 0 and (shopId <> ?) = ?
     group by scanToBuyOrder.id order by daysAgo, scanToBuyOrder.id`,
    memberId,
    SHOP.officeId,
    ofOtherShops ? 1 : 0,
  ).map(({ shopId, daysAgo, ...order }) => ({
    ...order,
    salesDate: dateOf({ daysAgo }),
    shopName: SHOPS.find(({ id }) => id === shopId)?.name,
  }));

/**
 * Settling an order again changes nothing more, and an id without an order is passed over. From
 * then on orderLines gives no lines for it and openOrders leaves it out.
 */
export function settleOrders(db: Db, ids: string[]): void {
  for (const id of ids) change(db, 'update scanToBuyOrder set settled = 1 where id = ?', id);
}
