/** Goods that were ordered ahead: the customer has paid for them, whole or in part, and gets them with a later sale. */
import type { PickedGoods } from '@/backend/contract/pre-sales-order';
import { Refusal } from '../../answer';
import { all, change, type Db, first, insert } from '../../database';
import { memberById } from '../members/members';
import type { DocumentInfo, DocumentToSave } from '../sales/settlement';
import type { SaleRow } from '../sales/stored-documents';

/** An order, and the document with which all that was paid for it goes back. */
export const ORDER = 'preSales';
export const ORDER_REFUND = 'preSalesRefund';

export interface OrderRow extends SaleRow {
  tillCode: string;
  payMoney: number;
  levelId: string;
  soldBy: string;
  /** Its sale is paid. */
  isSold: number | null;
  refundedBy: string | null;
}

export function orderRow(db: Db, id: string): OrderRow {
  const row = first<OrderRow>(
    db,
    `select sale.*, payMoney, levelId, soldBy,
       (select completed from sale as sold where sold.salesNo = soldBy) as isSold,
       (select salesNo from sale as refund where refund.returnOf = id and refund.cancelled = 0) as refundedBy
     from preSalesOrder join sale on sale.salesNo = id where id = ?`,
    id,
  );
  if (!row) throw new Refusal('预售单不存在');
  return row;
}

/** Refused once the order was sold or paid back. */
export function openOrder(db: Db, id: string): OrderRow {
  const row = orderRow(db, id);
  if (row.refundedBy) throw new Refusal('该预售单已取消');
  if (row.isSold) throw new Refusal('该预售单已出单');
  return row;
}

/** The unpaid sale that the order has become; refused once it is paid. */
export const unpaidSaleOfOrder = (db: Db, id: string): string => openOrder(db, id).soldBy;

/** An order that may be paid in part says what was paid now. */
export const isPaidInPart = ({ payMoney }: DocumentInfo): boolean => payMoney !== undefined;

/** With its payment the document becomes an order. Change that went to the member's card isn't part of the advance. */
export function addOrder(db: Db, { salesNo, memberId }: Pick<SaleRow, 'salesNo' | 'memberId'>): void {
  const { payMoney } = first<{ payMoney: number }>(
    db,
    `select coalesce(sum(payMoney), 0) as payMoney from payLine where salesNo = ? and info1 <> 'recharge'`,
    salesNo,
  )!;
  const levelId = memberId ? String(memberById(db, memberId).levelId) : '';
  insert(db, 'preSalesOrder', { id: salesNo, payMoney, levelId });
}

/** An order becomes one sale. */
export function holdOrder(db: Db, salesNo: string, id: string): void {
  if (openOrder(db, id).soldBy) throw new Refusal('此预售单已生成销售单');
  change(db, 'update preSalesOrder set soldBy = ? where id = ?', salesNo, id);
}

export const freeOrder = (db: Db, salesNo: string): void => {
  change(db, `update preSalesOrder set soldBy = '' where soldBy = ?`, salesNo);
};

/** Units that were fetched of an order, by line or by goods. */
export function pickedUnits(db: Db, orderId: string, by: 'id' | 'goodsId'): Map<string, number> {
  const units = new Map<string, number>();
  const picks = all<{ linesJson: string }>(
    db,
    'select linesJson from preSalesPick where orderId = ?',
    orderId,
  );
  for (const line of picks.flatMap(({ linesJson }) => JSON.parse(linesJson) as PickedGoods[]))
    units.set(line[by], (units.get(line[by]) ?? 0) + line.pickingNumber);
  return units;
}

/** A sale that completes an order counts what the store knows to be paid and fetched, whatever the till has sent. */
export function withOrder(db: Db, document: DocumentToSave): DocumentToSave {
  const sent = document.info.preSalesOrder;
  if (!sent?.id) return document;
  const { payMoney } = orderRow(db, sent.id);
  const { returnChange = 0 } = document.info;
  return {
    ...document,
    info: {
      ...document.info,
      preSalesOrder: { ...sent, payMoney },
      returnChange: returnChange + (sent.payMoney ?? 0) - payMoney,
    },
    goodsOut: [
      ...document.goodsOut,
      ...[...pickedUnits(db, sent.id, 'goodsId')].map(([goodsId, units]) => ({ goodsId, units: -units })),
    ],
  };
}
