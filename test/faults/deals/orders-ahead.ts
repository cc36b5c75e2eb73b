/*
 * Builds the deals on orders placed ahead: turning them into sales, alone or in a batch, fetching
 * their goods and paying them back. `open` lists the orders, takes the stored one, and gives null
 * where its state or its fetched units show that the step was taken. `issued` and `fetched` each
 * make two deals that differ in method and order. Some orders serve several deals, so what one
 * deal books can close another in the same shop.
 */
import { reactive } from 'vue';
import type { HandedOutLine } from '@/backend/contract/pre-sales-order';
import type { Db } from '@/backend/store/sqlite.mjs';
import { type PreSaleModel, preSaleModels } from '@/services/goods/pre-sale-models';
import { issueAll, newBatchRun } from '@/view/pre-sales/batch-run';
import { issue, newIssue, newStay } from '@/view/pre-sales/issue';
import { stateOf } from '@/view/pre-sales/order-actions';
import { newFilter, orderRecords } from '@/view/pre-sales/order-records';
import { refundOrder } from '@/view/pre-sales/order-refund';
import { fetching, newPickUp } from '@/view/pre-sales/pick-up';
import { handOutOnce } from '@/view/pre-sales/sent-hand-out';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { orderInList } from '../ordered-ahead';
import type { Deal } from './deal';

const { pre_activity: activity, pre_goods: goods } = preSaleModels;

/** The example shop's orders come into the books with the first list. */
function open(id: string) {
  orderRecords(activity, newFilter()).query(newFilter());
  return orderInList(id);
}

const end = async (run: Promise<boolean>) => ((await run) ? 'done' : '');

/**
 * Takes the two order ids first and the database later, so that the result fits `booked`. The
 * order's id is looked for inside the JSON of the sale.
 */
const sales =
  (one: string, other: string) =>
  (db: Db): [number, number] => {
    const query = db.prepare(`select count(*) from sale where json_extract(infoJson, '$.issuedFrom') = ?`);
    return [query.pluck().get(one) as number, query.pluck().get(other) as number];
  };

/** Two orders become sales. One unit of TQX0003 stays in the shop. */
const issued = (method: string, one: string, other: string): Deal => ({
  once: handOutOnce.pre_activity,
  method,
  records: 'queryPreSalesOrderDetailBySalesNo',
  open(_, which) {
    const id = which === 'this' ? one : other;
    const stored = open(id);
    if (stateOf(stored.order) !== 'ordered') return null;
    // The order decides this, not `which`: TQX0003 is issued with one unit of its second line left
    // behind, TQX0001 without. Each of the two deals thus has one order of either sort.
    const stays = id === 'TQX0003';
    const state = reactive((stays ? newStay : newIssue)(activity, stored));
    if (stays) state.lines[1]!.depositingNumber = 1;
    return () => end(issue(state));
  },
  booked: sales(one, other),
});

/** `this` fetches one unit of an order, `other` two. */
const fetched = (method: string, model: PreSaleModel, id: string): Deal => ({
  once: handOutOnce[model.activityType],
  method,
  records: 'queryPreSalesOrderPickList',
  open(_, which) {
    const stored = open(id);
    const units = which === 'this' ? 1 : 2;
    // An order that was never fetched from may lack the number, hence 0. After 1 unit `this` gives
    // null, while `other` can still fetch its 2, which makes 3.
    const { pickNumber = 0 } = stored.lines[0]!;
    // The customer has these units already, or all three.
    if (pickNumber === units || pickNumber === 3) return null;
    const state = reactive(newPickUp(model, stored));
    state.lines[0]!.pickingNumber = units;
    return () => end(fetching(model).run(state));
  },
  booked(db) {
    const made = db.prepare('select linesJson from preSalesPick where orderId = ?').pluck().all(id);
    // Each pick is stored as JSON text, and its first line alone is read, the one whose number
    // `open` sets.
    const units = (made as string[]).map((lines) => (JSON.parse(lines) as HandedOutLine[])[0]!.pickingNumber);
    return [units.filter((each) => each === 1).length, units.filter((each) => each === 2).length];
  },
});

export const deals: Record<string, Deal> = {
  'an order ahead that becomes a sale': issued('preActivitySettlementSales', 'TQX0001', 'TQX0003'),
  'an order ahead of which a part stays': issued('preActivitySalesOrDeposit', 'TQX0003', 'TQX0001'),
  'goods of an order ahead': fetched('submitPreSalesDepositPick', activity, 'TQX0001'),
  'goods that were paid in part': fetched('submitPreSalesOrderPick', goods, 'YSD0004'),
  'an order ahead among many': {
    once: handOutOnce.pre_activity,
    method: 'preActivityBatchSalesOrDeposit',
    records: 'queryPreSalesOrderDetailBySalesNo',
    open(_, which) {
      const { order } = open(which === 'this' ? 'TQP0001' : 'TQP0002');
      if (stateOf(order) !== 'ordered') return null;
      const run = newBatchRun(1);
      const slips = { isEnterPrinter: false, printNum: 0 };
      // What `issueAll` resolves to is passed over; the run's own counter must stand at 1, as the
      // batch holds one order.
      return () => end(issueAll(run, [order], slips).then(() => run.issued === 1));
    },
    booked: sales('TQP0001', 'TQP0002'),
  },
  'an order ahead that is paid back': {
    method: 'refundPreSalesOrder',
    open(_, which) {
      const stored = open(which === 'this' ? 'TQX0001' : 'TQX0003');
      if (stateOf(stored.order) === 'givenUp') return null;
      return async () => {
        // Belongs to a single press. `ended` may be called from `refundOrder` or from `settle`,
        // and the text stays empty if neither gets there.
        let told = '';
        const ended = () => {
          told = 'done';
        };
        // Opening the refund finishes what was sent before.
        await refundOrder(activity, stored, { ended, givenUp() {} });
        const refund = currentRefund();
        // If `refundOrder` has already reported the end, settling again would pay back a second
        // time.
        if (refund && told === '') await settle(refund);
        // Runs in either case, so that the next press doesn't find this refund still open.
        closeRefund();
        return told;
      };
    },
    booked(db) {
      const refunds = db.prepare('select count(*) from sale where returnOf = ?').pluck();
      return [refunds.get('TQX0001') as number, refunds.get('TQX0003') as number];
    },
  },
};
