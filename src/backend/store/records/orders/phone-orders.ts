/** Orders by phone. Nothing moves before their customers fetch them, unless a phone has paid at once. */
import type {
  O2oOrderDetail,
  O2oOrderLine,
  O2oRefund,
  O2oSalesOrder,
} from '@/backend/contract/outside-orders';
import type { SettlementResult } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { type Db, first } from '../../database';
import { SHOP } from '../../example-shop/address';
import { FEN } from '../../money';
import { allUnits } from '../goods/goods-settlement';
import { packageGifts } from '../goods/packages';
import { waysOfPaying } from '../payments/pay-lines';
import { refund } from '../payments/payment-provider';
import { checkUnits } from '../returns/return-checks';
import { payLinesForReturn, worthOf } from '../returns/return-payments';
import { returnableSale, soldLinesLeft, soldRow, unitsBack } from '../returns/returned-sales';
import { bookOnlineRefund, completeWhenPaidBack, insertReturn } from '../returns/returns';
import { dropHeldSale } from '../sales/held-sales';
import { RETURN } from '../sales/sales-records';
import { addPayLines, cancelDocument, type DocumentToSave, saveDocument } from '../sales/settlement';
import { payLinesOf, type SaleRow } from '../sales/stored-documents';
import { personById } from '../shop/operators';
import type { Shop } from '../shop/shop';
import {
  addOrder,
  answerOnce,
  findOrder,
  headerOf,
  type OutsideOrder,
  orderOf,
  ordersOf,
  saveOrder,
  searched,
} from './outside-orders';

/** An order's number begins with these letters; a sale's has none. */
const ORDER = 'DX';
const CANCELLED = '3';

/**
 * Counts the phone orders: none yet gives DX0001, and after 9999 the number simply grows to
 * DX10000. Numbers stay unique only while no phone order is deleted and the order is added in the
 * same transaction.
 */
function nextOrderNo(db: Db): string {
  const { orders } = first<{ orders: number }>(
    db,
    `select count(*) as orders from outsideOrder where origin = 'phone'`,
  )!;
  return ORDER + String(orders + 1).padStart(4, '0');
}

/** The sale that settles an order, unless that sale was given up: then the order waits again. */
const saleOf = (db: Db, { externalSaleNo }: OutsideOrder): SaleRow | undefined =>
  externalSaleNo
    ? first<SaleRow>(db, 'select * from sale where salesNo = ? and cancelled = 0', externalSaleNo)
    : undefined;

/** `lines`: as a till sends them. */
export const addPhoneOrder = (
  db: Db,
  { info, lines }: Pick<DocumentToSave, 'info' | 'lines'>,
  salesNo = nextOrderNo(db),
  salesDate = dateTimeText(),
): string => {
  const { memberId = '', salesDepartId, guideId, remarks, realPay } = info;
  // Ids count from 1 in the order the till sent the lines, such as DX0001-1 and DX0001-2.
  const named = (lines as O2oOrderLine[]).map((line, place) => ({ ...line, id: `${salesNo}-${place + 1}` }));
  addOrder(db, {
    salesNo,
    origin: 'phone',
    memberId,
    salesDate,
    lines: named,
    shopId: salesDepartId || SHOP.officeId,
    info: { guideId, remarks, realPay, receivedMoney: realPay },
  });
  return salesNo;
};

/** A phone pays at once, and the order has its sale; any other way is only what the customer intends. */
export function takeOrder(shop: Shop, document: DocumentToSave): SettlementResult {
  const { db } = shop;
  return db
    .transaction(() => {
      // Only the number of the order is kept as the answer, so a resend finds the same order. The
      // transaction inside nests within this one.
      const salesNo = answerOnce(db, document.requestId, () => addPhoneOrder(db, document));
      const order = orderOf(db, 'phone', 'salesNo', salesNo);
      const earlier = saleOf(db, order);
      // A sale that is already completed goes through `saveDocument` again whatever way the resend
      // names, and is never cancelled below.
      if (earlier?.completed || paysOnline(db, document)) {
        const sale = saveDocument(shop, { ...document, goodsOut: allUnits(order.lines) });
        // Links the sale to the order, which is what `saleOf` goes by. The status stays as it was:
        // the goods are paid for but not yet fetched.
        saveOrder(db, { ...order, externalSaleNo: sale.salesNo });
        return sale;
      }
      // The customer no longer pays by phone. Once cancelled, the unfinished sale is passed over
      // by `saleOf`, and the order waits again.
      if (earlier) cancelDocument(db, earlier.salesNo);
      if (document.heldSaleId) dropHeldSale(db, document.heldSaleId);
      return { salesNo, salesDate: order.salesDate, paySeqWay: {}, isSendTicket: 'N' };
    })
    .immediate();
}

