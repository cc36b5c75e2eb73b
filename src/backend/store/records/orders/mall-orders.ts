/** Orders of the online mall: put aside, handed over or sent, and given back. Their money is the mall's. */
import type { PickedOnline } from '@/backend/contract/o2o-pre-sales-utils';
import type {
  O2oOrderDetail,
  O2oOrderLine,
  O2oRefund,
  O2oSalesOrder,
  PickStatus,
} from '@/backend/contract/outside-orders';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import type { Db } from '../../database';
import { sum } from '../../money';
import { depositLines, left, takeOffDeposit } from '../deposits/deposit-lines';
import { unprepare } from '../deposits/deposit-orders';
import { leaveInShop } from '../deposits/deposits';
import { pickUpDeposit } from '../deposits/pick-ups';
import { takeFromShelf } from '../goods/catalogue';
import {
  findOrder,
  headerOf,
  type OutsideOrder,
  openUnits,
  orderOf,
  ordersOf,
  saveOrder,
  searched,
} from './outside-orders';

/** What is put aside waits as a deposit, which can be handed out with others too. */
const waitingLines = (db: Db, { salesNo }: OutsideOrder) =>
  depositLines(db, { documentNo: salesNo }).filter((line) => line.units > 0);

/**
 * A stored '2' says only that goods were put aside. As they can be handed out as a deposit without
 * this order being touched, the deposit lines decide: nothing left gives '1', something picked
 * gives '3', otherwise it stays '2'. Two lines, one handed out and one untouched, make '3'. No
 * lines at all count as '1', since `every` holds for an empty list.
 */
function statusOf(db: Db, order: OutsideOrder): PickStatus {
  if (order.salesStatus !== '2') return order.salesStatus;
  const lines = waitingLines(db, order);
  if (lines.every((line) => left(line) === 0)) return '1';
  return lines.some(({ picked }) => picked > 0) ? '3' : '2';
}

const listed = (db: Db, order: OutsideOrder): O2oSalesOrder => ({
  ...headerOf(db, order),
  salesStatus: statusOf(db, order),
});

/**
 * An interface can't extend an indexed type directly; `Omit` with `never` drops nothing and makes
 * it extendable.
 */
interface Search extends Omit<Parameters<typeof searched>[1], never> {
  /** "0" fetched, "1" brought. */
  pickType: string;
  shopId: string;
  /** "1": those of other shops. */
  pickShopType: string;
}

/**
 * Orders are worked out by `listed` before `searched` sees them, so the status filter meets the
 * real status, not the stored one. An `isShopDeliver` other than 'N', even a missing one, counts
 * as brought.
 */
export const mallOrders = (db: Db, { pickType, shopId, pickShopType, ...search }: Search) =>
  searched(
    ordersOf(db, 'mall')
      .filter((order) => (order.shopId === shopId) === (pickShopType !== '1'))
      .map((order) => listed(db, order))
      .filter(({ isShopDeliver }) => !pickType || (isShopDeliver === 'N') === (pickType === '0')),
    search,
  );

/**
 * An unknown number and an order of another shop get the same refusal, because a missing order has
 * no `shopId` to match.
 */
export function mallOrder(db: Db, externalSaleNo: string, shopId: string): O2oOrderDetail {
  const order = findOrder(db, 'mall', 'externalSaleNo', externalSaleNo);
  if (order?.shopId !== shopId) throw new Refusal('本门店没有该取货据号的订单');
  const header = listed(db, order);
  const { salesStatus } = header;
  return { goodssales: header, goodssalesDetail: order.lines.map((line) => ({ ...line, salesStatus })) };
}

/** The goods go to the customer, or to whoever brings them to him. */
function handOver(db: Db, order: OutsideOrder, guideId: string): void {
  // Once the two refusals below are passed, an empty list means that the goods were never put
  // aside, and they leave straight from the shelf. A partly fetched order ('3') gets here too and
  // hands out just the rest.
  const waiting = waitingLines(db, order).filter((line) => left(line) > 0);
  if (statusOf(db, order) === '1') throw new Refusal('该订单已取货，请勿重复取货');
  if (sum(order.lines.map(openUnits)) === 0) throw new Refusal('该订单的商品已全部退货');
  if (waiting.length === 0) for (const line of order.lines) takeFromShelf(db, line.goodsId, openUnits(line));
  else {
    const { depositNo: salesNo, memberId } = waiting[0]!;
    const parts = waiting.map((line) => ({ id: line.id, pickInNumber: left(line) }));
    const pickUp = { salesNo, memberId, guideId, goodsSalesDetailSecurityList: null };
    pickUpDeposit(db, pickUp, parts);
  }
  // Changes the order in memory only; the caller has to save it.
  order.salesStatus = '1';
}

/** A pick-up bears the number of its order behind this letter. */
const PICK_UP = 'T';

/**
 * A sent status of '2' asks to put the goods aside; any other hands them over. Both ways end in
 * the same save, which writes the new status together with the details of the pick-up.
 */
