/** An order is given up: its customer gets back all that he has paid, and brings back what he has fetched. */
import type { PreSalesRefundInfo } from '@/backend/contract/pre-sales-order';
import type { UsedGiftedCoupons } from '@/backend/contract/returns';
import type { SettlementResult } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';
import { takeOffDeposit } from '../deposits/deposit-lines';
import { unitsNotFetched } from '../deposits/deposits';
import { differ } from '../payments/pay-lines';
import { usedGifts } from '../promotions/member-tickets';
import { type MoneyBack, paidBack } from '../returns/money-back';
import { LARGEST_ROUNDING } from '../returns/return-checks';
import { completeWhenPaidBack } from '../returns/returns';
import { addPayLines, insertSale, moveGoods, resultOf } from '../sales/settlement';
import type { SaleRow } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { isPaidInPart, ORDER_REFUND, type OrderRow, orderRow } from './orders';
import { pickedInAll } from './pick-list';

/**
 * `header` is left out because `refundOrder` passes `refund` in its place.
 */
interface OrderRefund extends Omit<MoneyBack, 'header'> {
  requestId: string;
  refund: PreSalesRefundInfo;
}

function refundableOrder(db: Db, id: string): OrderRow {
  const order = orderRow(db, id);
  if (order.refundedBy) throw new Refusal('该预售单已取消');
  // Only orders with a `payMoney` in their info are stopped by a sale. One that was issued for an
  // activity can still be given up, which is why `refundOrder` also deals with the points and
  // deposits of `soldBy`.
  if (order.soldBy && isPaidInPart(JSON.parse(order.infoJson)))
    throw new Refusal(order.isSold ? '该预售单已出单，请退销售单' : '此预售单已生成销售单，请先取消');
  return order;
}

export function refundOrder(shop: Shop, sent: OrderRefund): SettlementResult {
  const { requestId, refund, payWay, combinationPay } = sent;
  const { db } = shop;
  return db
    .transaction(() => {
      // A request sent twice gets the result of the first. This must come before
      // `refundableOrder`, which would refuse the second because the order already has its refund.
      const known = first<SaleRow>(db, 'select * from sale where requestId = ?', requestId);
      if (known) return resultOf(db, known);
      const order = refundableOrder(db, refund.salesNo);
      const { salesNo: orderId, payMoney, soldBy, linesJson, relationsJson } = order;
      const lines = paidBack(db, { payWay, combinationPay, header: refund });
      // Money going back stands as negative amounts, so the sign is turned: lines of -60 and -40
      // give 100.
      const out = -lines.reduce((sum, { payMoney: money }) => sum + money, 0);
      // `receivedMoney` is negative too and must match the lines. The total may exceed what was
      // paid for the order only by less than `LARGEST_ROUNDING`.
      if (differ(out, -refund.receivedMoney) || out >= payMoney + LARGEST_ROUNDING)
        throw new Refusal('退款金额与已付金额不符');
      // Negative units are goods that come back: everything fetched, whether from the order or
      // from its sale's deposit. The member is taken from the stored order, whatever `refund`
      // says.
      const saved = insertSale(shop, {
        kind: ORDER_REFUND,
        requestId,
        info: { ...refund, memberId: order.memberId },
        lines: JSON.parse(linesJson),
        goodsOut: pickedInAll(db, orderId).map(({ goodsId, pickingNumber }) => ({
          goodsId,
          units: -pickingNumber,
        })),
        payWay,
        combinationPay,
        relations: { more: JSON.parse(relationsJson).more },
      });
      // An order that never became a sale finds no row here and has no points to take back.
      const { points = 0 } =
        first<{ points: number }>(db, 'select points from sale where salesNo = ?', soldBy) ?? {};
      // `returnOf` is what `orderRow` reads as `refundedBy`. From here on the order counts as
      // given up, until this document is cancelled.
      change(
        db,
        'update sale set returnOf = ?, points = ? where salesNo = ?',
        orderId,
        -points,
        saved.salesNo,
      );
      moveGoods(db, saved, 1);
      // Units still waiting were never handed out, so they leave the deposit instead of coming
      // back. Of 5 units with 2 fetched and 3 waiting, 2 come back through `goodsOut` and 3 are
      // taken off here.
      for (const [goodsId, units] of unitsNotFetched(db, soldBy)) takeOffDeposit(db, soldBy, goodsId, units);
      addPayLines(db, saved.salesNo, lines);
      // Called after `addPayLines`, when the money going back is on record.
      completeWhenPaidBack(db, saved.salesNo);
      return resultOf(db, saved);
    })
    .immediate();
}

/** Of the coupons that came with the order's sale. */
export function usedGiftsOf(db: Db, orderId: string): UsedGiftedCoupons | null {
  const { soldBy } = orderRow(db, orderId);
  const used = soldBy ? usedGifts(db, soldBy) : {};
  // Without a sale, or with no used coupon counted, the answer is null rather than an empty
  // summary.
  return used.ticketsNum ? used : null;
}