/**
 * One online part of a combined payment is enough, provided that its amount is above zero.
 */
const paysOnline = (db: Db, { payWay, combinationPay, info }: DocumentToSave): boolean =>
  waysOfPaying({ payWay, combinationPay, due: info.realPay }).some(
    ({ payWay: way, payMoney }) =>
      payMoney > 0 &&
      first(
        db,
        `select itemKey from parameter where groupName = 'qom-shop.pay.type' and itemKey = ?
           and json_extract(moreJson, '$.ext1') = 'online'`,
        way,
      ) !== undefined,
  );

/** The customer pays for his order, and takes it along. */
export function fetchOrder(shop: Shop, document: DocumentToSave): SettlementResult {
  const { db } = shop;
  return db
    .transaction(() => {
      // The document must carry the number of the order in `info.salesNo`; without one no order is
      // found and the request is refused.
      const order = orderOf(db, 'phone', 'salesNo', document.info.salesNo ?? '');
      const lines = order.lines as unknown as Parameters<typeof packageGifts>[1];
      const sale = saveDocument(shop, {
        ...document,
        goodsOut: allUnits(order.lines),
        relations: { promotions: JSON.stringify(packageGifts(db, lines).combinationPackageRelations) },
        // A sale that was given up doesn't stand in the way, since `saleOf` skips cancelled ones;
        // one still being paid does.
        check() {
          if (order.salesStatus === CANCELLED) throw new Refusal('该订单已取消');
          if (saleOf(db, order)) throw new Refusal('该订单已有取货销售单，请在销售记录中处理');
        },
      });
      // Set even when the sale isn't paid yet. `listed` shows '0' until it is, and again if the
      // sale is cancelled, so the stored status needs no reset.
      saveOrder(db, { ...order, externalSaleNo: sale.salesNo, salesStatus: '1' });
      return sale;
    })
    .immediate();
}

/** Until its sale is paid the order isn't fetched. */
function listed(db: Db, order: OutsideOrder): O2oSalesOrder {
  const sale = saleOf(db, order);
  // Without a sale these stay empty and the order's own amounts are shown; with one, its amounts
  // replace them.
  const { realPay, receivedMoney = realPay, gainsLoss = 0 } = JSON.parse(sale?.infoJson ?? '{}');
  const isFetched = order.salesStatus === '1' && sale?.completed === 1;
  const guide = personById(db, order.info.guideId ?? '');
  return {
    ...headerOf(db, order),
    guideNo: guide?.no,
    guideName: guide?.name,
    externalSaleNo: sale?.salesNo ?? '',
    salesStatus: order.salesStatus === CANCELLED ? CANCELLED : isFetched ? '1' : '0',
    ...(sale && { realPay, receivedMoney, gainsLoss }),
  };
}

export const phoneOrders = (db: Db, shopId: string, search: Parameters<typeof searched>[1]) =>
  searched(
    ordersOf(db, 'phone')
      .filter((order) => order.shopId === shopId)
      .map((order) => listed(db, order)),
    search,
  );

export function phoneOrder(db: Db, salesNo: string): O2oOrderDetail {
  const order = orderOf(db, 'phone', 'salesNo', salesNo);
  const sale = saleOf(db, order);
  // Returned units come from the sale, not from the order's lines, and are matched by place. The
  // lines of the sale must therefore stand in the same order as those of the order.
  const back = sale ? unitsBack(db, soldRow(db, sale.salesNo)) : [];
  return {
    goodssales: listed(db, order),
    goodssalesDetail: order.lines.map((line, place) => ({ ...line, returnToltalNum: back[place] ?? 0 })),
  };
}

