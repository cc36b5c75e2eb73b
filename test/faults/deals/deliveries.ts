/*
 * Builds the deals in which sold goods go to a customer's home, or in which such a delivery is
 * changed or given up. The first three sell goods through `soldTo`, where the number of units
 * marks a sale as `this` or `other`, and `booked` looks for the same number in the stored lines.
 * The last two work on bills found by their slip numbers. What is sent waits for the press that
 * `open` returns. The freight deal also carries state from one press to the next: the open pay
 * dialog and `leaveFreight`.
 */
import { vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { GoodsTakeOut, SendHomeBill } from '@/backend/contract/take-out';
import type { Db } from '@/backend/store/sqlite.mjs';
import { APPLE, lineOf, sell } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { payBy } from '@/view/collect/checkout/checkout-fixture';
import { billOnce, deliveryOnce, saleDeliveryOnce } from '@/view/delivery/changed-once';
import type { Delivery } from '@/view/delivery/delivery';
import { withFreight } from '@/view/delivery/freight-quote';
import { billRecords, newBillFilter, type TakeOutBill } from '@/view/delivery-bills/bill-records';
import { cancelDelivery } from '@/view/delivery-bills/cancel-delivery';
import { convertedOnce } from '@/view/delivery-conversion/converted-once';
import { deliverableSales, newDeliverableFilter } from '@/view/delivery-conversion/deliverable-sales';
import type { BillHeader } from '@/view/delivery-conversion/freight-sales-info';
import { useConversion } from '@/view/delivery-conversion/use-conversion';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { newSaleDelivery, turnSale } from '@/view/sales-records/send-home';
import { changes, makeChange } from '@/view/send-home/delivery-actions';
import { deliveryRecords, newDeliveryFilter } from '@/view/send-home/delivery-records';
import { broughtTomorrow } from '../brought-home';
import type { Deal } from './deal';

// Reads find nothing and writes are dropped, so no screen picks up what another one stored here.
// The stub is set as the module loads, before a deal can be opened.
vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => {} });

const member = 'm80000002';
/**
 * The two numbers must differ, since nothing else tells the sales apart, neither on offer nor in
 * the books.
 */
const units = { this: 10, other: 11 };
/** A district to which delivery is free. */
const NEARBY = '330102';
const PRICE = 39800;
const search = { from: '' };

/** Sells the member two lots, and gives the sale of `which` while the shop still has its goods. */
function soldTo(which: 'this' | 'other'): GoodsSales[] {
  // This replaces the whole `mapDict`, so any other entry it had is gone afterwards.
  Object.assign(app, { mapDict: { logistics_mode: { shop: '门店配送' } } });
  // Both lots are sold whichever is asked for, and under the same request ids, 'this' and 'other',
  // at each call. Ten units at 39800 make a `realPay` of 398000.
  for (const [requestId, number] of Object.entries(units)) {
    const money = { realPay: number * PRICE, receivedMoney: number * PRICE };
    sell({ requestId, lines: [lineOf(APPLE, number, PRICE)], info: { ...money, memberId: member } });
  }
  const offered = deliverableSales(search).query(newDeliverableFilter()) as GoodsSales[];
  // A sale that is no longer on offer leaves an empty list, which the callers take as nothing left
  // to do.
  return offered.filter(({ salesNumber }) => salesNumber === units[which]);
}

/**
 * `where` goes into the statement as SQL text, while `values` are bound to its question marks in
 * their order.
 */
const count = (db: Db, where: string, ...values: string[]) =>
  db
    .prepare(`select count(*) from sale where ${where}`)
    .pluck()
    .get(...values) as number;

const endOf = async (press: Promise<unknown>) => ((await press) ? 'done' : 'read');

/**
 * The spreads make a new delivery and a new receiver, so the one on the screen keeps its district.
 */
const nearby = (delivery: Delivery) =>
  broughtTomorrow({ ...delivery, receiver: { ...delivery.receiver, district: NEARBY } }, '')!;

/** Leaves the freight payment that was begun. */
let leaveFreight = (): void => {};

