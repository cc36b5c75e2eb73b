/*
 * Plays the cashier's part from cart to stored sale and checks what is left behind: rows in the
 * store, printed slips, message boxes, the cart and the pay dialog. A test fills the cart of a new
 * till, opens the dialog, changes its state and runs settlePayment; `till.faults` makes a named
 * backend call fail on the way. Money is in whole numbers of 1/10000 yuan, so the usual cart of
 * 123400 costs 12.34 yuan.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { bridge, useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import type { PrintData } from '@/printing/content/print-data';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { isLocked } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { enterPayMoney, selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { faultKinds, openCheckout, payBy, setParameters } from './checkout-fixture';

const slips: { data: PrintData; tplType?: string }[] = [];
// Vitest lifts this call above the imports. The factory may still name `slips`, because the array
// is touched only when printerPos is called, and by then the constant is set.
vi.mock('@/printing/print-entry', () => ({
  printerPos: (data: PrintData, tplType?: string) => slips.push({ data, tplType }),
}));

let till: ReturnType<typeof openCheckout>;

beforeEach(() => {
  // The mock pushes to this very array, so it is emptied in place.
  slips.length = 0;
  till = openCheckout();
});
afterEach(() => till.close());

/** All boxes: one about an earlier call may come late. */
const told = () => messageBoxes.map(({ text }) => text).join();

describe('in cash, under each rounding rule', () => {
  test.each([
    ['1', 12.34],
    ['2', 12.3],
    ['3', 12],
    ['4', 12.3],
    ['5', 12],
    ['6', 12],
  ])('rule %s collects %d yuan', async (rule, yuan) => {
    setParameters({ 'syn.posqom.precisiontype': rule });
    till.putInCart();
    const pay = till.openDialog();
    pay.state.receivedMoney = 200000;
    await settlePayment(pay);

    // Multiplying a decimal can leave a fraction, while the store is compared in whole numbers.
    const due = Math.round(yuan * 10000);
    // The figures are the amount due, the money received, the change as a negative number, and
    // what rounding took off 123400. Rule 3 gives 120000, 200000, -80000 and -3400, and its slip
    // shows the change as a positive 80000.
    expect(till.stored()).toEqual([
      { figures: [due, 200000, due - 200000, due - 123400], paid: [['cash', due]] },
    ]);
    expect(currentPayDialog()).toBeNull();
    expect(till.sale.salesGoodsList).toEqual([]);
    expect(till.sale.lastOrder).toMatchObject({ totalPrice: due, receivedMoney: 200000 });
    expect(slips.map(({ data, tplType }) => [tplType, data.dibsPrice])).toEqual([['sales', 200000 - due]]);
  });
});

test('two ways share the amount, and cash gives the change', async () => {
  // Rule 6 would round a sale paid in cash alone to 120000. The combination keeps 123400 and a
  // rounding of 0. Entered are 150000, which is 26600 too much; that is given back from the cash,
  // so 50000 - 26600 = 23400 is stored for it.
  setParameters({ 'syn.posqom.precisiontype': '6' });
  till.putInCart();
  const pay = till.openDialog();
  selectCombinationPay(pay);
  enterPayMoney(pay, 'unionpay', 100000);
  enterPayMoney(pay, 'cash', 50000);
  await settlePayment(pay);
  expect(till.stored()).toEqual([
    {
      figures: [123400, 150000, -26600, 0],
      paid: [
        ['unionpay', 100000],
        ['cash', 23400],
      ],
    },
  ]);
});

// Each `enter` puts an open dialog into a state that must be refused. The change of 100 yuan lies
// exactly on the limit: 1123400 - 123400 = 1000000.
test.each<[string, (pay: PayDialog) => void, string]>([
  ['too little', ({ state }) => Object.assign(state, { receivedMoney: 120000 }), '不合理的实收金额！'],
  ['nothing typed', ({ state }) => Object.assign(state, { receivedMoney: '' }), '不合理的实收金额！'],
  [
    'change of 100 yuan',
    ({ state }) => Object.assign(state, { receivedMoney: 1123400 }),
    '找零金额不能大于等于100！',
  ],
  [
    'a combination of one way',
    (pay) => {
      selectCombinationPay(pay);
      // The single way covers the whole 123400, so the refusal can only come from the number of
      // ways, not from the sum.
      enterPayMoney(pay, 'cash', 123400);
    },
    '请选择至少两种支付方式!',
  ],
])('%s is refused in the message line, and mended in the same dialog', async (_, enter, text) => {
  till.putInCart();
  const pay = till.openDialog();
  enter(pay);
  await settlePayment(pay);
  expect(pay.state.paymentMessage).toBe(text);
  expect(till.stored()).toEqual([]);

  // A second call switches the combination off again, so that receivedMoney counts for the next
  // attempt.
  if (pay.state.combinationPay) selectCombinationPay(pay);
  pay.state.receivedMoney = 123400;
  await settlePayment(pay);
  expect(till.stored()).toHaveLength(1);
});