export function submitOrder(db: Db, sent: O2oSalesOrder, guideId: string | null): PickedOnline {
  const order = orderOf(db, 'mall', 'salesNo', sent.salesNo);
  if (!guideId) throw new Refusal('请选择导购');
  if (sent.salesStatus === '2') {
    if (order.salesStatus !== '0') throw new Refusal('该订单已备货，请刷新后重试');
    // Returned units are left out: of 3 ordered with 1 returned, 2 are put aside, and a line
    // without open units is dropped.
    const goods = order.lines
      .map((line) => ({ goodsId: line.goodsId, units: openUnits(line), dealPrice: line.dealPrice }))
      .filter(({ units }) => units > 0);
    if (goods.length === 0) throw new Refusal('该订单的商品已全部退货');
    leaveInShop(db, { documentNo: order.salesNo, memberId: order.memberId, goods });
    order.salesStatus = '2';
  } else handOver(db, order, guideId);
  const { guideNo, guideName, pickGuideId, logisticsType, logisticsNo, logisticsName } = sent;
  const { deliveryType, selfDeliveryOperator, selfDeliveryOperatorInfo } = sent;
  // Fields that weren't sent are `undefined` here. They still overwrite what the order said
  // before, and vanish when its info is turned into JSON.
  const brought = {
    logisticsType,
    logisticsNo,
    logisticsName,
    deliveryType,
    selfDeliveryOperator,
    selfDeliveryOperatorInfo,
    deliveryTypeName: deliveryType ? { self: '自配送', logistics: '快递' }[deliveryType] : undefined,
  };
  const picked = { pickSalesNo: PICK_UP + order.salesNo, pickDate: dateTimeText() };
  Object.assign(order.info, { guideNo, guideName, pickGuideId, ...brought, ...picked });
  saveOrder(db, order);
  return {
    salesNo: picked.pickSalesNo,
    salesDate: picked.pickDate,
    logisticsType,
    logisticsNo,
    logisticsName,
    deliveryType,
    selfDeliveryOperator,
  };
}

/** Its customer fetches what was put aside for him. */
export const collectOrder = (db: Db, externalSaleNo: string, guideId: string | null): void =>
  db
    .transaction(() => {
      const order = orderOf(db, 'mall', 'externalSaleNo', externalSaleNo);
      // Only orders marked 'Inv' insist on a guide; for others an empty id is passed on.
      if (order.info.exField7 === 'Inv' && !guideId) throw new Refusal('请选择取货导购');
      handOver(db, order, guideId ?? '');
      order.info.pickDate = dateTimeText();
      saveOrder(db, order);
    })
    .immediate();

/** Goods that were only put aside are for sale again, and the order waits; otherwise units come back. */
export function refundOrder(db: Db, salesNo: string, sent: O2oOrderLine[]): O2oRefund {
  const order = orderOf(db, 'mall', 'salesNo', salesNo);
  const status = statusOf(db, order);
  // Nothing has been fetched yet, so the whole deposit is undone and `sent` is ignored: no unit
  // counts as returned by this call. `cancelStockUp` loads and saves its own copy of the order, so
  // the one held here must not be saved afterwards.
  if (status === '2') {
    cancelStockUp(db, waitingLines(db, order)[0]!.depositNo);
    return { salesFlag: 'READY' };
  }
  takeBackUnits(order.lines, sent, ({ goodsId }, units) => {
    // Read anew for each line sent, so a second line with the same goods sees what the first one
    // left.
    const waiting = sum(
      waitingLines(db, order)
        .filter((line) => line.goodsId === goodsId)
        .map(left),
    );
    // Units still waiting are used up first. If 2 wait and 4 come back, 2 go off the deposit and
    // the shelf gets -2 taken, which adds 2. With status '0' the goods never left the shelf, so
    // nothing moves there.
    const unfetched = Math.min(waiting, units);
    takeOffDeposit(db, salesNo, goodsId, unfetched);
    if (status !== '0') takeFromShelf(db, goodsId, unfetched - units);
  });
  order.info.refundStatus = '';
  saveOrder(db, order);
  return { salesFlag: 'OK' };
}

/** `back` moves the goods of a line. */
function takeBackUnits(
  lines: O2oOrderLine[],
  sent: O2oOrderLine[],
  back: (line: O2oOrderLine, units: number) => void,
): void {
  // An empty list is refused here as well.
  if (sent.every(({ salesReturnNo = 0 }) => salesReturnNo === 0)) throw new Refusal('请输入退货数量');
  for (const { id, salesReturnNo: units = 0 } of sent) {
    const line = lines.find((each) => each.id === id);
    if (!line || !(units >= 0 && units <= openUnits(line))) throw new Refusal('退货数量超过可退数量');
    if (units > 0) back(line, units);
    // Raised at once, so an id sent twice is checked against what remains: of 3 open units, 2 and
    // then 2 more is refused.
    line.returnToltalNum = (line.returnToltalNum ?? 0) + units;
  }
}

/** The order waits as if its goods had never been put aside. */
export function cancelStockUp(db: Db, depositNo: string): void {
  // Found before the deposit is undone, as its line names the order. A deposit that belongs to no
  // mall order is just undone.
  const line = depositLines(db).find((each) => each.depositNo === depositNo);
  if (!line) throw new Refusal('备货单不存在');
  unprepare(db, depositNo);
  const order = findOrder(db, 'mall', 'salesNo', line.documentNo);
  if (order) saveOrder(db, { ...order, salesStatus: '0' });
}

/**
 * The note is merged into the info, so fields it doesn't name stay as they were.
 */
export function noteOnOrder(db: Db, salesNo: string, note: Partial<O2oSalesOrder>): void {
  const order = orderOf(db, 'mall', 'salesNo', salesNo);
  Object.assign(order.info, note);
  saveOrder(db, order);
}
