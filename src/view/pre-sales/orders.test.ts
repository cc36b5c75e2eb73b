/*
 * Checks what the shop may do with a pre-sales order: how many goods its advance covers, which
 * actions it offers, and how paying, fetching, issuing and refunding end when a call fails. The
 * first tests hand plain objects to the functions for figures and actions. The others run against
 * an example shop, opened before each test and closed after it, with trouble brought in through
 * `shop.faults` or a replaced bridge. Where a flow asks the cashier something, it is started
 * without waiting, its boxes are answered, and only then is its promise awaited; awaiting it first
 * would hang the test.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { effectScope, reactive } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { answerTo } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import type { PrintData } from '@/printing/content/print-data';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import { unanswered } from '@/services/sent-once';
import { type Fault, openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { leaveSale } from '@/view/collect/kept-sale';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { endedInRecords, isLocked, sentDocuments } from '@/view/pay/sent-document';
import { findSlip } from '@/view/records/find-slip';
import { newRecordList } from '@/view/records/record-list';
import { closeRefund, currentRefund } from '@/view/refund/open-refund';
import type { ReadyRefund } from '@/view/refund/refund';
import { newSent, refundHolderOf } from '@/view/refund/refund-holder';
import { changeRefundPayType } from '@/view/refund/refund-inputs';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { finishText } from '@/view/submissions/finish-unanswered';
import { issueAll, newBatchRun } from './batch-run';
import { issue, newStay } from './issue';
import { openOrder } from './open-order';
import { orderActions, stateOf } from './order-actions';
import { advanceLeft, type CountedLine, isBeyondAdvance, unitsOfAll } from './order-figures';
import { loadOrder, newFilter, orderPlaces, orderRecords, type StoredOrder } from './order-records';
import { finishOrderRefund, refundOrder } from './order-refund';
import { printOrderAgain } from './order-slips';
import { fetching, newPickUp } from './pick-up';
import { releaseToCashier, unlessBeingSold } from './release';

/**
 * Filled by the mocked printer below and shared by all tests, so a test that reads it empties it
 * first with `slips.length = 0`. It must stay the same array, because the mock holds on to it.
 */
const slips: PrintData[] = [];
// Vitest moves this call above the imports. That works because `slips` is read only when something
// is printed, long after the constant has been set.
vi.mock('@/printing/print-entry', () => ({ printerPos: (slip: PrintData) => slips.push(slip) }));

const { pre_activity: activity, pre_goods: goods } = preSaleModels;

/**
 * Four units, cheaper by deal price than by list price, so that a test shows which of the two was
 * counted. Nothing is fetched unless `changes` says so.
 */
const line = (changes: Partial<CountedLine>): CountedLine => ({
  salesNumber: 4,
  dealPrice: 100000,
  salesPrice: 120000,
  ...changes,
});
/**
 * A negative price marks a line that takes money off and holds no goods; its one unit must not
 * show up in any count.
 */
const reduction = line({ salesNumber: 1, dealPrice: -50000 });
const nothing = line({ salesNumber: 0 });

// Half of the order is paid, 200000, which is two units at 100000. A fen is 100 here. A share of
// -200 over four units makes two of them dearer by 100, so -100 is left and still passes; -202
// leaves -101, which doesn't. One unit fetched before and two now cost 300000, hence -100000. By
// list prices two units cost 240000, hence -40000.
test.each<[string, CountedLine[], string, number | null, boolean]>([
  ['the advance covers what is fetched', [line({ pickingNumber: 2 })], '', 0, false],
  ['a fen too much is let through', [line({ pickingNumber: 2, shareMoney: -200 })], '', -100, false],
  ['more than a fen isn’t', [line({ pickingNumber: 2, shareMoney: -202 })], '', -101, true],
  ['what was fetched before counts', [line({ pickNumber: 1, pickingNumber: 2 })], '', -100000, true],
  ['the shop counts by list prices', [line({ pickingNumber: 2 })], 'salesPrice', -40000, true],
  ['reductions and lines without units are no goods', [reduction, nothing, line({})], '', 200000, false],
])('%s', (_, lines, by, left, isBeyond) => {
  const order = { realPay: 400000, payMoney: 200000, balance: 200000 };
  const found = advanceLeft(order, lines, by);
  expect([found, isBeyondAdvance(found)]).toEqual([left, isBeyond]);
  // A balance below one fen counts as nothing owed, so there is no limit to work out: null, not
  // zero, which would mean that the advance is used up.
  expect(advanceLeft({ ...order, balance: 99 }, lines, by)).toBeNull();
});