test.each<[string, () => void, string]>([
  ['an empty cart', () => {}, '当前没有订单，请先选择商品!'],
  [
    'a shift that is not handed over',
    () => Object.assign(app, { initCycle: 'NoApplyCylce', initCycleInfo: '请先交班' }),
    '请先交班',
  ],
  ['more than the shop has', () => till.putInCart(10000, 99999), '库存不足'],
  ['a member sale without member', () => setParameters({ isMustMemberSales: 'true' }), '请先输入会员'],
])('%s opens no pay dialog, and the next press counts at once', (title, prepare, text) => {
  // The other cases get goods first, so that an empty cart is not what stops them.
  if (title !== 'an empty cart') till.putInCart();
  prepare();
  till.settle();
  expect(told()).toContain(text);
  expect(currentPayDialog()).toBeNull();
  // The guard against a second press has to be free again after a refusal, or the cashier's next
  // press would be ignored.
  expect(app.canSales).toBe(true);
});

test('an impatient cashier saves once', async () => {
  till.putInCart();
  const pay = till.openDialog();
  till.settle();
  expect(currentPayDialog()).toBe(pay);
  // All three calls start before any of them is awaited, so the later two meet a settlement that
  // is still running.
  await Promise.all([settlePayment(pay), settlePayment(pay), settlePayment(pay)]);
  expect(till.stored()).toHaveLength(1);
});

describe('a store that fails never makes two sales, nor a dialog that stays', () => {
  test('it refuses: the same dialog confirms again', async () => {
    till.putInCart();
    const pay = till.openDialog();
    // A fault is used up by the call it spoils: the second settlePayment below goes through
    // without clearing it.
    till.faults.settlementSales = 'refused';
    await settlePayment(pay);
    expect(pay.state).toMatchObject({ paymentMessage: '库存服务忙', isEnterAccount: true, isUseEsc: true });
    await settlePayment(pay);
    expect(till.stored()).toHaveLength(1);
  });

  // After these faults the till can't tell whether the sale was saved. A refusal is a clear answer
  // and has its own test above.
  const unanswered = (['unreachable', 'answerLost', 'nothing'] as const).map(
    (fault) => ['settlementSales', fault] as const,
  );
  // The confirmation follows a save that has succeeded, so here every kind of fault must end in
  // finishing the same sale.
  const unconfirmed = faultKinds.map((fault) => ['checkGoodsSalesPaySuccess', fault] as const);

  test.each([...unanswered, ...unconfirmed])(
    '%s fails (%s): the next press finishes what was sent, whatever was entered since, also after Escape',
    async (method, fault) => {
      // Both rounds run on one till, so two sales and two slips are expected at the end. The first
      // presses again in the open dialog; the second closes it and presses settle, which finishes
      // the sale without a new confirmation.
      for (const escapes of [false, true]) {
        till.putInCart();
        const pay = till.openDialog();
        pay.state.receivedMoney = 200000;
        till.faults[method] = fault;
        await settlePayment(pay);
        expect(pay.state).toMatchObject({ isEnterAccount: true, isUseEsc: true });
        expect(isLocked(pay.holder)).toBe(true);
        // The holder is locked once the sale is sent. This later amount must not get into it: the
        // stored figures still say 200000 received and -76600 change.
        pay.state.receivedMoney = 500000;
        if (escapes) {
          closePayDialog();
          till.settle();
        } else settlePayment(pay);
        // Neither way of pressing again is awaited above. The emptied cart is the sign that the
        // sale is complete.
        await vi.waitFor(() => expect(till.sale.salesGoodsList).toEqual([]));
      }
      const paid = { figures: [123400, 200000, -76600, 0], paid: [['cash', 123400]] };
      expect(till.stored()).toEqual([paid, paid]);
      expect(slips).toHaveLength(2);
    },
  );

  test('a save that was never answered is still the same sale when the store refuses it the next time', async () => {
    till.putInCart();
    const pay = till.openDialog();
    // The first save reaches the store and only its answer is lost. The refusal that follows must
    // not make the till forget this, or the new dialog below would store a second sale.
    for (const fault of ['answerLost', 'refused'] as const) {
      till.faults.settlementSales = fault;
      await settlePayment(pay);
    }
    closePayDialog();
    await settlePayment(till.openDialog());
    expect(till.stored()).toHaveLength(1);
  });

  test('it holds the sale as paid another way: he who pays once more hears so, and his slip says how he paid', async () => {
    till.putInCart();
    const pay = till.openDialog();
    for (const fault of ['answerLost', 'refused'] as const) {
      till.faults.settlementSales = fault;
      await payBy(pay, 'unionpay');
    }
    await payBy(pay, 'cash');
    // The store keeps the payment by unionpay that it got first. The later cash is reported as not
    // booked, and the slip follows the store rather than the last entry.
    expect(till.stored()[0]?.paid).toEqual([['unionpay', 123400]]);
    expect(told()).toContain('“unionpay 12.34”付清，“cash 12.34”没有入账');
    expect(slips.map(({ data }) => data.paytype)).toEqual(['unionpay']);
  });

  test('the cart has changed since: the cashier decides whether it is another sale', async () => {
    till.putInCart();
    till.faults.settlementSales = 'answerLost';
    await settlePayment(till.openDialog());
    closePayDialog();
    till.putInCart(123400, 2);
    till.settle();
    expect(currentPayDialog()).toBeNull();
    // The words come from the question in askAboutEarlierSale. Until the cashier answers it, no
    // pay dialog opens for the changed cart.
    expect(told()).toContain('请先核对');
  });

  test('the cart is emptied since: the cashier sees what the store has saved', async () => {
    till.putInCart();
    till.faults.settlementSales = 'answerLost';
    await settlePayment(till.openDialog());
    closePayDialog();
    // This sets off the watcher in followEmptiedCart. Vue runs it after the current code, hence
    // the wait. No settlement ends here, so lastOrder can only come from what the store has saved.
    till.sale.salesGoodsList = [];
    await vi.waitFor(() => expect(told()).toContain('不要重复收款'));
    expect(till.sale.lastOrder).toMatchObject({ totalPrice: 123400, totalCount: 1 });
  });

  test('printing breaks: the sale is complete all the same', async () => {
    // printerPos is mocked by a push to `slips`, so a push that throws once acts as a printer that
    // fails once.
    vi.spyOn(slips, 'push').mockImplementationOnce(() => {
      throw new Error('no paper');
    });
    till.putInCart();
    await settlePayment(till.openDialog());
    expect([till.stored().length, till.sale.salesGoodsList.length, currentPayDialog()]).toEqual([1, 0, null]);
  });
});

