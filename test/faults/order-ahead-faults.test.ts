/**
 * What was ordered ahead is paid after all, becomes a sale, is fetched part by part, and is paid back, while the till,
 * the store and the payment provider fail: no unit and no yuan goes twice, and no refund stays open unseen.
 */
import { test, vi } from 'vitest';
import { reactive } from 'vue';
import { book, scan } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { host } from '@/core/host';
import { readUnanswered } from '@/services/sent-once';
import type { HandOut } from '@/view/pre-sales/hand-out';
import { issue, newStay } from '@/view/pre-sales/issue';
import { stateOf } from '@/view/pre-sales/order-actions';
import { unitsOfAll } from '@/view/pre-sales/order-figures';
import { finishOrderRefund, refundOrder } from '@/view/pre-sales/order-refund';
import { fetching, newPickUp } from '@/view/pre-sales/pick-up';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { posRefundAttempts } from '@/view/refund/refund-holder';
import { earlyAccess, ORDERED, orderAhead, orderInList, TISSUES } from './ordered-ahead';
import { orderAheadLeftUnpaid } from './paid-then-saved';
import { compare, expectNothingTwice, onShelf, type Road, type Shop } from './pressed-on';
import { oneCustomer, payOnce } from './served-customer';
import { fromOutside, onlyDead } from './steps';

// Vitest lifts `vi.mock` above the imports, so the factory has to load `./steps` itself instead of
// using the import further up. `filesInSteps` receives the real module and gives what stands in
// its place.
vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

payOnce(orderAheadLeftUnpaid, oneCustomer);

/** One unit stays in the shop with the sale; one is fetched while the rest stays, then all. */
function fetchedInParts(shop: Shop): Road {
  // The cash order is made and the shelf counted before the first press, so `before` still
  // includes the units that the road will hand out.
  const id = orderAhead();
  const before = onShelf(shop, TISSUES);
  /** The dialog on screen. */
  let open: HandOut | null = null;
  // Decides from the stored order alone which step is due, so the road finds its place again after
  // any failure. No open units means that nothing is left to do.
  function begin(): HandOut | null {
    const stored = orderInList(id);
    const { fetched, open: left } = unitsOfAll(stored.lines);
    if (left === 0) return null;
    const isOrdered = stateOf(stored.order) === 'ordered';
    const state = reactive((isOrdered ? newStay : newPickUp)(earlyAccess, stored));
    const [line] = state.lines;
    // In the first dialog one unit is marked to stay. In the later ones `fetched` decides: at 0
    // one unit is picked up and the rest stays; with 1 fetched and 3 open, `pickingNumber` is 3
    // and nothing stays.
    if (isOrdered) line!.depositingNumber = 1;
    else Object.assign(line!, { pickingNumber: fetched === 0 ? 1 : left });
    state.restStays = !isOrdered && fetched === 0;
    return state;
  }
  return {
    press() {
      // A dialog that is still open is used again. A press after a failure therefore repeats the
      // same hand-out instead of starting another from a fresh reading of the order.
      open ??= fromOutside(begin);
      if (!open) return false;
      const run = open.kind === 'pickUp' ? fetching(earlyAccess).run(open) : issue(open);
      // The dialog is let go only when the run reports success. After a falsy result or a
      // rejection `open` keeps its state for the next press.
      run.then((done) => {
        if (done) open = null;
      }, onlyDead);
      return true;
    },
    // The dialog lives in memory, so a new start drops it, and the next press builds one from what
    // the store holds.
    startAnew() {
      open = null;
      readUnanswered();
    },
    disagreements() {
      const sales = shop.read((db) =>
        db
          .prepare('select salesNo from sale where json_extract(infoJson, ?) = ?')
          .pluck()
          .all('$.issuedFrom', id),
      ) as string[];
      // SQL gives null, not 0, for a sum over no rows. A 0 here therefore needs deposit lines for
      // the sale whose units have come down to nothing.
      const waiting = shop.read((db) =>
        db
          .prepare('select sum(units) from depositLine join deposit using (depositNo) where documentNo = ?')
          .pluck()
          .get(sales[0]),
      );
      const { fetched } = unitsOfAll(orderInList(id).lines);
      return compare(
        [sales.length, fetched, before - onShelf(shop, TISSUES), waiting],
        [1, ORDERED, ORDERED, 0],
      );
    },
  };
}

/** `code`: with which a phone had paid; empty for cash. */
const paidBack =
  (code: string) =>
  (shop: Shop): Road => {
    const id = orderAhead(code ? 'wxpay' : 'cash');
    if (code) {
      const [payId = ''] = shop.read((db) =>
        db.prepare('select payId from payLine where salesNo = ?').pluck().all(id),
      ) as string[];
      // The payment is made at the provider and its trade number booked in the store directly,
      // without a pay dialog: this road tests the paying back, not the paying.
      answerTo(book(id, scan({ salesNo: id, paySeqWay: { [payId]: 'wxpay' } }, code).pay().trxid));
    }
    const refunds = () =>
      shop.read((db) => db.prepare('select completed from sale where returnOf = ?').pluck().all(id));
    // A file that isn't there counts as an empty list; any text other than `[]` means that a
    // refund is still open.
    const isOpen = () => fromOutside(() => host().readConfigFile(posRefundAttempts) ?? '[]') !== '[]';
    return {
      press() {
        // An open refund goes first. It is settled only while it accepts input, and the press
        // counts as work either way, so the road goes on.
        const open = currentRefund();
        if (open) {
          if (open.state.isEnterAccount) settle(open).catch(onlyDead);
          return true;
        }
        // A completed refund in the store isn't enough to stop: the attempt must be gone from the
        // disk too.
        if (refunds().includes(1) && !isOpen()) return false;
        const stored = orderInList(id);
        // An order that already stands as given up has its refund finished; starting with
        // `refundOrder` is for the other states.
        const finish = stateOf(stored.order) === 'givenUp' ? finishOrderRefund : refundOrder;
        finish(earlyAccess, stored, { ended() {}, givenUp() {} }).catch(onlyDead);
        return true;
      },
      startAnew: closeRefund,
      disagreements() {
        // Four packs at 19900 make 79600, which is 7.96 yuan, and `tradeRefund` counts it as 796.
        // A second row or another state disagrees, and so does any row at all for cash.
        const money = shop.read((db) => db.prepare('select amount, state from tradeRefund').all());
        return compare(
          [refunds(), money, isOpen()],
          [[1], code ? [{ amount: 796, state: 'done' }] : [], false],
        );
      },
    };
  };

test('an order becomes one sale, and its goods are fetched once, wherever they stay meanwhile', () =>
  expectNothingTwice(fetchedInParts));

test.each([
  ['in cash', ''],
  ['over the phone that had paid', '130000000000000000'],
  ['over a phone whose refund stays open at first', '130000000000000094'],
])('an order is paid back once, %s', (_, code) => expectNothingTwice(paidBack(code)));
