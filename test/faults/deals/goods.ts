/*
 * Builds the deals over goods that stay in the shop for a customer: fetching them, putting them
 * back on sale and leaving some there. The two fetching deals share `fetchedOnce` and the same
 * deposit, reached by its slip or through the list over all deposits. They swap these two ways
 * between `this` and `other`, and `this` takes 2 units in both, so one count serves them.
 * Quantities are set on the screen's records while opening, and the press sends them.
 */
import type { Db } from '@/backend/store/sqlite.mjs';
import { sendOnce } from '@/services/sent-once';
import { openGoods } from '@/view/deposit/deposited-goods';
import { depositedOnce } from '@/view/deposit/deposited-once';
import { fetchedOnce } from '@/view/deposit/fetched-once';
import { pickUpGoods } from '@/view/deposit/goods-pick-up';
import { pickUpOrder } from '@/view/deposit/order-pick-up';
import { openOrders } from '@/view/deposit/order-records';
import { handOut, type PickUp } from '@/view/deposit/pick-up';
import { mostToLeave } from '@/view/deposit/quantities';
import { openSales } from '@/view/deposit/sale-records';
import { submitDeposit } from '@/view/deposit/submit-deposit';
import { unpreparedOnce } from '@/view/deposit/unprepared-once';
import { newRunState } from '@/view/pay/settle-run';
import type { Deal } from './deal';

const nothing = () => {};
const ended = async (press: Promise<boolean>) => ((await press) ? 'done' : 'read');

const count = (db: Db, sql: string) => db.prepare(`select count(*) ${sql}`).pluck().get() as number;

/**
 * Each press gets a new run state but works on the same `pickUp`.
 */
const pressed = (pickUp: PickUp) => () => ended(handOut(newRunState(), pickUp, nothing));

/**
 * Gives undefined where the slip shows no record. `bySlip` relies on there being one; the deal for
 * goods put aside turns it into null.
 */
function openOrder(slip: string) {
  const { records } = openOrders();
  records.show({ text: slip });
  return records.record.value?.detail;
}

/** Ordered in the online shop. */
const putAside = { this: 'JWS0001', other: 'JWS0005' };

/** Fetches goods of 高翔, who has two tins or more here. */
function bySlip(units: number) {
  const pick = openOrder('TH0019')!;
  pick.lines[0]!.pickInNumber = units;
  return pressed(pickUpOrder(pick, null, nothing));
}

function overAllDeposits(units: number) {
  const { records } = openGoods();
  records.show({ text: '13912345678' });
  const rows = records.rows.value;
  rows[0]!.pickInNumber = units;
  // The first question is answered with true and any later one with false, since `pop` on the
  // emptied array gives undefined.
  const looks = [true];
  return pressed(pickUpGoods(rows, null, async () => looks.pop() ?? false, nothing));
}

const fetched = (db: Db): [number, number] => {
  const of = (units: number) =>
    count(db, `from depositPick where finished and units = ${units} and lineId like 'JTH0019%'`);
  return [of(2), of(1)];
};

export const deals: Record<string, Deal> = {
  'goods fetched by their slip, or over all deposits': {
    once: fetchedOnce,
    method: 'Deposit2PickUp',
    records: 'queryDepositSalesDetailBySalesNO',
    open: (_, which) => (which === 'this' ? bySlip(2) : overAllDeposits(1)),
    booked: fetched,
  },
  'goods fetched over all deposits, or by their slip': {
    once: fetchedOnce,
    method: 'depositPickingUp',
    records: 'findDepositPickLog',
    open: (_, which) => (which === 'this' ? overAllDeposits(2) : bySlip(1)),
    booked: fetched,
  },
  'goods for sale again that were put aside': {
    once: unpreparedOnce,
    method: 'refundO2oSales',
    records: 'queryDepositSalesDetailBySalesNO',
    isDoneByWord: true,
    open(_, which) {
      const pick = openOrder(putAside[which]);
      return pick?.lines.length ? async () => (await sendOnce(unpreparedOnce, pick)).end : null;
    },
    booked(db) {
      // Done means here that no line is left, so a count of 0 becomes 1 and any other count 0.
      const isGone = (no: string) => Number(count(db, `from depositLine where depositNo = '${no}'`) === 0);
      return [isGone(putAside.this), isGone(putAside.other)];
    },
  },
  'goods left in the shop': {
    once: depositedOnce,
    method: 'goodsSalesDeposit',
    records: 'queryGoodsDepositDetailBySalesNo',
    open(_, which) {
      const { records } = openSales();
      records.show({ text: 'TH0027', thisTill: false });
      const draft = records.record.value!.detail;
      const units = which === 'this' ? 2 : 1;
      // A line must have room for the whole number, 2 or 1. Once none has, there is nothing to
      // press.
      const line = draft.lines.findLast((each) => mostToLeave(each) >= units);
      if (!line) return null;
      line.depositNumber = units;
      return () => ended(submitDeposit(newRunState(), draft, nothing, nothing));
    },
    booked(db) {
      // The units mark the deal again: a line of 2 is `this`, a line of 1 is `other`.
      const of = (units: number) =>
        count(db, `from depositLine where units = ${units} and depositNo like 'JTH0027%'`);
      return [of(2), of(1)];
    },
  },
};