export const deals: Record<string, Deal> = {
  'sales sent home for nothing': {
    once: convertedOnce,
    method: 'newTurnSendHomeBill',
    records: 'queryTakeOutList',
    parameters: { posShop: 'true' },
    open(_, which) {
      const sales = soldTo(which);
      if (sales.length === 0) return null;
      let isOver = false;
      // The conversion reports its end through this callback alone; what `submit` resolves to is
      // not looked at. `isOver` is therefore read after `submit` has settled.
      const work = useConversion(() => {
        isOver = true;
      });
      work.begin(sales, search);
      const { delivery, screen } = work.conversion.value!;
      work.take(withFreight(nearby(delivery), screen) as Delivery);
      return () => endOf(work.submit().then(() => isOver));
    },
    booked(db) {
      // The comma after the number closes it: 10 would otherwise match 100 as well.
      const of = (number: number) =>
        count(db, `kind = 'takeOut' and linesJson like ?`, `%"salesNumber":${number},%`);
      return [of(units.this), of(units.other)];
    },
  },
  'a freight for cash': {
    once: convertedOnce,
    method: 'settlementFreightSales',
    parameters: { posShop: 'true' },
    open(_, which) {
      const sales = soldTo(which);
      if (sales.length === 0) return null;
      // The whole conversion is set up inside the press, because a pay dialog from an earlier
      // press may still be open and has to be dealt with first.
      return async () => {
        const begun = currentPayDialog();
        // The dialog belongs to this deal if the first sale in its header has the same id. The
        // press then goes straight on to paying, without a second conversion.
        const isThis = (begun?.payable.header?.() as BillHeader | undefined)?.sales[0]?.id === sales[0]!.id;
        if (!isThis) {
          if (begun) leaveFreight();
          closePayDialog();
          let isOver = false;
          const work = useConversion(() => {
            isOver = true;
          });
          // Kept outside the press, so that a later one, even for the other lot, can leave this
          // conversion before it begins its own.
          leaveFreight = work.leave;
          work.begin(sales, search);
          const { delivery, screen } = work.conversion.value!;
          // This must not be `NEARBY`: without a freight to pay there would be no dialog to pay
          // in.
          const receiver = { ...delivery.receiver, district: '330106' };
          work.take(withFreight(broughtTomorrow({ ...delivery, receiver }, '')!, screen) as Delivery);
          await work.submit();
          // A freight that was paid before is found and finished.
          if (!currentPayDialog()) return isOver ? 'done' : 'open';
        }
        await payBy(currentPayDialog()!, 'cash');
        // A dialog that still stands after paying means that the payment isn't through.
        return currentPayDialog() ? 'open' : 'done';
      };
    },
    booked(db) {
      const of = (number: number) =>
        count(db, `kind = 'freight' and linesJson like ?`, `%"salesNumber":${number},%`);
      return [of(units.this), of(units.other)];
    },
  },
  'a sale sent home from its records': {
    once: saleDeliveryOnce,
    method: 'turnSendHomeBill',
    records: 'queryGoodsSalesDetailBySalesNo',
    isDoneByWord: true,
    parameters: { posShop: 'true' },
    open(_, which) {
      const [sale] = soldTo(which);
      if (!sale) return null;
      const call = [GOODS, 'queryGoodsSalesDetailBySalesNo'] as const;
      const detail = ask([...call, true, sale.salesNo, '', ''])!;
      const delivery = nearby(newSaleDelivery(detail) as Delivery);
      // `detail` and `delivery` are made once on opening, so a repeated press hands over the same
      // two objects.
      return async () => (await turnSale(detail, delivery, 'add')).end;
    },
    booked(db) {
      // The sale itself is in the table as soon as `soldTo` has run, so the flag is what shows
      // that it was sent home.
      const of = (number: number) =>
        count(db, `infoJson like '%"sendHomeFlag":true%' and linesJson like ?`, `%"salesNumber":${number},%`);
      return [of(units.this), of(units.other)];
    },
  },
  'a waybill numbered, or a note for the packers': {
    once: deliveryOnce,
    method: 'setLogisticsBill',
    records: 'querySendGoodsOrderInfoBySendDefId',
    isDoneByWord: true,
    open(_, which) {
      const bills = deliveryRecords.query({ ...newDeliveryFilter(), text: 'TQ0013' }) as SendHomeBill[];
      const bill = bills.find(({ deliveryMode }) => deliveryMode === 'logistics');
      // Both changes touch the same bill. The note can be written again and so gives no null,
      // whereas a bill that has its number offers no press.
      if (which === 'other') return () => endOf(makeChange(changes.remarks(bill!, '易碎')));
      return bill?.logisticsBill ? null : () => endOf(makeChange(changes.numberWaybill(bill!)));
    },
    // Each looks for a mark in the row of the same slip, so writing it there twice doesn't raise
    // the count.
    booked: (db) => [
      count(db, `salesNo = 'TQ0013' and infoJson like '%"logisticsBill":"KD%'`),
      count(db, `salesNo = 'TQ0013' and infoJson like '%易碎%'`),
    ],
  },
  'a delivery given up that has cost nothing': {
    once: billOnce,
    method: 'cancelGoodsTakeOut',
    records: 'queryTakeOutList',
    isDoneByWord: true,
    open(_, which) {
      const text = which === 'this' ? 'TQ0012' : 'TQ0011';
      const [bill] = billRecords.query({ ...newBillFilter(), text }) as GoodsTakeOut[];
      const detail = billRecords.detail(bill!) as TakeOutBill;
      // The status comes from the list, read afresh at each opening, so a bill that was given up
      // in the meantime gives null.
      return bill!.status === 'cancel' ? null : () => endOf(cancelDelivery(detail));
    },
    booked: (db) => [
      count(db, `salesNo = 'TQ0012' and cancelled = 1`),
      count(db, `salesNo = 'TQ0011' and cancelled = 1`),
    ],
  },
};