export function cancelOrder(db: Db, salesNo: string): void {
  const order = orderOf(db, 'phone', 'salesNo', salesNo);
  // A sale that was cancelled no longer prevents this.
  if (saleOf(db, order)) throw new Refusal('该订单已付款或正在收款，不能取消');
  saveOrder(db, { ...order, salesStatus: CANCELLED });
}

/** Hands over an order that a phone has paid for before. */
export function handOverPaid(db: Db, saleNo: string): void {
  // `saleNo` is the number of the sale, not of the order. Only the status changes here, as the
  // goods were already given to the sale in `takeOrder`.
  const order = findOrder(db, 'phone', 'externalSaleNo', saleNo);
  if (!order) throw new Refusal('订单不存在');
  if (!saleOf(db, order)?.completed) throw new Refusal('该订单尚未付款，不能取货');
  if (order.salesStatus === '1') throw new Refusal('该订单已取货，请勿重复取货');
  saveOrder(db, { ...order, salesStatus: '1' });
}

/** Units come back, and their money the way it came. */
export function refundPhoneOrder(
  shop: Shop,
  requestId: string,
  salesNo: string,
  sent: O2oOrderLine[],
): O2oRefund {
  const { db } = shop;
  const sale = saleOf(db, orderOf(db, 'phone', 'salesNo', salesNo));
  if (!sale) throw new Refusal('该订单尚未付款，请直接取消订单');
  const row = returnableSale(db, sale.salesNo, shop.tillCode);
  const sold = soldLinesLeft(db, row);
  // The place in `sent` picks the sold line, so the caller has to send all lines in their order,
  // including those with nothing to return. Filtering them out first would shift the places.
  const lines = sent.flatMap(({ salesReturnNo = 0 }, place) =>
    salesReturnNo > 0 ? [{ ...sold[place]!, salesReturnNo }] : [],
  );
  checkUnits(lines, sold);
  const worth = worthOf(sold, lines);
  // A return is stored with negative amounts: goods worth 500 give a `realPay` of -500.
  const header = { realPay: -worth, receivedMoney: -worth, duePay: -worth, discount: 0, gainsLoss: 0 };
  const pays = payLinesForReturn(db, row.salesNo, lines).filter(({ payMoney }) => payMoney > 0);
  const saved = insertReturn(
    shop,
    RETURN,
    { requestId, header: { ...header, salesNo: row.salesNo, memberId: row.memberId }, lines },
    sold,
  );
  addPayLines(
    db,
    saved.salesNo,
    pays.map(({ payWay, payName, payMoney, info4, exField3 }) => ({
      payWay,
      payName,
      payMoney: -payMoney,
      info1: '',
      info4,
      openCardOfficeName: '',
      ownMoney: -Number(exField3 ?? 0),
    })),
  );
  // Lines that are still unpaid after being added have to be refunded through the provider, one by
  // one.
  for (const line of payLinesOf(db, saved.salesNo).filter(({ paid }) => !paid)) {
    // The original pay line with the same way carries the ids of the payment to be refunded.
    const { info2: oldtrxid = '', id: payId = '' } = pays.find(({ payWay }) => payWay === line.payWay)!;
    // The stored amount is negative and the provider wants a positive one in fen: -30 * FEN
    // becomes 30.
    const trxamt = -line.payMoney / FEN;
    const { salesNo: no, salesDate } = saved;
    refund(db, {
      payWay: line.payWay,
      reqsn: no,
      salesRefundOrderNo: no,
      payId,
      salesDate,
      oldtrxid,
      trxamt,
    });
    // Booked only after the refund call has returned; if that throws, this line is not reached.
    bookOnlineRefund(db, no, oldtrxid);
  }
  completeWhenPaidBack(db, saved.salesNo);
  return { salesFlag: 'OK' };
}
