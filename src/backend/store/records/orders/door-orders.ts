/** Goods that are paid when they come: with the driver's return the sale counts, and its money. */
import type { DeliveryPayLine, GoodsSalesDelivery } from '@/backend/contract/outside-orders';
import { Refusal, Reply } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first } from '../../database';
import { sum, YUAN } from '../../money';
import { waysOfPaying } from '../payments/pay-lines';
import { headerOf, type StoredRow, withPeople } from '../sales/sales-records';
import { addPayLines, completeWhenPaid } from '../sales/settlement';
import type { Shop } from '../shop/shop';

const SENDING = 'Sending';

interface Row {
  homeId: string;
  salesNo: string;
  deliveryStatus: string;
  paysJson: string;
}

/**
 * `begin` and `end` are compared as text with the date of the sale. The `~` sorts after digits, so
 * an `end` that is a bare day still takes in the moments of that day. An empty `end` sets no
 * bound.
 */
export function doorOrders(db: Db, begin: string, end: string, atMost: number): GoodsSalesDelivery[] {
  return all<Row & StoredRow>(
    db,
    `select sold.*, homeId, deliveryStatus from (${withPeople}) as sold join doorOrder using (salesNo)
     where salesDate >= ? and (? = '' or salesDate <= ? || '~') order by salesDate desc, homeId limit ?`,
    begin,
    end,
    end,
    atMost,
  ).map(({ homeId, deliveryStatus, ...row }) => ({ ...headerOf(row), homeId, deliveryStatus }));
}

function doorOrder(db: Db, homeId: string): Row {
  const row = first<Row>(db, 'select * from doorOrder where homeId = ?', homeId);
  if (!row) throw new Refusal('配送订单不存在');
  return row;
}

export const waysAtTheDoor = (db: Db, homeId: string): DeliveryPayLine[] =>
  JSON.parse(doorOrder(db, homeId).paysJson);

/**
 * The immediate transaction takes the write lock before the status is read, so two reports of one
 * delivery can't both find it `Sending`. A refusal or failure undoes all the steps together.
 */
export const paidAtTheDoor = (
  { db, tillCode, operatorId }: Shop,
  homeId: string,
  combinationPay: boolean,
  payWay: string,
) =>
  db
    .transaction(() => {
      const { salesNo, deliveryStatus } = doorOrder(db, homeId);
      if (deliveryStatus !== SENDING) throw new Refusal('配送状态已更新,请勿重新配送');
      const { infoJson } = first<StoredRow>(db, 'select infoJson from sale where salesNo = ?', salesNo)!;
      const info = JSON.parse(infoJson);
      // The adjustment counts for cash alone. With a `realPay` of 10030 and a `gainsLoss` of -30,
      // cash makes 10000 due; another way leaves 10030 due and stores a `gainsLoss` of 0.
      const gainsLoss = payWay === 'cash' ? (info.gainsLoss ?? 0) : 0;
      const due = info.realPay + gainsLoss;
      // The stored `realPay` now includes `gainsLoss`, so a second run would add it again; the
      // status check above rules that out.
      const settledJson = JSON.stringify({ ...info, realPay: due, receivedMoney: due, gainsLoss });
      const lines = waysOfPaying({ payWay, combinationPay, due }).filter(({ payMoney }) => payMoney !== 0);
      // The lines stored so far give way to what was really paid. Left in place, they would count
      // beside the new ones.
      change(db, 'delete from payLine where salesNo = ?', salesNo);
      addPayLines(db, salesNo, lines);
      // A phone has paid the driver.
      change(db, 'update payLine set paid = 1 where salesNo = ?', salesNo);
      // The date moves as well, so `doorOrders` lists the sale by the moment of the return from
      // now on.
      change(
        db,
        'update sale set tillCode = ?, cashierId = ?, salesDate = ?, infoJson = ? where salesNo = ?',
        tillCode,
        operatorId,
        dateTimeText(),
        settledJson,
        salesNo,
      );
      completeWhenPaid(db, salesNo);
      change(db, `update doorOrder set deliveryStatus = 'Done' where homeId = ?`, homeId);
      const money = sum(lines.map(({ payMoney }) => payMoney)) / YUAN;
      return new Reply(true, { info: `配送完成，已收款${money.toFixed(2)}元` });
    })
    .immediate();