test('units that are open are those that nobody has fetched, of goods alone', () => {
  // Three lines of four units count, 12 in all. Open are 3, 0 and 4: the line with 5 fetched out
  // of 4 adds nothing rather than -1, so open isn't simply 12 minus 6. A `pickNumber` of null
  // means none fetched.
  const lines = [
    reduction,
    nothing,
    line({ pickNumber: 1 }),
    line({ pickNumber: 5 }),
    line({ pickNumber: null }),
  ];
  expect(unitsOfAll(lines)).toEqual({ ordered: 12, fetched: 6, open: 7 });
});

const anew = ['取消订单', '继续收款'];
// The last two columns are the buttons for an activity order and for a goods order, in the order
// they are shown. The kinds differ only while the state is "ordered": an activity order is issued
// here, with or without goods that stay, and a goods order goes to the cashier screen. Once sold,
// 取货 is offered only while units are open, as the rows with 2 and 0 show.
test.each<[string, Partial<PreSalesOrder>, number, string[], string[]]>([
  ['unpaid', { payStatus: 0 }, 2, anew, anew],
  [
    'ordered',
    {},
    2,
    ['重打印', '退款', '取货', '寄存出单', '出单'],
    ['重打印', '退款', '取货', '到收银台出单'],
  ],
  ['sold', { salesFlag: 'OK' }, 2, ['重打印', '退款', '取货'], ['重打印', '退款', '取货']],
  ['sold', { salesFlag: 'OK' }, 0, ['重打印', '退款'], ['重打印', '退款']],
  ['givenUp', { salesFlag: 'CANCEL' }, 2, ['重打印', '查询退款结果'], ['重打印', '查询退款结果']],
  ['givenUp', { salesType: 2, payStatus: 0 }, 0, ['查询退款结果'], ['查询退款结果']],
])('%s, %j with %i units open', (state, changes, open, ofActivity, ofGoods) => {
  // The defaults describe a paid order that isn't sold yet, so each row names only what makes its
  // state different.
  const order = { salesType: 1, payStatus: 1, salesFlag: 'INITAL', ...changes } as PreSalesOrder;
  const offered = [activity, goods].map((model) =>
    orderActions(model, { order, refund: null }, open).map(({ text }) => text),
  );
  expect([stateOf(order), ...offered]).toEqual([state, ofActivity, ofGoods]);
});