test('where the shop asks how a sale was closed, the cashier says so in the pay dialog', async () => {
  setParameters({ posSalesDoneMode: 'true' });
  till.putInCart();
  const pay = till.openDialog();
  await settlePayment(pay);
  expect(pay.state.paymentMessage).toBe('成交方式必须选择');
  till.marks.isO2oMode = true;
  await settlePayment(pay);
  // The way of closing isn't among the figures that stored() gives, so it is read from the JSON
  // column of the sale's row.
  const header = till.read((db) => db.prepare('select infoJson from sale').pluck().get());
  expect(JSON.parse(String(header))).toMatchObject({ pickType: '0', desShopType: '0', exField11: 'O2O' });
});

test.each([
  ['cash', '需要重新做单', false],
  ['wxpay', '请先在销售记录中查询', true],
])('paid by %s, and no such sale in the store: %s', async (paytype, text, staysOpen) => {
  setParameters({ posCheckSalesInfo: 'true' });
  // Taken before useBridge replaces it: the wrapper hands every other call on to this connection,
  // and would call itself if it asked for the bridge later.
  const connection = bridge();
  useBridge({
    ...connection,
    callSync: (className, method, args) =>
      method === 'selectGoodsSalesCount'
        ? '{"result":"success","data":0}'
        : connection.callSync(className, method, args),
  });
  till.putInCart();
  const pay = till.openDialog();
  Object.assign(pay.state, { paytype, authcode: '130000000000000000' });
  await settlePayment(pay);
  expect(told()).toContain(text);
  // The goods stay in the cart either way. Cash closes the dialog, as the sale is to be done
  // again; wxpay keeps it open and sends the cashier to the sales records first.
  expect([currentPayDialog() !== null, till.sale.salesGoodsList.length]).toEqual([staysOpen, 1]);
});

test('the till asks whether the sale is stored: only an answer lets it be done again', async () => {
  setParameters({ posCheckSalesInfo: 'true' });
  till.putInCart();
  const pay = till.openDialog();
  // A refused question is not a count of 0, so the cashier is not told to do the sale again. The
  // next press finishes the one already stored.
  till.faults.selectGoodsSalesCount = 'refused';
  await settlePayment(pay);
  expect(told()).toContain('请先在销售记录中查询');
  await settlePayment(pay);
  expect(till.sale.salesGoodsList).toEqual([]);
  expect(till.stored()).toHaveLength(1);
});

test('goods that are brought home keep their address when the dialog opens again, and take that of a new member', () => {
  till.putInCart();
  Object.assign(till.sale.handOver, {
    isDeposit: true,
    pickUp: { pickType: '1', desShopType: '1', desShopValue: [] },
  });
  // Opens and closes the dialog once for the given member and returns the remark it was opened
  // with. The second call must replace the first address, not add to it.
  const remarks = (member: Partial<Member>) => {
    app.msMember = member as Member;
    const pay = till.openDialog();
    closePayDialog();
    return pay.state.remarks;
  };
  expect(remarks({ address: '湖墅南路60号', mobile: '1390' })).toBe(
    '送货地址：湖墅南路60号， 联系电话：1390',
  );
  expect(remarks({ address: '文三路1号', mobile: '1391' })).toBe('送货地址：文三路1号， 联系电话：1391');
});