describe('in the shop', () => {
  let shop: ReturnType<typeof openCheckout>;
  beforeEach(() => {
    // Only the timeouts are faked. Dates and promises stay real, so code that compares days with
    // today sees the actual clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // These documents live in a module and outlast a test; one left over would lock an order for
    // the next test.
    sentDocuments.clear();
    shop = openCheckout();
    setParameters({ preSalesActivityPayType: 'cash,wxpay' });
    // The example shop's orders come into the books with the first list.
    orderRecords(activity, newFilter()).query(newFilter());
  });
  afterEach(() => {
    shop.close();
    vi.useRealTimers();
  });

  // Reads the order from the example shop by its id alone. Each call loads it again, so a test
  // sees what has changed since; a copy loaded earlier stays as it was.
  const stored = (id: string) => loadOrder({ id } as PreSalesOrder, true) as StoredOrder;

  test.each([
    ['TQX0001', 'own till', { finished: true, thisTill: true }],
    ['TQX0008', 'own till', { finished: false, thisTill: true }],
    ['TQX0001', 'other till', { finished: true, thisTill: false }],
    ['TQX0008', 'other till', { finished: false, thisTill: false }],
  ])('the slip of %s is found at whatever till it was made, paid or not (%s)', async (no, till, place) => {
    const db = openSqlite(join(shop.folder, 'store.db'));
    // Every sale now belongs to another till, so the search succeeds only if it looks beyond this
    // one, with `thisTill` false.
    if (till === 'other till') db.exec(`update sale set tillCode = 'T9'`);
    db.close();
    // The search works by changing this filter, which is why the test checks where it ended up as
    // well as the chosen record.
    const filter = reactive(newFilter());
    const records = effectScope().run(() => newRecordList(orderRecords(activity, filter), filter))!;
    const found = findSlip(records, no, orderPlaces);
    // Time has to be moved on before `found` is awaited: with faked timeouts, a search that waits
    // for one would never come to an end.
    await vi.advanceTimersByTimeAsync(5000);
    await found;
    expect([records.chosen.value?.id, filter]).toEqual([no, expect.objectContaining(place)]);
  });

  test('an order that is being paid back, by this till or another, neither becomes a sale nor is fetched', () => {
    const offered = (id: string) => orderActions(activity, stored(id), 1).map(({ text }) => text);
    expect(offered('TQX0001')).toContain('出单');
    // An empty refund is enough, since the buttons depend on what is kept for the order and not on
    // its contents. Kept without `saved`, the refund has no known outcome, and finishing it is all
    // that is offered. With `saved` the store has it on record: the order can be printed again and
    // the refund asked about, but 出单 and 取货 stay away.
    const sent = newSent('r1', {} as ReadyRefund);
    refundHolderOf('TQX0001').keep!(sent);
    expect(offered('TQX0001')).toEqual([finishText]);
    const saved = { salesNo: 'T1', salesDate: '', paySeqWay: {} };
    refundHolderOf('TQX0001').keep!({ ...sent, saved });
    expect(offered('TQX0001')).toEqual(['重打印', '查询退款结果']);
    // Nothing is kept on this till for TQX0009, so here the button can only come from the stored
    // order itself.
    const [question] = orderActions(activity, stored('TQX0009'), 1).slice(-1);
    expect(question).toMatchObject({ text: '查询退款结果', isMain: true });
  });

  test.each<[string, boolean, string]>([
    ['that this till has sent is asked about by its own number', true, '退款处理中，请稍后重试'],
    ['that nobody has made isn’t taken for done', false, '非在线支付方式不支持重新支付'],
  ])('a refund which its order doesn’t name, and %s', async (_, isSent, told) => {
    // Loaded before the shop is replaced, so this copy keeps saying nothing of a refund, whatever
    // the new shop answers.
    const order = stored('TQX0001');
    shop.close();
    const paid = { id: 'p1', payWay: 'wxpay', payMoney: 500000, payStatus: '1' };
    const back = { id: 'p2', payWay: 'wxpay', payMoney: -500000, payStatus: '0' };
    // The answer depends on the number asked for: T1, the refund's own number, gives the payment
    // going back, and any other gives the original payment. Only a till that has kept T1 can
    // therefore reach the refund.
    shop = openCheckout({
      queryAllGoodsSalesPay: (no) => [no === 'T1' ? back : paid],
      queryRefund: () => ({ payStatus: '2' }),
    });
    const saved = { salesNo: 'T1', salesDate: '', paySeqWay: {} };
    const sent = { ...newSent('r1', {} as ReadyRefund), saved };
    if (isSent) refundHolderOf('TQX0001').keep!(sent);
    const ended = vi.fn();
    finishOrderRefund(activity, order, { ended, givenUp() {} });
    const texts = (await answeredBoxes()).map(({ text }) => text);
    const isKept = isLocked(refundHolderOf('TQX0001'));
    // `ended` must not be called in either case: a refund still under way, or one that was never
    // made, must not pass for finished. What was kept stays locked, so it can be asked about
    // again.
    expect([texts, isKept, ended.mock.calls]).toEqual([[told], isSent, []]);
  });

  test.each([
    ['an advance goes back whole, without the rounding of its order', 100000, [100000, 100000]],
    ['an order that was paid whole was rounded for cash alone', 340000, [340000, 339000]],
  ])('%s', async (_, payMoney, given) => {
    setParameters({ 'syn.posqom.precisiontype': '5', isOpenRefundMembrPay: 'true' });
    const order = stored('YSD0005');
    // The figures belong together: 340000 less 1000 of rounding is 339000 due. With `payMoney` at
    // 100000 only an advance was paid, and both ways give back 100000. With 340000 the order was
    // paid whole, so cash gives back 340000 and the member's card 339000.
    Object.assign(order.order, { realPay: 340000, duePay: 339000, gainsLoss: 1000, payMoney });
    const opened = refundOrder(goods, order, { ended() {}, givenUp() {} });
    await answeredBoxes();
    await opened;
    const open = currentRefund()!;
    const ways = ['cash', 'memberpay'].map((way) => {
      // The total is read right after each change, because it follows the pay type chosen at that
      // moment.
      changeRefundPayType(open, open.state.entries.find((entry) => entry.way === way)!);
      return open.state.total;
    });
    closeRefund();
    expect(ways).toEqual(given);
  });

  test('goods that were ordered ahead are sold on their days alone, also when these have changed since the list', async () => {
    // The listed copy has lost its start date, while `isBarred` comes from the fresh load. The
    // refusal must still appear, so it can't rest on the listed dates alone.
    const listed = { ...stored('YSD0007').order, salesStartDate: undefined };
    const release = releaseToCashier({ ...stored('YSD0007'), order: listed });
    const told = (await answeredBoxes()).map(({ text }) => text);
    await release;
    expect([told, stored('YSD0001').isBarred]).toEqual([
      ['当前时间不在预售出单时间范围内，不允许结转销售单'],
      false,
    ]);
  });

  test('an order that waits in the cart is neither fetched nor paid back, until its sale is paid among the records', () => {
    shop.sale.preSalesOrder = { id: 'YSD0002', payMoney: 3_000_000 };
    leaveSale(shop.sale);
    const run = vi.fn();
    const orders = ['YSD0001', 'YSD0002'].map(stored);
    // `forEach` also passes an index and the array, but the wrapper hands on the order alone,
    // which is why `run` is expected with a single argument.
    orders.forEach(unlessBeingSold(run));
    expect(run.mock.calls).toEqual([[orders[0]]]);
    // `splice(0)` reads the boxes and takes them away at once, so that they don't turn up in a
    // later test.
    expect(messageBoxes.splice(0).map(({ text }) => text)).toEqual([
      '预售单YSD0002正在收银台出单。请先完成收款，或在收银台取消出单。',
    ]);
    // The cart itself is unchanged; that its sale was paid among the records is enough to free the
    // order.
    endedInRecords.set('YSD0002', 'paid');
    unlessBeingSold(run)(orders[1]!);
    expect(run).toHaveBeenLastCalledWith(orders[1]);
    endedInRecords.clear();
  });

  test('an order whose sale nobody has paid yet keeps its goods and its advance', () => {
    const answered = bridge();
    const unpaid = { result: 'success', data: { orderFlag: 'fail', orderSalesId: 'XS1' } };
    // Only the question about the order's status gets a made-up answer. Everything else goes
    // through to the example shop, which `stored` needs to load the order.
    useBridge({
      ...answered,
      callSync: (className, method, args) =>
        method === 'checkPreSalesOrderStatus'
          ? JSON.stringify(unpaid)
          : answered.callSync(className, method, args),
    });
    const run = vi.fn();
    unlessBeingSold(run)(stored('YSD0001'));
    expect([run.mock.calls, messageBoxes.splice(0).map(({ text }) => text)]).toEqual([
      [],
      ['此预售单已生成销售单，但支付异常，请先取消或重新支付。'],
    ]);
  });

  test('units that were fetched since can’t stay in the shop', async () => {
    const order = stored('TQX0002');
    const state = newStay(activity, {
      ...order,
      lines: order.lines.map((each) => ({ ...each, depositNumber: 4 })),
    });
    // Not awaited yet, because `issue` waits for its box to be answered. The order has 5 units
    // with 2 fetched, so 4 can't stay; the result is false and nothing is issued.
    const isIssued = issue(state);
    const told = (await answeredBoxes()).map(({ text }) => text);
    expect([told, await isIssued]).toEqual([['本次出单寄存数量有负数，请重新操作'], false]);
  });

  test('an order’s refund is printed again with its cash and what went to the member’s card', () => {
    const order = stored('TQX0001');
    shop.close();
    shop = openCheckout({
      queryGoodsSalesPay: () => [
        { payWay: 'cash', payMoney: 10000 },
        { payWay: 'memberpay', payMoney: 20000, info1: 'recharge' },
      ],
    });
    slips.length = 0;
    // As a refund, the amounts paid are printed with their sign turned: 10000 in cash becomes
    // -10000.
    printOrderAgain(activity, { ...order, order: { ...order.order, salesType: '2', returnChange: 0 } });
    expect(slips).toMatchObject([{ paytype: { cash: -10000, memberpay: -20000 } }]);
  });

  /** How many became sales, which didn't, and whether the run was stopped. */
  async function issueInBatch(...orders: PreSalesOrder[]) {
    // A fresh run each time, so the counts are those of this call alone, even when the same order
    // is tried again.
    const run = newBatchRun(orders.length);
    await issueAll(run, orders, { isEnterPrinter: false, printNum: 0 });
    return [run.issued, run.failed.map(({ id }) => id), run.stopped !== ''];
  }
  const ISSUE = 'preActivityBatchSalesOrDeposit';
  // The cast to a tuple lets the tests take orders out by position without checking for undefined.
  const threeOrders = () => ['TQX0001', 'TQX0002', 'TQX0003'].map((id) => stored(id).order) as Three;
  type Three = [PreSalesOrder, PreSalesOrder, PreSalesOrder];

  // A refusal is a clear answer: it strikes one order and the run goes on. A lost answer that
  // can't be looked up either leaves `one` open, so the run stops before `third` is tried. After
  // the restart `one` is found to be issued and counts as such, while the new refusal falls on
  // `third`.
  test('a run names what failed and goes on; what nobody can say ends it, and comes last after a restart', async () => {
    const [one, other, third] = threeOrders();
    shop.faults[ISSUE] = 'refused';
    expect(await issueInBatch(one, other)).toEqual([1, [one.id], false]);
    Object.assign(shop.faults, { [ISSUE]: 'answerLost', queryPreSalesOrderDetailBySalesNo: 'unreachable' });
    expect(await issueInBatch(one, third)).toEqual([0, [one.id], true]);
    shop.startAnew();
    shop.faults[ISSUE] = 'refused';
    expect(await issueInBatch(one, third)).toEqual([1, [third.id], false]);
    expect(unanswered).toEqual([]);
  });

  test('an order whose pick-up had no answer is issued all the same', async () => {
    const [order] = threeOrders();
    const state = newPickUp(activity, stored(order.id));
    state.lines[0]!.pickingNumber = 1;
    // The store does the pick-up, but neither its answer nor the list that could prove it gets
    // through, so the submission stays among the unanswered.
    const faults = { submitPreSalesDepositPick: 'answerLost', queryPreSalesOrderPickList: 'unreachable' };
    Object.assign(shop.faults, faults);
    const fetched = fetching(activity).run(state);
    await answeredBoxes();
    await fetched;
    expect(unanswered).toHaveLength(1);
    // Pick-up and batch share one key for the order, so the open pick-up has to be settled before
    // the order can be issued. Afterwards nothing is left unanswered.
    expect(await issueInBatch(order)).toEqual([1, [], false]);
    expect([stateOf(stored(order.id).order), unanswered]).toEqual(['sold', []]);
  });

  test('the receipt of a run promises no units that were fetched before', async () => {
    slips.length = 0;
    const run = newBatchRun(1);
    await issueAll(run, [stored('TQX0002').order], { isEnterPrinter: true, printNum: 1 });
    expect(slips[0]?.goodsList).toMatchObject([{ salesNumber: 5, pickNumber: 2 }]);
  });

  test('a dead network of the store’s own ends a run, and says nothing of the order', async () => {
    const [one, other] = threeOrders();
    const connection = bridge();
    // `data` holds the same code as `noNetwork` in sent-hand-out.ts, which marks an error as
    // saying nothing about the order itself. The run therefore stops at the first order instead of
    // failing one after another.
    const dead = JSON.stringify({ result: 'error', info: '网络故障', data: '20231120194526' });
    useBridge({ ...connection, callAsync: (_class, _method, _args, answered) => answered(null, dead) });
    expect(await issueInBatch(one, other)).toEqual([0, [one.id], true]);
    useBridge(connection);
    // Both orders go through once the connection is back, so the failed attempt has left no lock
    // behind.
    expect(await issueInBatch(one, other)).toEqual([2, [], false]);
  });

  /** `paysAnew` false: it is only asked about. Gives what the order is then, and whether a dialog waits for money. */
  async function press(act: 'pay' | 'cancel', id: string, paysAnew: boolean, faults: Record<string, Fault>) {
    Object.assign(shop.faults, faults);
    const changed = { ended() {}, givenUp() {} };
    const open = openOrder(activity, stored(id), changed);
    const { repeatSettlementSales, cancelSettlementSales } = unpaidOperations(
      () => (paysAnew ? open : { ...open, payAnew: null }),
      '',
    );
    const run = act === 'pay' ? repeatSettlementSales() : cancelSettlementSales();
    // Only paying brings up this question, so only then is its text named. The boxes must be
    // answered before `run` can end.
    await answeredBoxes(act === 'pay' ? '请确认客户是否支付成功?' : undefined);
    await run;
    const waits = currentPayDialog() !== null;
    const { end } = answerTo([GOODS, 'checkGoodsSalesPaySuccess', id]);
    // Read straight from the database, so that the outcome doesn't depend on what the screen
    // believes. A cancelled sale is reported as such before its payment is looked at.
    const isGone = shop.read((db) =>
      db.prepare('select cancelled from sale where salesNo = ?').pluck().get(id),
    );
    return [isGone ? 'cancelled' : end === 'done' ? 'paid' : 'unpaid', waits];
  }

  // The last column is the order's state and whether a pay dialog is open. Cancelling never wins
  // over money: if a phone has paid, the order ends up paid. If the provider or the store can't be
  // reached, nobody knows, and the order stays unpaid and uncancelled.
  test.each<['pay' | 'cancel', string, string, boolean, Record<string, Fault>, unknown[]]>([
    ['pay', 'which a phone has paid', 'TQX0007', true, {}, ['paid', false]],
    ['pay', 'which a phone has paid, only asked about', 'TQX0007', false, {}, ['paid', false]],
    ['pay', 'which nobody has paid', 'TQX0008', true, {}, ['unpaid', true]],
    ['pay', 'which nobody has paid, only asked about', 'TQX0008', false, {}, ['unpaid', false]],
    ['cancel', 'which a phone has paid', 'TQX0007', true, {}, ['paid', false]],
    ['cancel', 'which nobody has paid', 'TQX0008', true, {}, ['cancelled', false]],
    ['cancel', 'while the provider is silent', 'TQX0007', true, { query: 'unreachable' }, ['unpaid', false]],
    [
      'cancel',
      'while the store is',
      'TQX0008',
      true,
      { queryGoodsSalesAllGoodsSalesPay: 'unreachable' },
      ['unpaid', false],
    ],
  ])('%s: an order %s', async (act, _, id, paysAnew, faults, found) => {
    expect(await press(act, id, paysAnew, faults)).toEqual(found);
  });

  test.each([
    ['TQX0007', 'found'],
    ['TQX0008', 'taken anew'],
  ])(
    'whatever the shop has chosen, the receipt of %s, whose money was %s, hides the middle of a mobile',
    async (id) => {
      slips.length = 0;
      const [, waits] = await press('pay', id, true, {});
      // TQX0007 is printed as soon as its payment is found. TQX0008 opens a dialog and prints only
      // after cash is taken, so both ways must lead to exactly one slip.
      if (waits) payBy(currentPayDialog()!, 'cash');
      await answeredBoxes();
      expect(slips.map(({ memberNo }) => memberNo)).toEqual([expect.stringMatching(/^139\d\*{3}\d{4}\(/)]);
    },
  );

  test('pay: an order which a phone has paid, where the shop has no way left to pay for such orders', async () => {
    // Finding a payment that was already made needs no way to pay, so an empty choice must not
    // stand in the way.
    setParameters({});
    expect(await press('pay', 'TQX0007', true, {})).toEqual(['paid', false]);
  });
});
